/*
 * Adds up to three passes to a camera's turn: hard outlines, soft outlines and the editing
 * outline. The hard pass first writes numbers into a target of its own and later draws lines from
 * them. The two soft passes share one path, in which execute has a mask drawn through layMask, and
 * differ in tint, in the renderers chosen and in how the mask is drawn. What is outlined is held
 * by SelectionOutlineMgr and EditingSoftOutlineManager and is read again when a pass runs, so a
 * pass may find less than addPasses saw.
 */
#include "graphics/outline/selection_outline_feature.h"
#include "graphics/outline/editing_soft_outline.h"
#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/outline/soft_mask.h"
#include "render_host/objects/lod.h"
#include "settings/runtime_value.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/of_app.h"
#include <cmath>

namespace graphics {
namespace {

using stage::CameraTurn;
using stage::CommandList;

struct HardOutlinePass : stage::RenderPass {
    HardOutlinePass() { event = stage::afterSky; }
    // Before all else: whoever reads the marks need not wait for the picture.
    void configure(CommandList& list, const CameraTurn& turn) override {
        // It has the size of the whole picture, though marks go only into turn.area, so that a
        // pixel has the same place in both. Its own depth keeps the marks out of the picture's.
        list.takeTemporary("_OutlineMarks", {.width = turn.color->width(),
                                             .height = turn.color->height(),
                                             .depthBits = 24,
                                             .format = stage::GraphicsFormat::RGBA16Float});
        list.setTarget("_OutlineMarks");
        list.clearColor(stage::Color::clear);
        list.clearDepth();
        list.setViewport(turn.area);
        SelectionOutlineMgr::Instance().MarkHardOutlined(list, turn);
    }
    void execute(CommandList& list, const CameraTurn& turn) override {
        SelectionOutlineMgr::Instance().RenderHardOutline(list, turn);
    }
    void cleanUp(CommandList& list) override { list.giveBackTemporary("_OutlineMarks"); }
};

// What has spread beyond a blurred mask of the chosen things is laid over the picture.
struct SoftOutlinePass : stage::RenderPass {
    SoftOutlinePass() { event = stage::beforePostProcessing; }

    virtual stage::Vector4 tint() const { return {1, 1, 1, 1}; }
    virtual std::vector<stage::Ref<stage::Renderer>> chosen() const {
        return SelectionOutlineMgr::Instance().softOutlined();
    }
    virtual void drawMask(CommandList& list, const stage::Asset<stage::Material>& material) {
        SelectionOutlineMgr::Instance().RenderSoftOutline(list, material);
    }
    void execute(CommandList& list, const CameraTurn& turn) override {
        static const auto material = stage::makeAsset<stage::Material>(stage::Shader::find("Hidden/MirelOutline"));
        list.setGlobal("_OutlineTint", tint());
        // The area comes from chosen(), and drawMask must stay within it. Both are virtual, so a
        // subclass that changes one has to keep the other in step.
        layMask(list, turn, turn.showing(chosen()), stage::GraphicsFormat::RGBA8, material,
                [&] { drawMask(list, material); });
    }
};

// All in one blue: the colours of the mask only tell things apart, for a line runs wherever two of them meet.
struct EditingSoftOutlinePass : SoftOutlinePass {
    stage::Vector4 tint() const override { return {0, 0, 1, 1}; }
    std::vector<stage::Ref<stage::Renderer>> chosen() const override {
        std::vector<stage::Ref<stage::Renderer>> chosen;
        for (const int id : editingSoftOutline().m_drawObjs) {
            const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(id);
            if (!entry || !entry->gameObject) continue;
            // A merged object is taken even when its own renderer is not seen.
            if (const auto renderer = render_host::LodUtil::shownRenderer(*entry->gameObject);
                renderer && (renderer->seen() || !entry->mergedInto.empty()) &&
                renderer->sharedMaterial()) // canvases have none
                chosen.push_back(renderer);
        }
        for (const auto& [id, object] : editingSoftOutline().m_drawInstancingObjs)
            if (const auto renderer = object ? object->component<stage::Renderer>() : nullptr)
                chosen.push_back(renderer);
        return chosen;
    }
    void drawMask(CommandList& list, const stage::Asset<stage::Material>& material) override {
        // The place in this list picks the colour, so a thing has the same one in both passes.
        // "whole" is done for the entire list before "seen" starts, or a later thing's hidden part
        // would cover an earlier one's seen part.
        const auto chosen = this->chosen();
        for (const char* pass : {"whole", "seen"})
            for (std::size_t i = 0; i < chosen.size(); ++i) {
                stage::PropertyBlock values;
                // Red stays between 0.5 and 1, and steps of 0.618 keep neighbours in the list
                // apart: places 0, 1 and 2 give 0.5, 0.809 and 0.618.
                values.set("_OutlineColor", stage::Color{0.5f + 0.5f * std::fmod(float(i) * 0.618f, 1.f), 0, 1});
                values.set("_BackFade", 0.5f);
                list.drawRenderer(chosen[i], material, 0, material->pass(pass), values);
            }
    }
};

} // namespace

EditingSoftOutlineManager& editingSoftOutline() { return stage::ofApp<EditingSoftOutlineManager>(); }

void SelectionOutlineFeature::addPasses(CameraTurn& turn) {
    const EditingSoftOutlineManager& editing = editingSoftOutline();
    // The address of the turn's camera is never null, so a missing main or editor camera matches
    // no turn.
    if (&turn.camera != stage::Camera::main().get() && &turn.camera != editing.m_renderCamera.get()) return;
    const SelectionOutlineMgr& chosen = SelectionOutlineMgr::Instance();
    if (chosen.hasHardOutlines()) turn.add(std::make_shared<HardOutlinePass>());
    if (chosen.hasSoftOutlines()) turn.add(std::make_shared<SoftOutlinePass>());
    // While a game runs, the editing outline needs isSeparating; the other two don't ask for it.
    const bool edits = !settings::runtimeValue().isRunning() || settings::runtimeValue().isSeparating;
    if (editing.m_outlineEnabled && edits && !(editing.m_drawObjs.empty() && editing.m_drawInstancingObjs.empty()))
        turn.add(std::make_shared<EditingSoftOutlinePass>());
}

} // namespace graphics
