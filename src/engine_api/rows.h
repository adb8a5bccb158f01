// Included first by every list. Whoever expands a list defines the basic rows that he wants; the others expand to
// nothing. The lists themselves are written in the short rows below.
#ifndef ENGINE_CLASS
#define ENGINE_CLASS(Name, Base)
#endif
#ifndef ENGINE_END
#define ENGINE_END
#endif
#ifndef ENGINE_MEMBER
#define ENGINE_MEMBER(T, host, entry, params, args)
#endif
#ifndef ENGINE_RECORD_MEMBER
#define ENGINE_RECORD_MEMBER(T, host, entry, params, args)
#endif
#ifndef ENGINE_STATIC
#define ENGINE_STATIC(T, host, entry)
#endif
#ifndef ENGINE_CALLBACK
#define ENGINE_CALLBACK(R, name, params, answer)
#endif
#ifndef ENGINE_FLAT
#define ENGINE_FLAT(R, name, params, args)
#endif

// The rows. Each names a member of our wrapper and the engine's entry behind it. The compiler makes the entry's exported
// name: FIELD(float, fieldOfView) of sCameraComponent is `_fieldOfView()` here and `get_fieldOfView()` there, exported as
//
//     _ZN 9kestrevan 7sandbox 7binding 16sCameraComponent 15get_fieldOfView E v
//
// without the blanks: each part of the name with its length, an end, and v for "no parameters".

// `_x()`, entry `get_x()`.
#define FIELD(T, name) ENGINE_MEMBER(T, _##name, get_##name, (), ())
// `x()`, entry `x()` or the one named behind it.
#define READ(T, name, ...) ENGINE_READ(T, name, __VA_ARGS__ __VA_OPT__(, ) name)
// `x(...)` on both sides; the parameters, then their names alone.
#define METHOD(T, name, params, args) ENGINE_MEMBER(T, name, name, params, args)
// `X::x()`, a static entry.
#define STATIC(T, name, entry) ENGINE_STATIC(T, name, entry)
// The same for results that are records: the engine fills one that we pass first, and its entries say so by name.
#define RECORD_FIELD(T, name) ENGINE_RECORD_MEMBER(T, _##name, __return_first_param_get_##name, (), ())
#define RECORD_READ(T, name, ...) ENGINE_RECORD_READ(T, name, __VA_ARGS__ __VA_OPT__(, ) name)
#define RECORD_METHOD(T, name, entry, params, args)                                                                    \
    ENGINE_RECORD_MEMBER(T, name, __return_first_param_##entry, params, args)
// The other way round: the engine calls our function, which `registerBindingDelegate_x` hands over (bindings/serve.h).
// A question has a result; the last value is the answer when our function is missing or fails.
#define CALLBACK(name, params) ENGINE_CALLBACK(void, name, params, 0)
#define QUESTION(R, name, params, answer) ENGINE_CALLBACK(R, name, params, answer)

// A read names its entry where it is not called like the member.
#define ENGINE_READ(T, name, entry, ...) ENGINE_MEMBER(T, name, entry, (), ())
#define ENGINE_RECORD_READ(T, name, entry, ...) ENGINE_RECORD_MEMBER(T, name, __return_first_param_##entry, (), ())

// One parenthesised list out of two; the second may be empty.
#define ENGINE_JOIN(first, second) (ENGINE_OPEN first ENGINE_REST second)
#define ENGINE_OPEN(...) __VA_ARGS__
#define ENGINE_REST(...) __VA_OPT__(, ) __VA_ARGS__
