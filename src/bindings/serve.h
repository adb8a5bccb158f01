// Lets a class of ours serve the callbacks of ENGINE_LIST: `serve<Ours>()` puts each of its static members where the
// engine's call of that name looks for it. Callbacks without a member stay empty.
#include "bridge/callback.h"

namespace engine {
namespace {

template <class Ours> void serve() {
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        using Served [[maybe_unused]] = Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    if constexpr (requires { Ours::name; }) Served::name = Ours::name;
#include ENGINE_LIST
}

} // namespace
} // namespace engine
#undef ENGINE_LIST
