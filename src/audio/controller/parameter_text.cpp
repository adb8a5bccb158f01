/*
 * Reads parameters out of a command's text by searching it anew for each key, without keeping a
 * parsed form. PreProcessParam() first closes each piece with the end mark, because the look-up
 * accepts no value without one. Conditions and track names build on that look-up, while the
 * bracket helpers split words such as "door(high)" into a name and a type. What is absent mostly
 * comes back as none; a malformed condition state throws.
 */
#include "audio/controller/parameter_text.h"
#include "stage/core/log.h"
#include <limits>

namespace audio {

using stage::hasText;
using stage::OptText;

std::string PreProcessParam(const OptText& text) {
    constexpr std::string_view key = "Param ", blanks = " \t\v\f";
    if (!hasText(text)) return std::string(key) + parameterEnd;
    // Without an end mark the whole text is one value, blanks and line breaks included.
    if (text->find(parameterEnd) == std::string::npos) return std::string(key) + *text + parameterEnd;
    std::string result;
    // Line breaks vanish without leaving a blank, so a value may be broken across lines.
    const std::string oneLine = stage::replaced(stage::replaced(*text, "\r", ""), "\n", "");
    for (std::string_view piece : stage::split(oneLine, parameterEnd)) {
        if (piece.empty()) continue;
        // A piece without a blank is a bare value and gets the key: "event:/Song;FadeOut 0.5;"
        // becomes "Param event:/Song;FadeOut 0.5;".
        if (piece.find(' ') == std::string_view::npos) result += key;
        // A piece of nothing but blanks gives npos, which the minimum turns into its full length;
        // remove_prefix() must not go beyond that.
        piece.remove_prefix(std::min(piece.find_first_not_of(blanks), piece.size()));
        (result += piece) += parameterEnd;
    }
    return result;
}

OptText GetParamValueByValue(std::string_view text, std::string_view key) {
    if (key.empty() || text.empty()) {
        stage::logError("[BGMControlMgr] {0}",
                        key.empty() ? "GetParamValue() must have a key" : "GetParamValue() must have a param");
        return {};
    }
    // With "Param event:/Song;FadeOut 0.5;" and the key "FadeOut", found is 18, begin 26 and end
    // 29, which leaves "0.5".
    const std::size_t found = text.find(std::string(key) + ' ');
    if (found == std::string_view::npos) return {};
    const std::size_t begin = found + key.size() + 1, end = text.find(parameterEnd, begin);
    if (end == std::string_view::npos || end == begin) return {};
    return std::string(text.substr(begin, end - begin));
}

std::vector<GlobalCondition> GetCMDConditions(std::string_view text) {
    const OptText value = GetParamValueByKey(text, ParamValueKey::Condition);
    if (!value) return {};
    std::vector<GlobalCondition> conditions;
    const std::string list = stage::replaced(*value, " ", "");
    for (const std::string_view statement : stage::split(list, '|')) {
        constexpr std::string_view is = "==";
        const std::size_t end = statement.find(is);
        // The state starts as false, and a statement without "==" keeps it:
        // "global.night==true|quiet" wants the first true and the second false.
        auto& condition = conditions.emplace_back(std::string(statement.substr(0, end)));
        if (end == std::string_view::npos) continue;
        const std::string_view state = statement.substr(end + is.size());
        condition.State = stage::sameText(state, "true");
        if (!condition.State && !stage::sameText(state, "false"))
            throw stage::FormatError(stage::format("\"{0}\" is neither true nor false", state));
    }
    return conditions;
}

namespace {

OptText between(std::string_view text, std::size_t opening, std::size_t closing) {
    // Marks that touch give an empty text, not none: "f()" has a parameter, though an empty one.
    if (opening == std::string_view::npos || closing == std::string_view::npos || closing < opening) return {};
    return std::string(text.substr(opening + 1, closing - opening - 1));
}

} // namespace

OptText GetSubStringClosure(std::string_view text, char opening, char closing) {
    // The last closing mark keeps nested pairs whole: "f(g(1))" gives "g(1)", where
    // GetSubStringNear() gives "g(1".
    return between(text, text.find(opening), text.rfind(closing));
}
OptText GetSubStringNear(std::string_view text, char opening, char closing) {
    const std::size_t begin = text.find(opening);
    // A missing opening mark is passed on as it is, since npos + 1 would wrap to 0 and search from
    // the start.
    return between(text, begin, begin == std::string_view::npos ? begin : text.find(closing, begin + 1));
}
std::string GetLuaFunctionCallName(std::string_view call) { return std::string(call.substr(0, call.find('('))); }

ClosetType getClosetTypeByStr(const OptText& word) {
    using enum ClosetGameObjectType;
    using Limits = std::numeric_limits<std::int32_t>;
    // No brackets at all means the closest of all levels, so "door" equals "door(closet)".
    if (!word || *word == "closet") return {Closet, 0};
    if (*word == "high") return {HighestPriority, Limits::max()};
    if (*word == "low") return {LowestPriortiy, Limits::min()};
    // "door(3)" asks for level 3 exactly, and the bare word "priority" for the lowest number there
    // is.
    return {UsePriority, *word == "priority" ? Limits::min() : stage::parse<std::int32_t>(*word)};
}
ClosetDescription PrepareClosetGoCmdData(std::string_view description) {
    return {GetLuaFunctionCallName(description), getClosetTypeByStr(GetLuaFunctionParam(description))};
}

OptText GetParamEventPath(std::string_view text) {
    // The path runs to the next end mark, or to the end of the text if none follows.
    const std::size_t begin = text.find("event:/");
    if (begin == std::string_view::npos) return {};
    text.remove_prefix(begin);
    return std::string(text.substr(0, text.find(parameterEnd)));
}
OptText GetTrackNameFromParam(std::string_view text) {
    const OptText name = GetParamValueByKey(text, ParamValueKey::TrackName);
    return name ? name : GetParamEventPath(text);
}

} // namespace audio
