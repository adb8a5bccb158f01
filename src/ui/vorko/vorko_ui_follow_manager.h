// Keeps elements over things of the game: name plates, markers.
#pragma once
#include "foundation/singleton.h"
#include "stage/ui/canvas.h"
#include <map>

namespace ui {

class VorkoUIFollowManager : public foundation::BehaviourSingleton<VorkoUIFollowManager>,
                             foundation::SignletonInitOnLoadAttribute {
public:
    // A thing by the engine's id. The element moves to a canvas of its own kind, and stays there.
    void setFollowTarget(int id, int renderObjectId);
    void unsetFollowTarget(int id) { m_idToFollowObj.erase(id); }
    // From the target's place on the screen, in units of that canvas. Without a target it waits for one.
    void setFollowOffset(int id, float x, float y) { m_idToFollowOffset[id] = {x, y}; }
    void removeVorkoUI(int id);

    void onEnable() override;
    void onDisable() override;
    void SandboxLateUpdate();

protected:
    void OnInitialize() override;

private:
    stage::Ref<stage::Canvas> followUICanvas;
    std::map<int, int> m_idToFollowObj;
    std::map<int, stage::Vector2> m_idToFollowOffset;
};

} // namespace ui
