// Lets a class of ours serve the callbacks of ENGINE_LIST: `serve<Ours>()` puts each of its static members where the
// engine's call of that name looks for it. Callbacks without a member are left to other classes; one that two of them
// serve is an error in the log, and the later one has it.
#include "bridge/callback.h"
#include "stage/core/log.h"

namespace engine {
namespace {

template <class Signature>
void take(Callback<Signature>& place, std::type_identity_t<typename Callback<Signature>::Function> ours) {
    if (place.function && place.function != ours) // an app that is started again serves the same
        stage::logError("{0}.{1} is served twice.", place.owner, place.name);
    place = ours;
}

template <class Ours> void serve() {
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        using Served [[maybe_unused]] = Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    if constexpr (requires { Ours::name; }) take(Served::name, Ours::name);
#include ENGINE_LIST
}

} // namespace
} // namespace engine
#undef ENGINE_LIST
