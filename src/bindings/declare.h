// Turns the list ENGINE_LIST into wrapper classes. The header of a family includes those of its bases, then this.
#include "bridge/callback.h"

#ifndef ENGINE_LIST
#error "say which list: #define ENGINE_LIST"
#endif

namespace kestrevan::sandbox::binding {
// The engine's classes once more, as givers of names: each member returns a type that is local to it.
#define ENGINE_NAME(entry, params)                                                                                     \
    static auto entry params {                                                                                         \
        struct Entry {};                                                                                               \
        return Entry{};                                                                                                \
    }
// Base is ignored here: a name giver holds only the entries of its own class, and the wrapper
// below restores the inheritance.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    class __attribute__((visibility("hidden"))) Name {                                                                 \
    public:
// clang-format off
#define ENGINE_END };
// clang-format on
#define ENGINE_MEMBER(T, host, entry, params, args) ENGINE_NAME(entry, params)
// The result comes back through a reference, which stands before the member's own parameters. The
// wrapper below passes the address of its record in the same place.
#define ENGINE_RECORD_MEMBER(T, host, entry, params, args) ENGINE_NAME(entry, ENGINE_JOIN((T&), params))
// A static entry has no parameters in its name.
#define ENGINE_STATIC(T, host, entry) ENGINE_NAME(entry, ())
// One callback yields two names: for onX they are registerBindingDelegate_onX and
// unregisterBindingDelegate_onX. collect.h builds the same names, so a change here must be made
// there too.
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    ENGINE_NAME(registerBindingDelegate_##name, (Pointer<R params>::type))                                             \
    ENGINE_NAME(unregisterBindingDelegate_##name, ())
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter"
#include ENGINE_LIST
#pragma GCC diagnostic pop
} // namespace kestrevan::sandbox::binding

namespace engine {
// Names the type that a member of the name givers returns, without calling it.
template <class R, class... A> R returned(R (*)(A...));

// Gives each wrapper function its own entry, initialised as a constant and so ready before any
// code runs. The name giver is used only inside decltype and never called. An entry name must be
// unique in its class, as the address of an overloaded one would not tell which is meant.
#define ENGINE_ENTRY(entry) static constinit bridge::Entry entry_{typeid(decltype(returned(&Names::entry)))};
// Each wrapper has its own Names, which hides that of its base, so an entry is looked up in the
// class that lists it. The constructors are inherited, and __CreateInstance only wraps an address
// that exists already; it makes no object in the engine.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    class Name : public Base {                                                                                         \
        static constexpr const char* className = #Name;                                                                \
                                                                                                                       \
    public:                                                                                                            \
        using Names = native::Name;                                                                                    \
        using Base::Base;                                                                                              \
        static Name __CreateInstance(void* address) { return Name(address); }
// clang-format off
#define ENGINE_END };
// clang-format on
// Members are templates only so that they may return a class that is declared further down.
#define ENGINE_MEMBER(T, host, entry, params, args)                                                                    \
    template <class Result = Host<T>> Result host params const {                                                       \
        ENGINE_ENTRY(entry)                                                                                            \
        return call<T, Result> ENGINE_JOIN((entry_, self()), args);                                                    \
    }
// Passes the object, then the address of the record, then the arguments: for a parameter i the
// call gets entry_, self(), &record_, i. The record starts value-initialised, so it is not read
// uninitialised where the engine writes nothing. Without a template here, T must be complete
// before the list is read.
#define ENGINE_RECORD_MEMBER(T, host, entry, params, args)                                                             \
    T host params const {                                                                                              \
        ENGINE_ENTRY(entry)                                                                                            \
        T record_{};                                                                                                   \
        call<void, void> ENGINE_JOIN((entry_, self(), &record_), args);                                                \
        return record_;                                                                                                \
    }
// There is no object to pass, so the entry goes alone. It is a template for the same reason as the
// plain members.
#define ENGINE_STATIC(T, host, entry)                                                                                  \
    template <class Result = Host<T>> static Result host() {                                                           \
        ENGINE_ENTRY(entry)                                                                                            \
        return call<T, Result>(entry_);                                                                                \
    }
// Being inline, it is one object for the whole program, however many sources include the list. Its
// fixed address is what lets collect.h use it as a template argument, and it carries the class
// name and its own name as text.
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    static inline constinit Callback<R params> name{className, #name, answer};
#include ENGINE_LIST
#undef ENGINE_ENTRY
#undef ENGINE_NAME
} // namespace engine
#undef ENGINE_LIST
