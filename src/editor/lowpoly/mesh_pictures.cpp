/*
 * Draws a mesh into temporary pictures and returns their pixels as bytes, either to tell which
 * triangle covers a pixel or to show the mesh with its texture and an outline. Both ways record
 * commands into a list, execute it, read the picture and only then give it back. The second also
 * keeps the matrix it drew with, so that getMatrix fits the bytes of the last call.
 */
#include "editor/lowpoly/mesh_pictures.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/command_list.h"
#include "stage/scene/resources.h"
#include <algorithm>

namespace editor {
namespace {

using stage::Asset;
using stage::Bytes;
using stage::CommandList;
using stage::Material;
using stage::Matrix4;
using stage::RenderTarget;

Asset<RenderTarget> newPicture(int width, int height) {
    return RenderTarget::temporary(RenderTarget::affordable(
        {.width = width, .height = height, .depthBits = 24, .space = stage::ColorSpace::linear}));
}

Bytes read(const Asset<RenderTarget>& picture) {
    const auto pixels = copyOf(picture, stage::TextureFormat::ARGB32);
    return Bytes(pixels->bytes().begin(), pixels->bytes().end());
}

// All parts of the mesh, on a ground of that colour.
void draw(CommandList& list, const Asset<RenderTarget>& picture, const stage::Color& ground,
          const Asset<stage::Mesh>& mesh, const Matrix4& placement, const Asset<Material>& material, int pass) {
    list.setTarget(picture);
    list.clearColor(ground);
    list.clearDepth();
    int triangles = 0;
    for (int part = 0; part < mesh->subMeshCount(); ++part) {
        stage::PropertyBlock values;
        // The material is told how many triangles came before this part, so that numbers run on
        // through the whole mesh. Parts of 30 and 12 indices get 0 and 10, and a third would get
        // 14.
        values.set("_FirstTriangle", triangles);
        list.drawMesh(mesh, placement, material, part, pass, values);
        triangles += mesh->subMesh(part).indexCount / 3;
    }
}

} // namespace

Bytes SelectHelper::GetBuffer(const Matrix4& placement, const Asset<stage::Mesh>& mesh) const {
    const auto camera = stage::Camera::main();
    // An empty result means that there is no main camera, from which both the picture's size and
    // its view are taken.
    if (!camera) return {};
    const stage::Rect area = camera->pixels();
    const auto picture = newPicture(stage::toInt(area.width), stage::toInt(area.height));
    CommandList list;
    list.setView(camera->view(), camera->projection());
    draw(list, picture, stage::Color::white, mesh, placement,
         stage::loadAsset<Material>("Materials/LowPolyEditor/SelectHelper"), 0);
    list.execute();
    const Bytes pixels = read(picture);
    RenderTarget::giveBack(picture);
    return pixels;
}

Bytes ColoringModel::updateTexture(const Asset<stage::Mesh>& mesh, const Asset<stage::Texture>& texture,
                                   const View& view) {
    using stage::Quaternion;
    using stage::Vector3;
    const Vector3 size = mesh->bounds().size();
    // At a scale of 1 the picture spans twice the mesh's largest side, and larger scales come
    // closer. A side of 2 at a scale of 4 gives a reach of 0.5, so one unit is seen across.
    const float side = std::max({size.x, size.y, size.z}), reach = side / view.scale;
    const Matrix4 look = Matrix4::view({-2 * side * view.offsetX, 2 * side * view.offsetY, 0}, {});
    const Matrix4 projection = Matrix4::orthographic(-reach, reach, -reach, reach, -10 * reach, 10 * reach);
    // The rightmost turn works first: roll, then yaw, then pitch.
    const Matrix4 model = Matrix4::trs({}, Quaternion::axisAngle(Vector3::right, -view.pitch) *
                                               Quaternion::axisAngle(Vector3::up, -view.yaw) *
                                               Quaternion::axisAngle(Vector3::forward, -view.roll));
    std::ranges::copy((projection * look * model).at, m_coloringModelMatrix.begin());

    // A copy, so that the texture set here does not stay on the loaded material and show up in a
    // later call without one.
    const auto colors = stage::loadAsset<Material>("Materials/LowPolyEditor/ColoringModel")->copy();
    if (texture) colors->set("_MainTex", texture);
    const auto sides = newPicture(view.width, view.height), painted = newPicture(view.width, view.height),
               outlined = newPicture(view.width, view.height);
    CommandList list;
    list.setView(look, projection);
    // The outline material reads the picture of pass 1, so both drawings must be recorded before
    // the blit that joins them.
    draw(list, sides, stage::Color::clear, mesh, model, colors, 1);
    draw(list, painted, stage::Color::clear, mesh, model, colors, 0);
    const auto outline = stage::loadAsset<Material>("Materials/LowPolyEditor/ColoringModelOutline")->copy();
    outline->set("TextureForOutline", Asset<stage::Texture>(sides));
    list.blit(painted, outlined, outline);
    list.execute();
    const Bytes pixels = read(outlined);
    for (const auto& picture : {sides, painted, outlined}) RenderTarget::giveBack(picture);
    return pixels;
}

} // namespace editor
