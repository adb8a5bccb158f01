// The way through the UI that led to a request: the pressed button first, then what lies around it. It goes along with
// the request as a header.
#pragma once
#include "stage/core/describe.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace app {

using stage::OptText;

struct BaseUiStack {
    enum Kind { page, button } kind = page;
    OptText name;
};
inline BaseUiStack PageStack(OptText page) { return {BaseUiStack::page, std::move(page)}; }
inline BaseUiStack ButtonStack(OptText button) { return {BaseUiStack::button, std::move(button)}; }

namespace UiAction {

inline constexpr const char* RE_ENTER = "reenter";
inline constexpr const char* TELEPORT = "teleport";
inline constexpr const char* QUIT_GAME_LUA = "fromLua";
inline constexpr const char* QUIT_GAME_INVITATION = "acceptInvitation";
inline constexpr const char* ACTION_IM_INVITE = "imInvite";
inline constexpr const char* PAGE_QUIT_APP = "quitDialog";
inline constexpr const char* BUTTON_QUIT = "quit";

// [{"button":"quit"},{"page":"quitDialog"}], in ASCII.
std::string ToJson(const std::vector<BaseUiStack>& entries);
inline std::string CreatePageStack(const OptText& name) { return ToJson({PageStack(name)}); }
inline std::string CreateButtonStack(const OptText& name) { return ToJson({ButtonStack(name)}); }

} // namespace UiAction

// Marks an object of the UI. Without a name of its own it has the object's.
class UiTrack : public stage::Script {
public:
    virtual BaseUiStack uiStack() const = 0;
    // Its own entry and those of all marked objects above.
    std::vector<BaseUiStack> getUiStacks() const { return getAllUiStatcks(object()); }
    std::string track() const { return UiAction::ToJson(getUiStacks()); }
    // From any object upwards.
    static std::vector<BaseUiStack> getAllUiStatcks(const stage::Ref<stage::SceneObject>& target);

    OptText name;
    void onWake() override;
    DESCRIBE(UiTrack, name)
};

class UiPageTrack : public UiTrack {
public:
    BaseUiStack uiStack() const override { return PageStack(name); }
};
class UiButtonTrack : public UiTrack {
public:
    BaseUiStack uiStack() const override { return ButtonStack(name); }
};

// Of a pressed button; none where it is not marked.
inline stage::Ref<UiTrack> trackOf(const stage::Ref<stage::Component>& button) {
    return button->object()->component<UiTrack>();
}
inline OptText uiStackOf(const stage::Ref<UiTrack>& track) { return track ? OptText(track->track()) : std::nullopt; }

} // namespace app
