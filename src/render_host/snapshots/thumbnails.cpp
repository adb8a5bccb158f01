// Small pictures of meshes, textures and objects, which the engine gets at once, in a buffer of its own.
#include "render_host/s_mirel_render_api.h"
#include "render_host/snapshots/studio.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"

namespace render_host {
namespace {

using stage::Matrix4;
using stage::Quaternion;
using stage::Vector3;
using Picture = stage::Asset<stage::Texture>;
using Target = stage::Asset<stage::RenderTarget>;

// Where the viewer stands, seen from the middle of things, and how he looks at them.
constexpr Vector3 corner{1, 1, 1};
// Points from the corner straight back at the origin, so a camera with this rotation has the
// middle of things in the centre of its picture if it stands at that middle plus a multiple of
// `corner`.
const Quaternion fromCorner = Quaternion::look(-corner);

// Depth is cleared along with colour, as new storage holds leftovers that could hide parts of a
// mesh drawn on it.
Target ground(int width, int height, const stage::Color& background) {
    const auto target = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTarget::affordable({.width = width, .height = height, .depthBits = 24}));
    stage::CommandList commands;
    commands.setTarget(target);
    commands.clearDepth();
    commands.clearColor(background);
    commands.execute();
    return target;
}

// The eye stands 1.3 times the longest side away along each axis. A mesh of 2 x 1 x 1 gives 2.6,
// so the eye is at (2.6, 2.6, 2.6), about 4.5 from the middle, and sees from 0.26 to 26. Both
// limits grow with the mesh, so tiny and huge ones are framed alike.
Target meshSnapshot(const stage::Asset<stage::Mesh>& mesh, int width, int height, const stage::Color& background) {
    const Target target = ground(width, height, background);
    const stage::Bounds& bounds = mesh->bounds();
    const Vector3 size = bounds.size();
    const float away = 1.3f * std::max({size.x, size.y, size.z});

    stage::CommandList commands;
    commands.setTarget(target);
    commands.setView(Matrix4::view(corner * away, fromCorner), Matrix4::perspective(40, 1, away / 10, away * 10));
    const auto material = stage::loadAsset<stage::Material>("Materials/Snapshot");
    // The mesh is moved by its centre, as its own origin may lie at its feet or far outside, while
    // the eye looks at zero.
    for (int part = 0; part < mesh->subMeshCount(); ++part)
        commands.drawMesh(mesh, Matrix4::trs(-bounds.center, {}), material, part, 0);
    commands.execute();
    return target;
}

// The blit stretches the texture over the whole target, so the caller has to pass sides in the
// texture's own proportions.
Target textureSnapshot(const Picture& texture, int width, int height, const stage::Color& background) {
    const Target target = ground(width, height, background);
    stage::CommandList commands;
    commands.blit(texture, target);
    commands.execute();
    return target;
}

// Into the middle of the engine's buffer. What is left of that is clear.
void give(const Picture& picture, int width, int height, int* data) {
    // The picture must not be larger than the buffer in either direction, as nothing below clips
    // it.
    std::fill_n(data, std::size_t(width) * height, 0);
    // A picture of 128 x 64 in a buffer of 128 x 128 gets left 0 and bottom 32, so it fills rows
    // 32 to 95.
    const int left = (width - picture->width()) / 2, bottom = (height - picture->height()) / 2;
    const std::uint8_t* pixel = picture->bytes().data();
    // Bytes come as red, green, blue, alpha and leave as one number with alpha on top: opaque red
    // becomes 0xFFFF0000. Alpha is made unsigned before the shift, as 128 or more would not fit a
    // signed int.
    for (int y = 0; y < picture->height(); ++y)
        for (int x = 0; x < picture->width(); ++x, pixel += 4)
            data[std::size_t(bottom + y) * width + left + x] =
                int(std::uint32_t(pixel[3]) << 24 | pixel[0] << 16 | pixel[1] << 8 | pixel[2]);
}

// An object without a renderer of its own may have levels of detail that do; the first such level
// stands for it. The result is empty if there is none.
stage::Ref<stage::Renderer> rendererOf(const Object& object) {
    if (const auto own = object->component<stage::Renderer>()) return own;
    for (const Object& level : sMirelRenderApi::getLodMeshObjects(object))
        if (const auto renderer = level->component<stage::Renderer>()) return renderer;
    return {};
}

} // namespace

// For an unknown mesh, or one without levels, the buffer is left untouched rather than cleared.
void sMirelRenderApi::getMeshSnapshot(int meshId, int width, int height, int* data) {
    const auto entry = findMesh(meshId);
    if (!entry || entry->m_lodMeshes.empty()) return;
    give(stage::copyOf(meshSnapshot(entry->m_lodMeshes.at(0), width, height, stage::Color::clear)), width, height,
         data);
}

void sMirelRenderApi::getTextureSnapshot(int texId, int width, int height, int* data) {
    const Picture texture = PlatformTextureContainer::Instance().findTexture(texId);
    if (!texture || width < 1 || height < 1) return;
    // The smaller ratio makes both sides fit. A texture of 1024 x 512 for 128 x 128 has ratios
    // 0.25 and 0.125, so it is drawn at 128 x 64. Small textures are enlarged, as the scale may
    // exceed 1.
    const float scale = std::min(float(height) / texture->height(), float(width) / texture->width());
    // Without the lower limit, a texture of 1024 x 2 would come out with no height at all.
    const auto side = [&](int pixels) { return std::max(1, stage::toInt(scale * pixels)); };
    give(stage::copyOf(textureSnapshot(texture, side(texture->width()), side(texture->height()), stage::Color::clear)),
         width, height, data);
}

void sMirelRenderApi::getObjectsSnapshot(int* objIds, int idCount, int width, int height, int* data, engine::sVector3,
                                         engine::sVector3) {
    std::vector<Object> objects;
    std::optional<stage::Bounds> box;
    for (int i = 0; i < idCount; ++i) {
        const Object object = tryGetRenderGameObject(objIds[i]);
        // One id that is not there ends the whole call with the buffer untouched, while an object
        // without a renderer is merely left out.
        if (!object) return;
        const auto renderer = rendererOf(object);
        if (!renderer) continue;
        // The renderer may belong to a level of detail, so its object is taken, not the one that
        // was named.
        objects.push_back(renderer->object());
        box = box ? box->with(renderer->bounds()) : renderer->bounds();
    }
    if (!box) return;

    const Vector3 size = box->size();
    // The box may lie anywhere, so the camera goes to it and nothing is moved. With a longest side
    // of 2 it stands at the centre plus (2, 2, 2) and sees from 0.2 to 20.
    const float away = std::max({size.x, size.y, size.z});
    const Studio studio("Snapshot Camera", objects);
    studio.camera->object()->setPlacement(box->center + corner * away, fromCorner);
    studio.camera->near = away / 10;
    studio.camera->far = away * 10;
    give(studio.print(width, height), width, height, data);
}

} // namespace render_host
