// What the cvar console offers: functions to call and variables to set. Neither of its two sources has any yet.
#pragma once
#include "foundation/singleton.h"
#include <functional>
#include <variant>

namespace diagnostics {

struct cVarDebugFuncMeta {
    std::string Name, Group;
};

template <class... Value> using cVarCall = std::function<void(Value...)>;
struct cVarEntry {
    cVarDebugFuncMeta meta;
    std::variant<cVarCall<>, cVarCall<bool>, cVarCall<std::string>, cVarCall<std::int32_t>, cVarCall<float>> call;
};

// One of the engine's. Called with true, it only answers its group and name, as in "Physics/gravity", and gets a value
// that it does not take.
template <class Value> const Value unused{1};
template <> inline const std::string unused<std::string>{" "};
template <class... Value>
cVarEntry entryOfEngine(std::type_identity_t<std::function<std::string(bool asks, Value...)>> operation) {
    const std::string descriptor = operation(true, unused<Value>...);
    const std::size_t slash = descriptor.find('/');
    const bool grouped = slash != descriptor.npos;
    return {{descriptor.substr(grouped ? slash + 1 : 0), grouped ? descriptor.substr(0, slash) : "Common"},
            cVarCall<Value...>([operation = std::move(operation)](Value... value) { operation(false, value...); })};
}

class cVarDebugFuncSheet : public foundation::Singleton<cVarDebugFuncSheet> {
public:
    std::vector<cVarEntry> m_allTaggedMethods; // our own
    std::vector<cVarEntry> m_allMethodsFromCpp;
};

} // namespace diagnostics
