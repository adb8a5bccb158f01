// The text in which a command has its parameters: "Param event:/Song;FadeOut 0.5;". A value that begins with "local."
// or "global." names a key, whose content the command gets when it runs.
#pragma once
#include "audio/controller/sound_static.h"

namespace audio {

inline constexpr char parameterEnd = ';';

// As the look-ups below expect it. What has no key gets `Param`.
std::string PreProcessParam(const stage::OptText& text);

// The text behind the first "Key " anywhere, even inside a longer key: "Path" is found in "BGMPath". None on a miss,
// and when there is nothing behind it.
stage::OptText GetParamValueByValue(std::string_view text, std::string_view key);
inline stage::OptText GetParamValueByKey(std::string_view text, ParamValueKey key) {
    return GetParamValueByValue(text, nameOf(key));
}
inline bool CheckParamKey(std::string_view text, ParamValueKey key) {
    return text.find(nameOf(key)) != std::string_view::npos;
}

struct GlobalCondition {
    std::string Condition;
    bool State = false; // what it has to be
};
// "Condition global.night==true|quiet": all of them have to hold.
std::vector<GlobalCondition> GetCMDConditions(std::string_view text);

// What stands between the first opening mark and the last closing one, or the next.
stage::OptText GetSubStringClosure(std::string_view text, char opening, char closing);
stage::OptText GetSubStringNear(std::string_view text, char opening, char closing);
// "ed.volume(3)"
std::string GetLuaFunctionCallName(std::string_view call);
inline stage::OptText GetLuaFunctionParam(std::string_view call) { return GetSubStringClosure(call, '(', ')'); }

// "high", "low", "closet", "priority" or a number. Anything else is a format error.
struct ClosetType {
    ClosetGameObjectType type;
    std::int32_t priority;
};
ClosetType getClosetTypeByStr(const stage::OptText& word);
// "door(high)"
struct ClosetDescription {
    std::string name;
    ClosetType type;
};
ClosetDescription PrepareClosetGoCmdData(std::string_view description);

// The first event anywhere in the text, and the name of what it plays on.
stage::OptText GetParamEventPath(std::string_view text);
stage::OptText GetTrackNameFromParam(std::string_view text);

} // namespace audio
