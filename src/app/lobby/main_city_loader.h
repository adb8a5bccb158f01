// Covers the screen on the way into the lobby: how far its game is, and what went wrong.
#pragma once
#include "app/lobby/main_city_manager.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/slider.h"
#include "stage/ui/text.h"

namespace app {

class MainCityLoader : public stage::Script {
public:
    static constexpr const char* backgroundFile = "resources/windows/ui/uimaincity/maincity.png"; // as it was released

    stage::Ref<stage::RawImage> m_bgRaw; // hidden until its picture is there
    stage::Ref<stage::Text> m_titleText, m_tips, m_gameLoadTipes, m_downloadingTip, m_textLoading;
    stage::Ref<stage::Slider> m_downloadProgress;
    stage::Ref<stage::Image> m_movingProgress; // the stripes on that
    stage::Ref<stage::Image> m_progress;       // turns while nobody knows how far it is
    stage::Ref<stage::SceneObject> m_oneButton;
    float moveingProgressOffset = 3; // units in a frame

    void OnMainCityStateChanged(MainCityManager::eStates state);
    void OnLoadGameStateChanged(MainCityManager::eGameLoadState state);
    static void OnSureClick() { MainCityManager::Instance()->Restart(); }

    void SetTips(const std::string& text);
    void HideTip();
    void HideAll();
    void HideDownloading();
    void HideCircleProgress();

    void onStart() override;
    void onUpdate() override;

private:
    void LoadBackground();
    void UpdateRect();
    void showProgress();
    void showWaiting(); // unless there is more to say
    void showRetry();

    stage::Asset<stage::Texture> m_bgTexture;
    stage::Int2 m_screen; // that the background was fitted to
};

stage::Ref<MainCityLoader> addMainCityLoader(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
