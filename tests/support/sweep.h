// Goes through all rows of ENGINE_LIST: an object of each class is wrapped and tells its type, each member reaches its
// entry with its arguments and gives what the engine holds, and each callback reaches our function with the engine's
// arguments and gives the engine our answer. A family is swept by a file of three lines:
//
//     #include "bindings/scene/classes.h"
//     #define ENGINE_LIST "engine_api/classes/scene.def"
//     #include "support/sweep.h"
//
// A wrong row agrees with itself on both sides: entries_test.cpp has some of them written out.
#include "support/test_engine.h"
#include <gtest/gtest.h>
#include <tuple>

namespace sweep {

using standin::Arguments;
using standin::Value;

// Lets the engine hold a value for a member and calls it. The arguments must arrive and the value come back.
void check(const TestEngine& engine, void* object, const std::string& member, const Arguments& passed,
           const Value& held, const std::function<Value()>& call);

void expectSame(const Arguments& arrived, const Arguments& passed);

// Adds the test of a class: `rows` checks its members with an object of the class.
bool addTest(const char* className, native::eSandboxType type, void (*rows)(const TestEngine& engine, void* object));

} // namespace sweep

namespace engine {
namespace {

// Stands for every engine object that is passed or held.
void* subject;

template <class T> inline constexpr bool isObject = isWrapper<std::remove_const_t<std::remove_pointer_t<T>>>;
// What a member gives. Objects are read as the root class: their own may belong to a family that is not included.
template <class T> using Given = std::conditional_t<isObject<T>, sBindingBase, Host<T>>;

// Another value each time. Addresses lead nowhere: they are only compared.
template <class T> T sample() {
    static int count = 0;
    ++count;
    if constexpr (std::is_same_v<T, sBindingBase>)
        return T(subject);
    else if constexpr (isObject<T>) {
        static std::remove_const_t<std::remove_pointer_t<T>> object;
        object = decltype(object)(subject);
        return &object;
    } else if constexpr (std::is_same_v<T, Text>)
        return "text " + std::to_string(count);
    else if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<T>(std::uintptr_t(count) * 16);
    else if constexpr (std::is_class_v<T>) {
        T record;
        std::memset(static_cast<void*>(&record), count % 100 + 1, sizeof record);
        return record;
    } else if constexpr (std::is_same_v<T, bool>)
        return true;
    else
        return static_cast<T>(count);
}

// Bytes that belong to no field need not survive a copy. One record has some, at its end.
void clearUnused(auto&) {}
[[maybe_unused]] void clearUnused(native::sMinMaxCurveVector3& record) {
    auto* const end = reinterpret_cast<unsigned char*>(&record + 1);
    std::fill(&record.isSeparated + 1, end, 0);
}

template <class T> sweep::Value valueOf(const T& value) {
    if constexpr (std::is_base_of_v<sBindingBase, T>)
        return value.__Instance();
    else if constexpr (std::is_trivially_copyable_v<T> && std::is_class_v<T>) {
        T record = value;
        clearUnused(record);
        const auto first = reinterpret_cast<const unsigned char*>(&record);
        return standin::Bytes(first, first + sizeof record);
    } else
        return out(value);
}

// Once for each signature, not for each member: that would take minutes to compile.
template <class Result, class Parameters> struct Member;
template <class Result, class... A> struct Member<Result, void(A...)> {
    static void check(const TestEngine& engine, const sBindingBase& self, const std::string& name,
                      Result (*read)(const sBindingBase&, A...)) {
        const std::tuple<A...> passed{sample<A>()...};
        const auto arguments = [](const A&... a) { return sweep::Arguments{valueOf(a)...}; };
        const auto call = [&](const A&... a) { return read(self, a...); };
        if constexpr (std::is_void_v<Result>)
            sweep::check(engine, self.__Instance(), name, std::apply(arguments, passed), {}, [&] {
                std::apply(call, passed);
                return sweep::Value();
            });
        else
            sweep::check(engine, self.__Instance(), name, std::apply(arguments, passed), valueOf(sample<Result>()),
                         [&] { return valueOf(std::apply(call, passed)); });
    }
};

template <class> struct Served;
template <class R, class... A> struct Served<R(A...)> {
    inline static sweep::Arguments arrived;
    inline static std::conditional_t<std::is_void_v<R>, int, R> answer;

    // `call` is the callback as the engine holds it.
    static void check(void* caller, Callback<R(A...)>& place, const auto& call) {
        SCOPED_TRACE(place.name);
        place = [](Host<A>... arguments) {
            arrived = {valueOf(arguments)...};
            return static_cast<R>(answer);
        };
        answer = sample<decltype(answer)>();
        const auto callWith = [&](const A&... a) {
            if constexpr (std::is_void_v<R>)
                call(caller, out(a)...);
            else
                EXPECT_EQ(call(caller, out(a)...), answer);
            sweep::expectSame(arrived, {valueOf(a)...});
        };
        std::apply(callWith, std::tuple<A...>{sample<A>()...});
    }
};

#define ENGINE_CLASS(Name, Base)                                                                                       \
    const bool Name##IsSwept = sweep::addTest(#Name, kType_##Name, []([[maybe_unused]] auto& engine, void* object) {   \
        using Self = Name;                                                                                             \
        const std::string className = #Name;                                                                           \
        [[maybe_unused]] const auto held = [](auto& all) -> auto& { return all.Name; };                                \
        const Self self(subject = object);
// clang-format off
#define ENGINE_END });
// clang-format on
#define ENGINE_MEMBER(T, host, entry, params, args)                                                                    \
    Member<Given<T>, void params>::check(engine, self, #host,                                                          \
                                         [] ENGINE_JOIN((const sBindingBase& object), params) -> Given<T> {            \
                                             return static_cast<const Self&>(object).template host<Given<T>> args;     \
                                         });
#define ENGINE_RECORD_MEMBER(T, host, entry, params, args)                                                             \
    Member<T, void params>::check(engine, self, #host, [] ENGINE_JOIN((const sBindingBase& object), params) -> T {     \
        return static_cast<const Self&>(object).host args;                                                             \
    });
#define ENGINE_STATIC(T, host, entry)                                                                                  \
    Member<Given<T>, void()>::check(engine, {}, className + "." #host,                                                 \
                                    [](const sBindingBase&) { return Self::template host<Given<T>>(); });
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    Served<R params>::check(object, Self::name, held(engine->callbacks()).name);
#include ENGINE_LIST

} // namespace
} // namespace engine
