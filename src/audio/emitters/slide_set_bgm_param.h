// A slider of the app that raises and lowers what is heard of the surroundings.
#pragma once
#include "audio/fmod_interface.h"
#include "stage/ui/slider.h"

namespace audio {

class SlideSetBGMParam : public stage::Script {
public:
    void onStart() override {
        if (const auto slider = object()->component<stage::Slider>())
            slider->valueChanged.add({this, &SlideSetBGMParam::setValueToEnviroment});
    }
    void setValueToEnviroment(float value) { FmodInterface::SetBGMParam("Height", value, BGMTrackIndex::Environment); }
};

} // namespace audio
