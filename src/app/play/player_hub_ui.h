// What shows how far a game is, for a client without a host shell around it. Nobody tells it yet.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/slider.h"

namespace app {

class PlayerHUBUIBase : public stage::Script {
public:
    virtual void OnGameStart() {}
    virtual void OnGameLoading(float /*progress*/) {}
    virtual void OnGameRunning() {}
};

class MirelPCPlayerHubUI : public PlayerHUBUIBase {
public:
    stage::Ref<stage::SceneObject> m_uiRoot;
    stage::Ref<stage::Slider> m_progressSlider;

    void OnGameStart() override { m_uiRoot->setActive(true); }
    void OnGameLoading(float progress) override { m_progressSlider->setValue(progress); }
    void OnGameRunning() override {
        m_progressSlider->setValue(0);
        m_uiRoot->setActive(false);
    }

private:
    DESCRIBE(MirelPCPlayerHubUI, m_uiRoot, m_progressSlider)
};

} // namespace app
