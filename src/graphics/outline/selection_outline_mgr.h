// Coloured lines round what the engine marks as chosen: hard ones as wide as it says, or soft ones that glow.
#pragma once
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/pipeline.h"

namespace graphics {

class SelectionOutlineMgr : public foundation::Singleton<SelectionOutlineMgr> {
public:
    struct Outline {
        stage::Color color;
        float width;      // of a hard one, in pixels of a screen that is 720 high
        bool canOccluded; // other things may hide it
        bool soft;
    };

    // Nothing unless a game runs. Once it has an outline, an object keeps that until it is hidden.
    void Select(int id, const Outline& outline);
    void UnSelect(int id) { drawObjs.erase(id); }
    void Clear() { drawObjs.clear(); }

    bool hasHardOutlines() const { return has(false); }
    bool hasSoftOutlines() const { return has(true); }
    std::vector<stage::Ref<stage::Renderer>> softOutlined() const;
    // Marks them with their numbers in a target, from which their lines are drawn: _OutlineMarks.
    void MarkHardOutlined(stage::CommandList& list, const stage::CameraTurn& turn) const;
    void RenderHardOutline(stage::CommandList& list, const stage::CameraTurn& turn) const;
    // Into a mask: each in its colour, fainter where it is hidden.
    void RenderSoftOutline(stage::CommandList& list, const stage::Asset<stage::Material>& material) const;

private:
    bool has(bool soft) const;
    // What is shown of each, and its number. Objects are looked up by their ids each time, as they may be replaced.
    void eachShown(bool soft, auto use) const;

    std::map<int, Outline> drawObjs;
};

} // namespace graphics
