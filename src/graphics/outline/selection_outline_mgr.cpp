#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/characters/character_mesh_component.h"
#include "render_host/materials/material_block_component.h"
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

// Those that any camera sees: of each level of detail the first.
std::vector<stage::Ref<MeshRenderer>> shownRenderers(const render_host::Object& object) {
    std::vector<stage::Ref<stage::Renderer>> all;
    if (const auto group = object->component<stage::LodGroup>()) {
        for (const stage::LodLevel& level : group->levels())
            if (!level.renderers.empty()) all.push_back(level.renderers[0]);
    } else {
        all = {object->component<stage::Renderer>()};
    }
    std::vector<stage::Ref<MeshRenderer>> shown;
    for (const auto& each : all) {
        const auto renderer = each.as<MeshRenderer>();
        if (!renderer || !renderer->on() || !renderer->mesh() || !renderer->sharedMaterial()) continue;
        const auto block = renderer->object()->component<render_host::MaterialBlockComponent>();
        if (!block || block->matParamSet.isVisible) shown.push_back(renderer);
    }
    return shown;
}

// Of one draw. An avatar stands as it stands.
stage::PropertyBlock valuesFor(const MeshRenderer& renderer, int part, const Material& material,
                               const stage::Color& color) {
    stage::PropertyBlock values = renderer.valuesFor(material, part);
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
        const render_host::Object object = render_host::tryGetRenderGameObject(id);
        if (object && outline.soft == soft)
            for (const auto& renderer : shownRenderers(object))
                for (int part = 0; part < renderer->mesh()->subMeshCount(); ++part) draw(renderer, part, outline);
    }
}

// All masks first: no line runs through something chosen.
void SelectionOutlineMgr::RenderHardOutline(stage::CommandList& list) const {
    static const auto mask = makeAsset<Material>(Shader::find("Morwent/LowPolyOutlineMask"));
    static const auto line = makeAsset<Material>(Shader::find("Morwent/LowPolyOutline"));
    eachRenderer(false, [&](const auto& renderer, int part, const Outline& outline) {
        list.drawRenderer(renderer, mask, part, 0, valuesFor(*renderer, part, *mask, outline.color));
    });
    eachRenderer(false, [&](const auto& renderer, int part, const Outline& outline) {
        stage::PropertyBlock values = valuesFor(*renderer, part, *line, outline.color);
        values.set("_OutlineWidth", outline.width);
        values.set("_ZTest", outline.canOccluded ? 4 : 8);
        constexpr int copies = 16; // which the shader moves to all sides
        const std::vector placements(copies, renderer->object()->localToWorld());
        list.drawInstanced(renderer->mesh(), part, line, 0, placements, values);
    });
}

// What is seen of things comes after all that is hidden.
void SelectionOutlineMgr::RenderSoftOutline(stage::CommandList& list, const stage::Asset<Material>& material) const {
    for (const char* pass : {"whole", "seen"})
        eachRenderer(true, [&](const auto& renderer, int part, const Outline& outline) {
            stage::PropertyBlock values = valuesFor(*renderer, part, *material, outline.color);
            values.set("_BackFade", outline.canOccluded ? 0.3f : 1);
            list.drawRenderer(renderer, material, part, material->pass(pass), values);
        });
}

} // namespace graphics
