/*
 * Finds the event path for a picture's name or a text in a table, and stores the chosen value
 * under a key of a music track or a controller.
 */
#include "audio/ui/chosen_sound.h"
#include "audio/controller/bgm_control_mgr.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace audio {

OptText ChosenSound::lookUp(const OptText& row, std::string_view column) const {
    if (!hasText(row)) return {};
    // The table goes by its bare name: CsvTable/EventpathIndex.csv becomes EventpathIndex.
    const std::string table = stage::replaced(stage::replaced(CSVPath, "CsvTable/", ""), ".csv", "");
    return BGMControlMgr::lookupDataTable(table, *row, column);
}
void ChosenSound::saveToTrack() const {
    // A track gets an empty text for no value, while the controller is given the missing value as
    // it is.
    if (const auto manager = BGMControlMgr::Instance())
        manager->GetBGMTrackInstance(trackIndex)->saveToKey(key, value.value_or(""));
}
void ChosenSound::saveToController() const {
    if (bgmController) bgmController->SetLocalKey(key, value);
}

OptText GetImageName(const Ref<stage::SceneObject>& source) {
    const auto image = source ? source->componentBelow<stage::Image>(true) : nullptr;
    // The suffix of copied sprites goes, so that a copy finds the same row.
    return image && image->sprite() ? OptText(stage::replaced(image->sprite()->name, "(Clone)", "")) : OptText();
}
OptText GetText(const Ref<stage::SceneObject>& source) {
    const auto text = source ? source->componentBelow<stage::Text>(true) : nullptr;
    return text ? OptText(text->text()) : OptText();
}

} // namespace audio
