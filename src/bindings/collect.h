// Turns the list ENGINE_LIST into the function ENGINE_CALLBACKS, which adds the callbacks of the list in its order.
// Include it below every family whose objects the callbacks take.
#include "bridge/callback.h"

namespace engine {
#define ENGINE_ENTRY(entry) &typeid(decltype(returned(&Target::Names::entry)))
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        using Target [[maybe_unused]] = Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    all.push_back({ENGINE_ENTRY(registerBindingDelegate_##name), ENGINE_ENTRY(unregisterBindingDelegate_##name),       \
                   reinterpret_cast<void*>(&Entrance<&Target::name, R params>::enter)});
void ENGINE_CALLBACKS([[maybe_unused]] std::vector<Registration>& all) {
#include ENGINE_LIST
}
#undef ENGINE_ENTRY
} // namespace engine
#undef ENGINE_LIST
#undef ENGINE_CALLBACKS
