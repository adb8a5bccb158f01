/*
 * Offers comparisons, joins and sums as custom events. Two tables pair the name of an event with a
 * function of two values or of one, and addTo registers a listener for each row that writes the
 * function's answer into the result. The values are converted here to text, numbers or 32-bit
 * integers. The functions named CompareTo answer -1, 0 or 1; what cannot be answered is thrown as
 * an error.
 */
#include "audio/controller/bgm_command_ex.h"
#include "audio/controller/sound_static.h"
#include <cmath>

namespace audio::BGMCommandEx {
namespace {

std::int32_t sign(auto a, auto b) { return a < b ? -1 : b < a; }

// As people sort words: small and capital letters differ only where all else is the same.
std::int32_t StringCompareTo(const Value& a, const Value& b) {
    const std::string first = a.toText(), second = b.toText();
    const std::int32_t result = sign(stage::toLower(first), stage::toLower(second));
    // The arguments are swapped here, so small letters come first: "apple" and "Apple" are equal
    // in small letters, then "Apple" < "apple" gives -1. The result is 0 only for identical texts,
    // which agrees with IsStringEqual.
    return result ? result : sign(second, first);
}

// Games may join what they have joined, frame by frame.
std::string StringConcat(const Value& a, const Value& b) {
    std::string text = a.toText() + b.toText();
    // A text of exactly the longest length still passes.
    if (text.size() > SoundStatic::longestText) throw stage::OverflowError("the joined text is too long");
    return text;
}

bool StringStartsWith(const Value& a, const Value& b) {
    const auto text = a.as<std::string>();
    if (text.empty()) throw stage::ArgumentError("an empty text starts with nothing");
    // An empty second text gives true, while an empty first one has thrown above.
    return text.starts_with(b.as<std::string>());
}

std::int32_t whole(const Value& value) {
    const std::int64_t number = value.toWhole();
    // Narrowed and widened again, the number must be the same: 2147483648 would come back as
    // -2147483648, so it is refused.
    if (number != std::int32_t(number)) throw stage::OverflowError(value.toText() + " is no 32-bit number");
    return std::int32_t(number);
}

std::int32_t FloatCompareTo(double a, double b) {
    // NaN sorts below all numbers and equals itself: for a NaN and 1 this is sign(false, true),
    // that is -1, and for two NaNs it is 0. IsNumEqual compares plainly and calls two NaNs
    // different.
    if (std::isnan(a) || std::isnan(b)) return sign(std::isnan(b), std::isnan(a));
    return sign(a, b);
}

// Lists of functions of two values, and of one.
constexpr struct {
    const char* name;
    Value (*answer)(const Value& a, const Value& b);
} ofTwo[] = {
    {"StringCompareTo", [](const Value& a, const Value& b) -> Value { return StringCompareTo(a, b); }},
    {"StringStartsWith", [](const Value& a, const Value& b) -> Value { return StringStartsWith(a, b); }},
    {"IntCompareTo", [](const Value& a, const Value& b) -> Value { return sign(whole(a), whole(b)); }},
    {"StringConcat", [](const Value& a, const Value& b) -> Value { return StringConcat(a, b); }},
    {"FloatCompareTo",
     [](const Value& a, const Value& b) -> Value { return FloatCompareTo(a.toNumber(), b.toNumber()); }},
    {"IsNumBigger", [](const Value& a, const Value& b) -> Value { return a.toNumber() > b.toNumber(); }},
    {"IsNumEqual", [](const Value& a, const Value& b) -> Value { return a.toNumber() == b.toNumber(); }},
    {"IsStringBigger", [](const Value& a, const Value& b) -> Value { return StringCompareTo(a, b) > 0; }},
    {"IsStringEqual", [](const Value& a, const Value& b) -> Value { return a.toText() == b.toText(); }},
    {"NumPlus", [](const Value& a, const Value& b) -> Value { return a.toNumber() + b.toNumber(); }},
    {"NumSub", [](const Value& a, const Value& b) -> Value { return a.toNumber() - b.toNumber(); }},
    {"NumMulti", [](const Value& a, const Value& b) -> Value { return a.toNumber() * b.toNumber(); }},
    {"NumDivide", [](const Value& a, const Value& b) -> Value { return a.toNumber() / b.toNumber(); }},
};
constexpr struct {
    const char* name;
    Value (*answer)(const Value& a);
} ofOne[] = {
    {"IsNull", [](const Value& a) -> Value { return a.none(); }},
    {"SetIntValue", [](const Value& a) -> Value { return whole(a); }},
    {"SetFloatValue", [](const Value& a) -> Value { return a.toNumber(); }},
};

} // namespace

void addTo(BGMCustomEventHandler& handler) {
    for (const auto& [name, answer] : ofTwo) {
        // Without this a second call would leave two listeners under one name.
        handler.RemoveCustomEventListener(name);
        // The listener reads given[1] and given[2] without asking for the size, so it counts on at
        // least three arguments. It keeps a copy of the function pointer and needs nothing else
        // from the table.
        handler.AddCustomEventListener(
            name, [answer](const EventArguments& given, Value& result) { result = answer(given[1], given[2]); },
            BGMEventFuncType::CustomEventReturnHandler2args);
    }
    for (const auto& [name, answer] : ofOne) {
        handler.RemoveCustomEventListener(name);
        // As above, with a single value in given[1].
        handler.AddCustomEventListener(
            name, [answer](const EventArguments& given, Value& result) { result = answer(given[1]); },
            BGMEventFuncType::CustomEventReturnHandler1arg);
    }
}

} // namespace audio::BGMCommandEx
