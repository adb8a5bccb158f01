// The plain entries of the sandbox engine.
#pragma once
#include "bridge/wrapper.h"
#include "engine_api/records/profiling.h"
#include "stage/core/error.h"
#include <vector>

namespace engine {

// A list of texts as the engine takes it, for one call; the texts stay the caller's. Empty is no list.
class TextArray {
public:
    TextArray() = default;
    TextArray(const std::vector<std::string>& texts) {
        if (texts.empty()) return;
        for (const auto& text : texts) m_texts.push_back(text.c_str());
        m_texts.push_back(nullptr);
    }
    native::TextArray get() const { return m_texts.empty() ? nullptr : m_texts.data(); }

private:
    std::vector<const char*> m_texts;
};
inline native::TextArray out(const TextArray& texts) { return texts.get(); }

// A function of ours that an entry takes: `setPlayGameCallback(guarded<&onPlayGame>)`. What it throws is logged.
template <auto* function, class = decltype(function)> struct Guarded;
template <auto* function, class... A> struct Guarded<function, void (*)(A...)> {
    static void enter(Wire<A>... arguments) noexcept {
        stage::guard(name, [&] { function(in<A>(arguments)...); });
    }
    static std::string_view name() {
        const std::string_view text = __PRETTY_FUNCTION__; // ends with "[function = &host::onPlayGame]"
        return text.substr(text.rfind('&') + 1, text.size() - text.rfind('&') - 2);
    }
};
template <auto* function> inline constexpr auto guarded = &Guarded<function>::enter;

namespace SandboxDLL {
inline constexpr bridge::NativeLibrary& library = bridge::binding;
#include "bridge/plain_entries.h"
#include "engine_api/flat.def"
} // namespace SandboxDLL

} // namespace engine
