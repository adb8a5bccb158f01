// Covers the screen while a game is on its way: how far it is, its version, and the way back.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/slider.h"
#include "stage/ui/text.h"

namespace app {

class PlayGamePanel : public stage::Script {
public:
    stage::Ref<stage::Button> m_backButton;
    stage::Ref<stage::Text> m_gameVertionText;
    stage::Ref<stage::Image> m_progress;          // turns while nobody knows how far it is
    stage::Ref<stage::Slider> m_downloadProgress; // in its place, once somebody does
    stage::Ref<stage::Image> m_movingProgress;    // the stripes on that
    stage::Ref<stage::Text> m_loadingText;
    float moveingProgressOffset = 3; // units in a frame

    void showWaiting();
    void showProgress(int percent, const std::string& text);
    void showText(const std::string& text); // beside what is there

    void onUpdate() override;
};

// Hidden at first.
stage::Ref<PlayGamePanel> addPlayGamePanel(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
