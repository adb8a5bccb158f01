/*
 * Keeps the ids of chosen objects with their outlines and draws these hard or soft. The drawing
 * methods share one walk, eachShown, which looks up an object, gathers its renderers and hands
 * them over with a number. A hard outline takes two steps, MarkHardOutlined and then
 * RenderHardOutline, and the map must not change between them, as the numbers come from places in
 * it. For a soft one, softOutlined gives the renderers from which the area is found, and
 * RenderSoftOutline fills the mask.
 */
#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/characters/character_mesh_component.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/objects/lod.h"
#include "settings/runtime_value.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/lod_group.h"
#include "stage/graphics/renderer.h"
#include <algorithm>

namespace graphics {
namespace {

using stage::makeAsset;
using stage::Material;
using stage::MeshRenderer;
using stage::Shader;

// Those that any camera sees: of each level of detail the first. What is merged into scenery would be the current one.
// Effects have soft lines alone.
std::vector<stage::Ref<stage::Renderer>> shownRenderers(const render_host::RenderingObject& entry, bool soft) {
    const render_host::Object& object = entry.gameObject;
    const bool merged = !entry.mergedInto.empty();
    std::vector<stage::Ref<stage::Renderer>> shown;
    if (const auto group = object->component<stage::LodGroup>(); group && !merged) {
        for (const stage::LodLevel& level : group->levels())
            if (!level.renderers.empty()) shown.push_back(level.renderers[0]);
    } else {
        shown = {render_host::LodUtil::shownRenderer(*object)};
    }
    // The null test has to come first, since the later ones look into the renderer. A merged
    // object stays in even if its own renderer is off or its block is invisible.
    std::erase_if(shown, [&](const auto& renderer) {
        if (!renderer || !renderer->sharedMaterial()) return true;
        if (!soft && !renderer.template as<MeshRenderer>()) return true;
        const auto block = renderer->object()->template component<render_host::MaterialBlockComponent>();
        return !merged && (!renderer->on() || (block && !block->matParamSet.isVisible));
    });
    return shown;
}

// All parts of its mesh. An avatar stands as it stands.
void drawOnceMore(stage::CommandList& list, const stage::Ref<stage::Renderer>& renderer,
                  const stage::Asset<Material>& material, int pass, stage::PropertyBlock values) {
    // values is this call's own copy, so what a character puts into it doesn't reach the next
    // renderer in the caller's loop.
    if (const auto character = renderer->object()->component<CharacterMeshComponent>())
        character->UpdateCustomMaterial(values);
    const auto drawn = renderer.as<MeshRenderer>();
    // A renderer of another kind counts as one part, and a mesh renderer without a mesh as none,
    // so nothing is drawn for it.
    const int parts = !drawn ? 1 : drawn->mesh() ? drawn->mesh()->subMeshCount() : 0;
    for (int part = 0; part < parts; ++part) list.drawRenderer(renderer, material, part, pass, values);
}

} // namespace

void SelectionOutlineMgr::Select(int id, const Outline& outline) {
    // An id that has no object at this moment is dropped, not kept for later, so the object must
    // exist before it is selected.
    if (render_host::tryGetRenderGameObject(id) && settings::runtimeValue().isRunning())
        drawObjs.try_emplace(id, outline);
}

// Looks at the entries alone, not at whether their objects still exist, so a pass may be added and
// then draw nothing.
bool SelectionOutlineMgr::has(bool soft) const {
    return std::ranges::any_of(drawObjs, [=](const auto& entry) { return entry.second.soft == soft; });
}

void SelectionOutlineMgr::eachShown(bool soft, auto use) const {
    constexpr int most = 2048; // that marks can tell apart
    int number = 0;
    for (const auto& [id, outline] : drawObjs) {
        // Counted before the filter, so that marking and drawing agree on an object's number; zero
        // is never given. The marks lie in half floats, which hold every whole number exactly up
        // to 2048; the object after number 2048 gets 1 again.
        number = number % most + 1;
        const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(id);
        if (entry && entry->gameObject && outline.soft == soft)
            use(shownRenderers(*entry, soft), outline, float(number));
    }
}

std::vector<stage::Ref<stage::Renderer>> SelectionOutlineMgr::softOutlined() const {
    std::vector<stage::Ref<stage::Renderer>> all;
    eachShown(true,
              [&](const auto& shown, const Outline&, float) { all.insert(all.end(), shown.begin(), shown.end()); });
    return all;
}

void SelectionOutlineMgr::MarkHardOutlined(stage::CommandList& list, const stage::CameraTurn& turn) const {
    static const auto mask = makeAsset<Material>(Shader::find("Morwent/LowPolyOutlineMask"));
    eachShown(false, [&](const auto& renderers, const Outline&, float number) {
        if (turn.showing(renderers).width <= 0) return;
        stage::PropertyBlock values;
        values.set("_Number", number);
        for (const auto& renderer : renderers) drawOnceMore(list, renderer, mask, 0, values);
    });
}

void SelectionOutlineMgr::RenderHardOutline(stage::CommandList& list, const stage::CameraTurn& turn) const {
    static const auto line = makeAsset<Material>(Shader::find("Morwent/LowPolyOutline"));
    eachShown(false, [&](const auto& renderers, const Outline& outline, float number) {
        stage::PropertyBlock values;
        values.set("_Number", number);
        values.set("_OutlineColor", outline.color);
        values.set("_OutlineWidth", outline.width);
        values.set("_ZTest", outline.canOccluded ? 4 : 8);
        // The margin brings the width from a screen 720 high to this one and adds a pixel: width 4
        // on an area 1080 high gives 4 * 1080 / 720 + 1 = 7. Without it, a line round the object
        // would be cut off at the object's own bounds.
        const stage::Rect part = turn.showing(renderers, outline.width * turn.area.height / 720 + 1);
        if (part.width <= 0 || outline.width <= 0) return;
        list.setViewport(part);
        list.drawMesh(stage::wholePictureMesh(), stage::Matrix4(), line, 0, 0, values);
    });
}

// What is seen of things comes after all that is hidden.
void SelectionOutlineMgr::RenderSoftOutline(stage::CommandList& list, const stage::Asset<Material>& material) const {
    // With the two loops swapped, the hidden part of a later object would be drawn over the seen
    // part of an earlier one.
    for (const char* pass : {"whole", "seen"})
        eachShown(true, [&](const auto& renderers, const Outline& outline, float) {
            stage::PropertyBlock values;
            values.set("_OutlineColor", outline.color);
            values.set("_BackFade", outline.canOccluded ? 0.3f : 1);
            for (const auto& renderer : renderers) drawOnceMore(list, renderer, material, material->pass(pass), values);
        });
}

} // namespace graphics
