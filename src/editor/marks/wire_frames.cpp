/*
 * Keeps what is marked and, for each camera turn, finds the renderers whose edges are drawn. Marks
 * with an owner hold a platform id that is looked up afresh in seenBy, while the single instance
 * is held as an object and is switched on and off with its mark. WireFrameFeature asks seenBy and
 * adds a pass only when something is seen; the pass then draws those renderers again with the
 * wireframe material.
 */
#include "editor/marks/wire_frames.h"
#include "graphics/characters/character_mesh_component.h"
#include "render_host/objects/lod.h"
#include "stage/scene/resources.h"

namespace editor {

using stage::MeshRenderer;
using stage::Ref;

void WireFrames::addWireFrameObject(const engine::sGuid& owner, int layer, int platformId) {
    // Erasing first keeps one mark for an owner on a layer: marking the same pair with another
    // platform id replaces the old one.
    std::erase_if(m_marked, [&](const Marked& m) { return m.owner == owner && m.layer == layer; });
    m_marked.push_back({owner, layer, platformId});
    forgetInstance();
}

void WireFrames::addWireFrameObject(const render_host::Object& object, int layer) {
    // Marking the same object again only changes its layer, without switching it off in between. A
    // null object just ends the present mark.
    if (object != m_instance) forgetInstance();
    m_instance = object;
    m_instanceLayer = layer;
    if (object) object->setActive(true);
}

void WireFrames::forgetInstance() {
    if (m_instance) m_instance->setActive(false);
    m_instance = nullptr;
}

void WireFrames::ClearWireFrame(const engine::sGuid& owner) {
    std::erase_if(m_marked, [&](const Marked& marked) { return marked.owner == owner; });
}

void WireFrames::objectReleased(int platformId) {
    std::erase_if(m_marked, [=](const Marked& marked) { return marked.platformId == platformId; });
}

std::vector<Ref<MeshRenderer>> WireFrames::seenBy(const stage::Camera& camera) const {
    std::vector<Ref<MeshRenderer>> seen;
    if (!m_wireFrameEnabled) return seen;
    const auto add = [&](const render_host::Object& object, int layer, bool merged) {
        // The mask keeps the shift within 0 to 31: layer 33 tests bit 1.
        if (!object || !(camera.cullingMask >> (layer & 31) & 1)) return;
        const auto renderer = render_host::LodUtil::shownRenderer(*object).as<MeshRenderer>();
        // A renderer that is off still counts when its object has been merged into another. The
        // instance below is passed as not merged, so its renderer has to be on.
        if (renderer && (renderer->on() || merged) && renderer->mesh()) seen.push_back(renderer);
    };
    for (const Marked& marked : m_marked)
        if (const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(marked.platformId))
            add(entry->gameObject, marked.layer, !entry->mergedInto.empty());
    add(m_instance, m_instanceLayer, false);
    return seen;
}

namespace {

struct WireFramePass : stage::RenderPass {
    explicit WireFramePass(std::vector<Ref<MeshRenderer>> renderers) : m_renderers(std::move(renderers)) {
        event = stage::afterTransparent;
    }
    void execute(stage::CommandList& list, const stage::CameraTurn&) override {
        // Loaded when the pass first runs and kept for all later passes.
        static const auto material = stage::loadAsset<stage::Material>("Materials/WireFrame");
        for (const auto& renderer : m_renderers) {
            // Made anew for each renderer, so that the values of one character do not reach the
            // next.
            stage::PropertyBlock values;
            if (const auto character = renderer->object()->component<graphics::CharacterMeshComponent>())
                character->UpdateCustomMaterial(values);
            for (int part = 0; part < renderer->mesh()->subMeshCount(); ++part)
                list.drawRenderer(renderer, material, part, -1, values);
        }
    }

private:
    const std::vector<Ref<MeshRenderer>> m_renderers;
};

} // namespace

void WireFrameFeature::addPasses(stage::CameraTurn& turn) {
    if (auto seen = WireFrames::Instance().seenBy(turn.camera); !seen.empty())
        turn.add(std::make_shared<WireFramePass>(std::move(seen)));
}

} // namespace editor
