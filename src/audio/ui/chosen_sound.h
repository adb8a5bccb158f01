// What buttons and panels of the app have in common: a sound that a table may choose by a picture or a text, and a
// controller or a track's key that may get it.
#pragma once
#include "audio/controller/bgm_controller.h"

namespace audio {

struct ChosenSound {
    std::string CSVPath = "CsvTable/EventpathIndex.csv";
    bool useBgmController = false; // the controller sounds, and nothing else
    Ref<BGMController> bgmController;
    bool saveEventpathToKey = false;
    std::string key;
    OptText value; // that the key gets
    BGMTrackIndex trackIndex = BGMTrackIndex::BGM;

    // The cell of the table for a picture or a text.
    OptText lookUp(const OptText& row, std::string_view column = "EventPath") const;
    void saveToTrack() const;
    void saveToController() const;

    DESCRIBE(ChosenSound, CSVPath, useBgmController, bgmController, saveEventpathToKey, key, value, trackIndex)
};

// Of the first picture or text on the object or below it; none without one.
OptText GetImageName(const Ref<stage::SceneObject>& source);
OptText GetText(const Ref<stage::SceneObject>& source);

} // namespace audio
