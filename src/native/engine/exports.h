// Turns the list ENGINE_LIST into exported engine classes. They all derive from sBindingBase: the tree in the lists
// only matters to the wrappers.
#include "native/engine/object.h"

namespace kestrevan::sandbox::binding {
// The class body opened here stays open until ENGINE_END, so the members that the list names in
// between land inside it. Base is accepted but not used. The constructor replaces the
// kType_sBindingBase that the base class has set, and the destructor reports the class's own
// constant rather than reading m_type.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    class Name : public sBindingBase {                                                                                 \
        using Self = Name;                                                                                             \
        static constexpr const char* className = #Name;                                                                \
                                                                                                                       \
    public:                                                                                                            \
        Name() { m_type = kType_##Name; }                                                                              \
        ~Name() override { standin::destroyed(kType_##Name); }
// clang-format off
#define ENGINE_END };
// clang-format on
#define ENGINE_MEMBER(T, host, entry, params, args)                                                                    \
    EXPORT T entry params { return standin::answer<T> ENGINE_JOIN((this, {className, #host}), args); }
// The result goes into a record of the caller, which stands before the entry's own parameters.
// When nothing is stored for the member, fill leaves the record as the caller passed it.
#define ENGINE_RECORD_MEMBER(T, host, entry, params, args)                                                             \
    EXPORT void entry ENGINE_JOIN((T & record_), params) {                                                             \
        standin::fill ENGINE_JOIN((this, {className, #host}, record_), args);                                          \
    }
// With no object there is nullptr, so the answer hangs on the class and member name alone.
#define ENGINE_STATIC(T, host, entry)                                                                                  \
    EXPORT static T entry() { return standin::answer<T>(nullptr, {className, #host}); }
// One function is kept per name: registering again replaces it, and unregistering puts null there.
// The null Self pointer merely picks the overload of callbacksOf for this class and is not read.
// The answer_ parameter is not used here.
#define ENGINE_CALLBACK(R, name, params, answer_)                                                                      \
    EXPORT static void registerBindingDelegate_##name(Pointer<R params>::type function) {                              \
        standin::note({className, "registerBindingDelegate_" #name});                                                  \
        standin::callbacksOf(static_cast<Self*>(nullptr)).name.function = function;                                    \
    }                                                                                                                  \
    EXPORT static void unregisterBindingDelegate_##name() {                                                            \
        standin::note({className, "unregisterBindingDelegate_" #name});                                                \
        standin::callbacksOf(static_cast<Self*>(nullptr)).name.function = nullptr;                                     \
    }
#include ENGINE_LIST
} // namespace kestrevan::sandbox::binding

namespace standin {
// The bool exists so that its initialiser runs at start-up and fills the table.
[[maybe_unused]] static const bool makersAdded = [] {
// The list is read again, now giving one table entry per class. A lambda without captures converts
// to the plain function pointer that makers holds.
#define ENGINE_CLASS(Name, Base) makers[kType_##Name] = []() -> sBindingBase* { return new native::Name; };
#include ENGINE_LIST
    return true;
}();
} // namespace standin
