// Scripts of the app's own screens that follow what the app does.
#pragma once
#include "app/screens/ui_view_ctrl.h"
#include "foundation/data_info.h"
#include "stage/graphics/camera.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace app {

// Keeps keys from the engine while it is on.
class UiIgnoreFocusHelper : public stage::Script {
public:
    void onEnable() override;
    void onDisable() override;

private:
    bool initialStatus = false; // as others had it
};

// Shows the background of the app's screens while no game runs.
class UiCameraController : public stage::Script {
public:
    stage::Ref<stage::Camera> m_uiCamera;
    stage::Ref<stage::Image> m_uiBg;

    void onStart() override;

private:
    void show(bool shown);
    void OnRunningStateChanged(bool running);

    DESCRIBE(UiCameraController, m_uiCamera, m_uiBg)
};

// How much the player has of a currency, and the way to more of it. Only for the approval stage.
class UiCurrencyWidget : public UiViewCtrl {
public:
    foundation::ECurrencyType m_Type{};
    stage::Ref<stage::Text> m_CountText;

    void onStart() override;
    void OnAddBtnClick();

protected:
    void Initialize() override;
    std::vector<EventType> ListEvent() const override { return {EventType::kCurrencyChange}; }
    void OnEvent(EventType type, Arguments arguments) override;

private:
    void RefreshCountWidget(int count) { m_CountText->setText(std::to_string(count)); }

    DESCRIBE(UiCurrencyWidget, m_Type, m_CountText)
};

// The player's gold, in the middle of the upper edge.
void addCurrencyWidget(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
