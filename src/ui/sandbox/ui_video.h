// Plays a video from the address that the game names. The engine hears once a frame what has become of all videos.
#pragma once
#include "stage/effects/video_player.h"
#include "stage/ui/image.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiVideo : public UiBase {
public:
    void updateRaycastTarget() override;
    void onDestory() override;

    static void frameUpdate();

protected:
    void onInit() override;
    void onUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    void updateColor();
    void updateUrl();
    void updateVolume();
    void updatePlayback();
    void updateTexture();

    // Since the last frame.
    struct News {
        bool stopped = false, loopPointReached = false, prepared = false, started = false;
        std::string error; // the last one
    };

    engine::sUiVideoPlayerComponent m_cppComp;
    stage::Ref<stage::VideoPlayer> m_csharpComp;
    stage::Ref<stage::RawImage> m_rawImage;
    News m_news;
};

struct cUiVideoPlayerFactory : UiFactory<UiVideo, engine::kType_cUiVideoPlayerObject> {
    cUiVideoPlayerFactory() : UiFactory("VideoPlayer") {}
};

} // namespace ui
