/*
 * Matches the calls in a cell with the actions that a column type declares, and writes the C++
 * code that runs them. One scanner, `findCalls`, serves both texts: the constructor turns a
 * declaration into the list `actions`, and `Deserialize` looks up each call of a cell there. An
 * action's position in that list is its number in `callList` and its case label in the generated
 * `Invoke_` operation. A change in the order of the declared actions therefore needs the class to
 * be generated again.
 */
#include "foundation/tables/action_type.h"
#include <algorithm>

namespace CSVDataUtility::Action {
namespace {

struct Call {
    // Views into the scanned text, which has to outlive them.
    std::string_view name, parameters;
};

// Brackets are not among these, so in "action<hit<int>>" the outer bracket fails at the second '<'
// and only "hit" counts as a declaration.
bool standsInDeclaration(char c) { return Helper::isWordCharacter(c) || c == ';'; }
bool standsInCell(char c) { return c != '<' && c != '>'; }

// Marks like "，" that no name has, among the characters beyond ASCII.
bool isSign(char32_t c) {
    // Full-width digits and letters may be part of a name, so they are taken out of this range
    // again; "，" is U+FF0C and stays a sign.
    const bool fullWidth = c >= 0xFF01 && c <= 0xFF65;
    if (fullWidth)
        return !((c >= 0xFF10 && c <= 0xFF19) || (c >= 0xFF21 && c <= 0xFF3A) || (c >= 0xFF41 && c <= 0xFF5A));
    return (c >= 0x80 && c < 0xC0) || (c >= 0x2000 && c < 0x2C00) || (c >= 0x3000 && c < 0x3040);
}

// Every "name<parameters>" from left to right. What lies between them is ignored.
std::vector<Call> findCalls(std::string_view text, bool (*standsInside)(char)) {
    std::vector<Call> calls;
    std::size_t end = 0; // of the last one
    // After a match the search resumes behind its '>', after a failure just behind the '<', which
    // is how calls nested in an outer bracket are reached.
    for (std::size_t open = text.find('<'); open != text.npos; open = text.find('<', std::max(open + 1, end))) {
        // `first` walks back over the name but stops at `end`, so it can neither enter the
        // previous call nor leave the text.
        std::size_t first = open, close = open + 1;
        while (first > end && Helper::isWordCharacter(text[first - 1])) --first;
        // Reading the name forward by code points moves its start behind the last sign: "，hit<3>"
        // gives "hit". A sign right before the bracket leaves no name, and the call is dropped.
        for (std::string_view name = text.substr(first, open - first); !name.empty();)
            if (isSign(stage::takeCodePoint(name))) first = open - name.size();
        while (close < text.size() && standsInside(text[close])) ++close;
        if (first == open || close == text.size() || text[close] != '>') continue;
        calls.push_back({text.substr(first, open - first), text.substr(open + 1, close - open - 1)});
        end = close + 1;
    }
    return calls;
}

std::string handlerOf(const std::string& column, const std::string& action) { return column + "_action_" + action; }

} // namespace

stage::Value ActionParameter::Value() const {
    return DataTypeFactory::GetBaseDataType(typeInfo)->Parse(serializedValue);
}

ActionDataType::ActionDataType(std::string_view prefix, std::string_view nesting)
    : typeName(stage::format("{0}: {1}", prefix, nesting)) {
    for (const Call& declaration : findCalls(nesting, standsInDeclaration)) {
        ActionItem& action = actions.emplace_back();
        action.key = declaration.name;
        // Empty pieces add no type, so "stop<>" declares an action without parameters.
        for (std::string_view type : stage::split(declaration.parameters, ';'))
            if (!type.empty()) action.parameterTypes.push_back(DataTypeFactory::GetBaseDataType(type));
    }
}

// With hit<int;float> and heal<int> declared, "hit<3,0.5>heal<1>" gives the calls 0, 1 and the
// parameters "3", "0.5", "1". Everything is gathered in `info` first, so a throw leaves the field
// untouched.
bool ActionDataType::Deserialize(std::string_view rawItem, const stage::Type& expectedType, void* field) const {
    ActionInfo info;
    for (const auto& [name, parameters] : findCalls(rawItem, standsInCell)) {
        const auto action = std::find_if(actions.begin(), actions.end(), [&](auto& item) { return item.key == name; });
        if (action == actions.end()) throw CSVParseException("Cannot find action: " + std::string(name));
        info.callList.push_back(std::int32_t(action - actions.begin()));
        // A call with blank parameters is listed without a check of their count.
        if (stage::trimmed(parameters).empty()) continue;

        const auto pieces = stage::split(parameters, CSVConstant::ACTION_DELIMITER);
        const auto& types = action->parameterTypes;
        if (pieces.size() != types.size())
            throw CSVParseException(
                stage::format("Wrong action param count, expected: {0}, actual: {1}", types.size(), pieces.size()));
        for (std::size_t i = 0; i < pieces.size(); ++i) {
            types[i]->Parse(pieces[i]); // a bad value shows here, not when it is used
            info.paramList.push_back({std::string(pieces[i]), types[i]->TypeName()});
        }
    }
    if (*expectedType.id != typeid(ActionInfo)) return false;
    *static_cast<ActionInfo*>(field) = std::move(info);
    return true;
}

std::string ActionDataType::GetAdditionalInfoForWriter(const std::string& variableName) const {
    std::string handlers;
    for (const auto& [key, types] : actions) {
        std::string parameters;
        for (const SingleDataType& type : types) parameters += (parameters.empty() ? "" : ", ") + type->TypeName();
        // The handler starts as a lambda that takes anything and does nothing, because calling an
        // empty std::function would throw.
        handlers += stage::format("    inline static std::function<void({1})> {0} = [](auto&&...) {{}};\n",
                                  handlerOf(variableName, key), parameters);
    }
    return handlers + GetAdditionalInfoForRefType(variableName, variableName);
}

std::string ActionDataType::GetAdditionalInfoForRefType(const std::string& variableName,
                                                        const std::string& refVariableName) const {
    std::string cases;
    for (std::size_t i = 0; i < actions.size(); ++i) {
        const auto& [key, types] = actions[i];
        std::string parameters;
        // `parameter` is where the current call's values begin in `paramList`, and `k` counts from
        // there: after hit<int;float> it has moved by 2, so heal<int> reads index 2.
        for (std::size_t k = 0; k < types.size(); ++k)
            parameters += stage::format("{0}{1}.Parameter<{2}>(parameter + {3})", k ? ", " : "", variableName,
                                        types[k]->TypeName(), k);
        cases += stage::format("            case {0}:\n"
                               "                {1}({2});\n"
                               "                parameter += {3};\n"
                               "                break;\n",
                               i, handlerOf(refVariableName, key), parameters, types.size());
    }
    return stage::format("    void Invoke_{0}() const {{\n"
                         "        std::size_t parameter = 0;\n"
                         "        for (const int action : {0}.callList) {{\n"
                         "            switch (action) {{\n"
                         "{1}"
                         "            }}\n"
                         "        }}\n"
                         "    }}\n",
                         variableName, cases);
}

} // namespace CSVDataUtility::Action
