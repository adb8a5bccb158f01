// The start screen: how the download of the resource files goes, and what keeps the app from starting.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/image.h"
#include "stage/ui/slider.h"
#include "stage/ui/text.h"

namespace app {

class DownloadSlider : public stage::Script {
public:
    stage::Ref<stage::Image> m_downloadBg, m_fixProgress, m_movingProgress; // the bar, what is filled, stripes on that
    stage::Ref<stage::Slider> m_downloadProgress;
    stage::Ref<stage::Text> m_versionText, m_downloadingSpeedText;
    stage::Ref<stage::Image> m_noSpaceWindow, m_connectWeakWindow, m_errorPanel;
    stage::Ref<stage::Text> m_noSpaceHint, m_errorText;
    float moveingProgressOffset = 3; // units in a frame

    // Set in each frame in which there is something to show.
    float Progress = 1;
    std::string Tips;

    // In place of the bar.
    void NetworkError(bool lasts = true);     // afterwards the bar comes back
    void NotEnoughSpace(std::int64_t wanted); // megabytes
    void hideSlider() { showSlider(false); }

    void addError(const std::string& text);

    void onUpdate() override;

private:
    void showSlider(bool shown);

    bool InitFlowLoaded = false;
};

// Onto a canvas.
void addDownloadSlider(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
