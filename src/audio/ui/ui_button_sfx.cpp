/*
 * Turns clicks, slider releases and clicks on colliders into sounds. The handlers decide whether a
 * press counts, PlayList gathers its event paths by the kind of control, and PlayOneShot saves a
 * path if wanted and then plays them or leaves the sound to the controller.
 */
#include "audio/ui/ui_button_sfx.h"
#include "audio/fmod_interface.h"

namespace audio {

using enum ButtonType;

void UIButtonSFXBase::onStart() {
    // Found once at the start; PlayList later reads the state from it, which may belong to another
    // object than the one clicked.
    if (type == Toggle || type == ToggleIcon || type == ToggleText)
        toggle = (ClickTarget ? ClickTarget : object())->component<stage::Toggle>();
    if (type == SceneGameOject) stage::colliderPointer().acted.add({this, &UIButtonSFXBase::pointed});
}

void UIButtonSFXBase::onPointerClick(stage::PointerData&) {
    const bool isButton = type == Button || type == ButtonIcon || type == ButtonText;
    const bool isToggle = type == Toggle || type == ToggleIcon || type == ToggleText;
    if (isButton || (isToggle && object()->component<stage::Toggle>())) PlayOneShot();
}
void UIButtonSFXBase::onPointerUp(stage::PointerData&) {
    // Goes by the component, not by the type.
    if (object()->component<stage::Slider>()) PlayOneShot();
}
void UIButtonSFXBase::pointed(stage::PointerAct act, const Ref<stage::Collider>& collider) {
    // The signal is shared by colliders, so those of other objects must be sorted out here.
    if (act == stage::PointerAct::click && on() && collider->object() == object()) PlayOneShot();
}

// The paths of one press.
std::vector<std::string> UIButtonSFXBase::PlayList() {
    std::vector<std::string> paths;
    const std::string state = toggle && toggle->isOn() ? "True" : "False";
    // The picture or the text may choose, unless a script has.
    const auto choose = [&](std::string_view column) {
        // A script's override skips the default sound as well, leaving only the list.
        if (LuaOverrided) return;
        const OptText path =
            lookUp(type == ButtonIcon || type == ToggleIcon ? GetImageName(Source) : GetText(Source), column);
        if (valueType == ValueType::UseCSVData) value = path;
        // For toggles the path found is not played: it can only become the value to be saved.
        if (type == ButtonIcon || type == ButtonText) paths.push_back(hasText(path) ? *path : SfxDefault);
    };
    const auto addListed = [&](auto&& wanted) {
        for (const SFXWithCondition& sound : SFXList)
            if (wanted(sound)) paths.push_back(sound.EventPath);
    };
    const auto all = [](const SFXWithCondition&) { return true; };
    switch (type) {
    case Button:
    case Slider:
        // The default stands in for an empty list only. A list whose events do not exist stays
        // silent.
        if (SFXList.empty()) paths.push_back(SfxDefault);
        addListed([](const SFXWithCondition& sound) { return FmodInterface::Exist(sound.EventPath); });
        break;
    case Toggle:
        if (toggle) addListed([&](const SFXWithCondition& sound) { return stage::sameText(sound.Condition, state); });
        break;
    case ButtonIcon:
    case ButtonText:
        choose("EventPath");
        addListed(all);
        break;
    case ToggleIcon:
    case ToggleText:
        // The column depends on the state, as in EventPath_True; without a toggle it is
        // EventPath_False.
        choose("EventPath_" + state);
        if (toggle || type == ToggleIcon) addListed(all);
        break;
    default:
        break;
    }
    return paths;
}

void UIButtonSFXBase::PlayOneShot() {
    // Must come before saving, since PlayList may set the value that is saved.
    const std::vector<std::string> paths = PlayList();
    // Needs a controller to be set, though the value goes to the track.
    if (saveEventpathToKey && bgmController && !key.empty()) {
        if (valueType == ValueType::UseFirstSFXList) {
            if (SFXList.empty()) throw stage::IndexError("there is no first sound to be saved");
            value = SFXList.front().EventPath;
        }
        saveToTrack();
    }
    // Returns even without a controller, so the paths are not played then either.
    if (useBgmController) {
        if (bgmController) bgmController->OnInvoked();
        return;
    }
    for (const std::string& path : paths)
        if (!path.empty()) FmodInterface::PlayOneShot(path);
}

} // namespace audio
