#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/characters/character_mesh_component.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/objects/lod.h"
#include "settings/runtime_value.h"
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
std::vector<stage::Ref<stage::Renderer>> shownRenderers(const render_host::RenderingObject& entry) {
    const render_host::Object& object = entry.gameObject;
    const bool merged = !entry.mergedInto.empty();
    std::vector<stage::Ref<stage::Renderer>> shown;
    if (const auto group = object->component<stage::LodGroup>(); group && !merged) {
        for (const stage::LodLevel& level : group->levels())
            if (!level.renderers.empty()) shown.push_back(level.renderers[0]);
    } else {
        shown = {render_host::LodUtil::shownRenderer(*object)};
    }
    std::erase_if(shown, [&](const auto& renderer) {
        if (!renderer || !renderer->sharedMaterial()) return true;
        const auto block = renderer->object()->template component<render_host::MaterialBlockComponent>();
        return !merged && (!renderer->on() || (block && !block->matParamSet.isVisible));
    });
    return shown;
}

// Effects have one, and only for soft lines: they have no mesh that could be moved to all sides.
int partsOf(const stage::Ref<stage::Renderer>& renderer, bool soft) {
    const auto drawn = renderer.as<MeshRenderer>();
    if (!drawn) return soft ? 1 : 0;
    return drawn->mesh() ? drawn->mesh()->subMeshCount() : 0;
}

// Beside the renderer's own. An avatar stands as it stands.
stage::PropertyBlock valuesFor(const stage::Renderer& renderer, const stage::Color& color) {
    stage::PropertyBlock values;
    if (const auto character = renderer.object()->component<CharacterMeshComponent>())
        character->UpdateCustomMaterial(values);
    values.set("_OutlineColor", color);
    return values;
}

} // namespace

void SelectionOutlineMgr::Select(int id, const Outline& outline) {
    if (render_host::tryGetRenderGameObject(id) && settings::runtimeValue().isRunning())
        drawObjs.try_emplace(id, outline);
}

bool SelectionOutlineMgr::has(bool soft) const {
    return std::ranges::any_of(drawObjs, [=](const auto& entry) { return entry.second.soft == soft; });
}

void SelectionOutlineMgr::eachRenderer(bool soft, auto draw) const {
    for (const auto& [id, outline] : drawObjs) {
        const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(id);
        if (entry && entry->gameObject && outline.soft == soft)
            for (const auto& renderer : shownRenderers(*entry))
                for (int part = 0; part < partsOf(renderer, soft); ++part) draw(renderer, part, outline);
    }
}

// All masks first: no line runs through something chosen.
void SelectionOutlineMgr::RenderHardOutline(stage::CommandList& list) const {
    static const auto mask = makeAsset<Material>(Shader::find("Morwent/LowPolyOutlineMask"));
    static const auto line = makeAsset<Material>(Shader::find("Morwent/LowPolyOutline"));
    eachRenderer(false, [&](const auto& renderer, int part, const Outline& outline) {
        list.drawRenderer(renderer, mask, part, 0, valuesFor(*renderer, outline.color));
    });
    eachRenderer(false, [&](const auto& renderer, int part, const Outline& outline) {
        const auto drawn = renderer.template as<MeshRenderer>();
        stage::PropertyBlock values = drawn->valuesFor(*line, part);
        values.set(valuesFor(*renderer, outline.color));
        values.set("_OutlineWidth", outline.width);
        values.set("_ZTest", outline.canOccluded ? 4 : 8);
        constexpr int copies = 16; // which the shader moves to all sides
        const std::vector placements(copies, drawn->object()->localToWorld());
        list.drawInstanced(drawn->mesh(), part, line, 0, placements, values);
    });
}

// What is seen of things comes after all that is hidden.
void SelectionOutlineMgr::RenderSoftOutline(stage::CommandList& list, const stage::Asset<Material>& material) const {
    for (const char* pass : {"whole", "seen"})
        eachRenderer(true, [&](const auto& renderer, int part, const Outline& outline) {
            stage::PropertyBlock values = valuesFor(*renderer, outline.color);
            values.set("_BackFade", outline.canOccluded ? 0.3f : 1);
            list.drawRenderer(renderer, material, part, material->pass(pass), values);
        });
}

} // namespace graphics
