/*
 * Picks by drawing: the candidates go into a small target with their ids as colours, and the
 * colour that remains is read back as the answer. Both public functions pass idAt a function that
 * fills the command list, and idAt supplies the target, the narrowed view and the reading. Single
 * objects are drawn one by one, groups through the instance manager, and both encode ids with
 * colorOf, which has to stay the inverse of the reading in idAt.
 */
#include "graphics/picking/selector.h"
#include "graphics/instancing/avatar_instance_manager.h"
#include "render_host/objects/lod.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"
#include <cstring>

namespace graphics::Selector {
namespace {

using stage::CommandList;
using stage::Matrix4;
using stage::Vector4;

// Its four bytes, the lowest first.
Vector4 colorOf(int id) {
    // For id 300 the parts are 44, 1, 0 and 0, each divided by 255. The cast to unsigned makes the
    // shift bring in zeros for negative ids too.
    const auto part = [id](int byte) { return float(std::uint32_t(id) >> 8 * byte & 255) / 255; };
    return {part(0), part(1), part(2), part(3)};
}

const stage::Asset<stage::Material>& material() {
    static const auto material = stage::loadAsset<stage::Material>("Materials/Selector/Selector");
    return material;
}

// The part of the main camera's view that fills one pixel.
Matrix4 projectionOf(const stage::Camera& camera, stage::Vector2 point) {
    // With an area of 800 by 600 at the origin, the point (600, 300) has its middle at (0.5, 0).
    // Moving that to the centre comes first, then the scaling: a pixel is 2/800 wide in the view
    // and becomes 2, the full width.
    const stage::Rect area = camera.pixels();
    const stage::Vector3 middle{(point.x - area.x) / area.width * 2 - 1, (point.y - area.y) / area.height * 2 - 1, 0};
    return Matrix4::trs({}, {}, {area.width, area.height, 1}) * Matrix4::trs(-middle, {}) * camera.projection();
}

int idAt(stage::Vector2 point, const std::function<void(CommandList&, const stage::Frustum&)>& draw) {
    const auto camera = stage::Camera::main();
    if (!camera) return -1;
    // The target is linear because a colour curve applied on writing would change the bytes, and
    // with them the id.
    const auto pixel = stage::RenderTarget::temporary({.depthBits = 24, .space = stage::ColorSpace::linear});
    const Matrix4 projection = projectionOf(*camera, point);
    CommandList list;
    list.setTarget(pixel);
    // White sets all four bytes to 255, which read as a signed number are -1, the answer for an
    // empty pixel.
    list.clearColor(stage::Color::white);
    list.clearDepth();
    list.setView(camera->view(), projection);
    // The frustum is made from the narrowed projection, so culling against it drops what lies
    // outside this one pixel.
    draw(list, stage::Frustum::of(projection * camera->view()));
    list.execute();
    // The copy has to be made before the target goes back, since another user may then draw into
    // it.
    const auto read = copyOf(pixel);
    stage::RenderTarget::giveBack(pixel);
    std::int32_t id;
    // Undoes colorOf: the bytes 44, 1, 0, 0 give 300 where the lowest byte comes first in memory.
    std::memcpy(&id, read->bytes().data(), sizeof id);
    return id;
}

void drawObject(CommandList& list, const stage::Frustum& frustum, int id, const render_host::RenderingObject& shown) {
    render_host::Object object = shown.gameObject;
    // An object with levels of detail is drawn at its current level, so the pick follows the shape
    // on screen. Without a group it is skipped.
    if (shown.renderingClass == render_host::eRenderingClass::kLodMesh) {
        const auto group = object->component<stage::LodGroup>();
        object = group ? render_host::sMirelRenderApi::getLodMeshObjectFromLodGroupObject(
                             object, render_host::LodUtil::getCurrentLOD(*group))
                       : nullptr;
    }
    const auto renderer = object ? object->component<stage::MeshRenderer>() : nullptr;
    if (!renderer || !renderer->on() || !renderer->mesh() || !frustum.sees(renderer->bounds())) return;
    stage::PropertyBlock values;
    values.set("_meshID", colorOf(id));
    // Each part gets the same id, so a hit on any of them finds the whole object.
    for (int part = 0; part < renderer->mesh()->subMeshCount(); ++part)
        list.drawRenderer(renderer, material(), part, 0, values);
}

void drawGroups(CommandList& list, const stage::Frustum& frustum) {
    // The main camera is not checked here, as idAt calls this only after finding one.
    AvatarInstanceManager::Instance().DrawInstancesByMaterial(
        frustum, stage::Camera::main()->object()->position(), list, material(), 0, {},
        [](const AvatarHISMInstance& group, int first, int last, stage::PropertyBlock& block) {
            // Both ends count: first 4 and last 6 give three ids, in the order of the instances.
            std::vector<Vector4> ids;
            for (int i = first; i <= last; ++i) ids.push_back(colorOf(group.orderedInstances()[std::size_t(i)].ID));
            block.set("_meshID", std::span<const Vector4>(ids));
            const auto& material = group.mesh().m_material;
            // The picking material replaces the group's own, so these two values are carried over
            // from it, or are 0 without one.
            block.set("_Sway", material ? material->number("_Sway") : 0);
            block.set("_OwnCull", material ? material->number("_Cull") : 0);
        });
}

} // namespace

int objectAt(stage::Vector2 screenPoint, render_host::eSpace space, const std::set<int>& ignored) {
    return idAt(screenPoint, [&](CommandList& list, const stage::Frustum& frustum) {
        for (const auto& [id, shown] : render_host::RenderObjects()) {
            const render_host::Object& object = shown.gameObject;
            if (ignored.contains(id) || !object || !object->active() ||
                render_host::sMirelRenderApi::getSapceFromLayer(object->layer) != space)
                continue;
            drawObject(list, frustum, id, shown);
        }
        // Groups are drawn without a list of ids to leave out, so it is all of them or none.
        if (!AvatarInstanceManager::Instance().IsInstanceDataIdExist(ignored)) drawGroups(list, frustum);
    });
}

int instanceAt(stage::Vector2 screenPoint) { return idAt(screenPoint, drawGroups); }

} // namespace graphics::Selector
