// A class is described once, in its last line. From that come its JSON, the backend's query texts, look-up by name,
// messages by name and what a copy takes over. What is not described cannot be reached by name.
//
//     struct GameInfo : CodeMessage {
//         OptText id, name;
//         int archiveVersion = 0;
//         std::vector<GamePlace> gamePlaces;
//         void open(const std::string& place);
//         DESCRIBE(GameInfo, base(CodeMessage), id, name, obsolete(archiveVersion), gamePlaces, operation(open))
//     };
//
//     ENUMERATION(PrivacyType, NONE, PASSWORD, ONLY_FRIEND = 5)
//
// Private members may be described too. Nothing is compiled for a description until somebody asks for it.
#pragma once
#include "stage/core/each.h"
#include "stage/core/error.h"
#include "stage/core/ref.h"
#include "stage/core/text.h"
#include <array>
#include <cstddef>
#include <typeinfo>
#include <vector>

namespace stage {

class Value;
struct Class;

struct Enumerator {
    std::string_view name;
    std::int64_t value;
};
struct Enumeration {
    std::string_view name;
    std::span<const Enumerator> all;
};

// "" for a number without name.
std::string_view nameOf(const Enumeration& enumeration, std::int64_t value);
// An unknown name is an argument error. Where case is ignored, a decimal number is taken too.
std::int64_t valueOf(const Enumeration& enumeration, std::string_view name, Case letters = Case::exact);
template <class Enum> Enum parseEnum(std::string_view name, Case letters = Case::exact) {
    return Enum(valueOf(enumerationOf(Enum()), name, letters));
}

// What a field holds, for code that does not know its class.
struct Type {
    enum Kind { boolean, whole, floating, text, enumeration, record, list, optional, reference, other };
    Kind kind;
    const std::type_info* id;
    void (*assign)(void* to, const void* from);

    // Numbers and enumerations
    std::size_t size = 0;
    bool isSigned = false;
    const Enumeration& (*names)() = nullptr; // null for an enumeration without description

    const Class& (*described)() = nullptr; // record

    // A list, or an optional: that has one element or none, and may be a shared pointer.
    const Type& (*element)() = nullptr;
    std::size_t (*count)(const void* at) = nullptr;
    void* (*item)(void* at, std::size_t index) = nullptr;
    void (*resize)(void* at, std::size_t count) = nullptr;

    // A reference
    std::uint64_t (*identity)(const void* at) = nullptr;
    void (*redirect)(void* at, const Referable& original, Referable& copy) = nullptr;
};
template <class T> const Type& typeOf();

struct Base {
    const Class& (*described)();
    void* (*in)(void* object);
};
struct Field {
    std::string_view name;
    const Type& (*type)();
    std::size_t offset;
    bool obsolete = false;

    void* in(void* object) const { return static_cast<char*>(object) + offset; }
};
struct Operation {
    std::string_view name;
    void (*call)(void* object, const Value& argument);
};

struct Class {
    std::string_view name;
    std::span<const Base> bases;
    std::span<const Field> fields; // its own
    std::span<const Operation> operations;
};
template <class T> const Class& classOf();

// An object with its class.
struct Described {
    const Class* type;
    void* object;
};
// A class whose objects are asked through a base has an operation `described` of its own.
template <class T> Described described(T& object) {
    if constexpr (requires { object.described(); })
        return object.described();
    else
        return {&classOf<std::remove_const_t<T>>(), const_cast<std::remove_const_t<T>*>(&object)};
}

// Look-up by name or dotted path, "shape.radius". Own fields come before those of the bases.
enum class Bases { ignored, searched };

struct Found {
    const Type* type = nullptr;
    void* at = nullptr;
};
// None when the last name is missing; a further step from something missing or absent is a null reference.
Found find(const Described& object, std::string_view path, Bases bases = Bases::searched);
// Null when it is missing or absent. Another type is a cast error.
void* findAs(const std::type_info& type, const Described& object, std::string_view path, Bases bases);
template <class T, class Object> T* find(Object& object, std::string_view path, Bases bases = Bases::searched) {
    return static_cast<T*>(findAs(typeid(T), described(object), path, bases));
}
// False when any name of the path is missing or what it names is absent. Another type is a cast error.
bool assign(const Described& object, std::string_view path, const std::type_info& type, const void* value, Bases bases);
template <class Object, class T>
bool assign(Object& object, std::string_view path, const T& value, Bases bases = Bases::searched) {
    return assign(described(object), path, typeid(T), &value, bases);
}

// All fields, the bases' first, each with the part of the object that has it.
void eachField(const Described& object, const std::function<void(const Field& field, void* in)>& visit);

// False when there is no such operation. What it throws comes through.
bool call(const Described& object, std::string_view operation, const Value& argument);

// Takes over all described fields, with what lies in them. References to an original that has a twin name the twin:
// that is how a copied tree holds together.
struct Twin {
    const Referable* original = nullptr;
    Referable* copy = nullptr; // of the same class
};
using FindTwin = std::function<Twin(std::uint64_t identity)>;
void copyFields(const Described& from, const Described& to, const FindTwin& twinOf = {});

// What the macros at the end write.
namespace detail {

template <class Wanted, class... Entries> constexpr auto only(const Entries&... entries) {
    std::array<Wanted, (0 + ... + std::is_same_v<Wanted, Entries>)> found{};
    std::size_t count = 0;
    [[maybe_unused]] const auto add = [&](const auto& entry) {
        if constexpr (std::is_same_v<decltype(entry), const Wanted&>) found[count++] = entry;
    };
    (add(entries), ...);
    return found;
}

template <std::size_t bases, std::size_t fields, std::size_t operations> struct Members {
    std::array<Base, bases> base;
    std::array<Field, fields> field;
    std::array<Operation, operations> operation;
};
template <class... Entries> constexpr auto members(const Entries&... entries) {
    return Members{only<Base>(entries...), only<Field>(entries...), only<Operation>(entries...)};
}

template <class Self, class Above> constexpr Base baseOf() {
    return {&classOf<Above>, [](void* object) -> void* { return static_cast<Above*>(static_cast<Self*>(object)); }};
}

template <class Self, class Argument, class Result>
void pass(Self& object, Result (Self::*operation)(), const Argument&) {
    (object.*operation)();
}
template <class Self, class Argument, class Result, class Parameter>
void pass(Self& object, Result (Self::*operation)(Parameter), const Argument& argument) {
    (object.*operation)(argument.template as<std::remove_cvref_t<Parameter>>());
}
// A class that opens operations includes value.h.
template <class Self, auto operation, class Argument> void callWith(void* object, const Argument& argument) {
    pass(*static_cast<Self*>(object), operation, argument);
}

// The value of an item of an enumeration's list, which may read "NONE" or "NONE = 3".
struct ItemValue {
    std::int64_t value;
    template <class Enum> constexpr explicit ItemValue(Enum item) : value(std::int64_t(item)) {}
    constexpr const ItemValue& operator=(std::int64_t) const { return *this; }
};
constexpr Enumerator enumerator(std::string_view item, const ItemValue& value) {
    return {item.substr(0, item.find_first_of(" =")), value.value};
}

template <class T> struct Holder {};
// A vector, or a deque of bools: nothing can point at those in a vector.
template <class T>
    requires requires(T& list) {
        { &list[0] } -> std::same_as<typename T::value_type*>;
        list.resize(0);
    }
struct Holder<T> {
    static constexpr Type::Kind kind = Type::list;
    using Element = typename T::value_type;
    static std::size_t count(const T& list) { return list.size(); }
    static void* item(T& list, std::size_t index) { return &list[index]; }
    static void resize(T& list, std::size_t count) { list.resize(count); }
};
// Always full: what a shorter list leaves out is empty.
template <class T, std::size_t size> struct Holder<std::array<T, size>> {
    static constexpr Type::Kind kind = Type::list;
    using Element = T;
    static std::size_t count(const std::array<T, size>&) { return size; }
    static void* item(std::array<T, size>& list, std::size_t index) { return &list[index]; }
    static void resize(std::array<T, size>& list, std::size_t count) {
        if (count > size) throw ArgumentError(format("{0} elements are too many for {1}", count, size));
        list = {};
    }
};
template <class T> struct Holder<std::optional<T>> {
    static constexpr Type::Kind kind = Type::optional;
    using Element = T;
    static std::size_t count(const std::optional<T>& value) { return value.has_value(); }
    static void* item(std::optional<T>& value, std::size_t) { return &*value; }
    static void resize(std::optional<T>& value, std::size_t count) { count ? void(value.emplace()) : value.reset(); }
};
// A record that several may hold. What else is shared stays shared.
template <class T>
    requires requires { typename T::DescribedSelf; }
struct Holder<std::shared_ptr<T>> {
    static constexpr Type::Kind kind = Type::optional;
    using Element = T;
    static std::size_t count(const std::shared_ptr<T>& value) { return value != nullptr; }
    static void* item(std::shared_ptr<T>& value, std::size_t) { return value.get(); }
    static void resize(std::shared_ptr<T>& value, std::size_t count) {
        value = count ? std::make_shared<T>() : nullptr;
    }
};

// Vectors and colours name their elements themselves.
template <class T>
concept Lettered = requires {
    typename T::Number;
    T::letters;
};
template <class T> constexpr auto fieldsByLetter() {
    using Number = typename T::Number;
    std::array<Field, sizeof(T) / sizeof(Number)> fields{};
    for (std::size_t i = 0; i < fields.size(); ++i)
        fields[i] = {{T::letters + i, 1}, &typeOf<Number>, i * sizeof(Number)};
    return fields;
}

template <class T> constexpr bool isRef = false;
template <class T> constexpr bool isRef<Ref<T>> = true;

template <class T> constexpr Type makeType() {
    Type type{Type::other, &typeid(T),
              [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }};
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        type.kind = std::is_same_v<T, bool>       ? Type::boolean
                    : std::is_enum_v<T>           ? Type::enumeration
                    : std::is_floating_point_v<T> ? Type::floating
                                                  : Type::whole;
        type.size = sizeof(T);
        if constexpr (std::is_enum_v<T>) {
            type.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
            if constexpr (requires { enumerationOf(T()); })
                type.names = []() -> const Enumeration& { return enumerationOf(T()); };
        } else {
            type.isSigned = std::is_signed_v<T>;
        }
    } else if constexpr (std::is_same_v<T, std::string>) {
        type.kind = Type::text;
    } else if constexpr (Lettered<T> || requires { typename T::DescribedSelf; }) {
        type.kind = Type::record;
        type.described = &classOf<T>;
    } else if constexpr (requires { typename Holder<T>::Element; }) {
        using Held = Holder<T>;
        type.kind = Held::kind;
        type.element = &typeOf<typename Held::Element>;
        type.count = [](const void* at) { return Held::count(*static_cast<const T*>(at)); };
        type.item = [](void* at, std::size_t index) { return Held::item(*static_cast<T*>(at), index); };
        type.resize = [](void* at, std::size_t count) { Held::resize(*static_cast<T*>(at), count); };
    } else if constexpr (isRef<T>) {
        type.kind = Type::reference;
        type.identity = [](const void* at) { return static_cast<const T*>(at)->identity(); };
        type.redirect = [](void* at, const Referable& original, Referable& copy) {
            static_cast<T*>(at)->redirect(original, copy);
        };
    }
    return type;
}

} // namespace detail

template <class T> const Type& typeOf() {
    static constexpr Type type = detail::makeType<T>();
    return type;
}

template <class T> const Class& classOf() {
    if constexpr (detail::Lettered<T>) {
        static constexpr auto fields = detail::fieldsByLetter<T>();
        static constexpr Class description{T::letters, {}, fields, {}};
        return description;
    } else if constexpr (std::is_same_v<T, typename T::DescribedSelf>) {
        static constexpr auto members = T::template describedMembers<T>();
        static constexpr Class description{T::describedName, members.base, members.field, members.operation};
        return description;
    } else { // adds nothing to the description of its base
        using Self = typename T::DescribedSelf;
        static constexpr Base base[] = {detail::baseOf<T, Self>()};
        static constexpr Class description{Self::describedName, base, {}, {}};
        return description;
    }
}

} // namespace stage

#define DESCRIBE(Name, ...)                                                                                            \
public:                                                                                                                \
    using DescribedSelf = Name;                                                                                        \
    static constexpr std::string_view describedName = #Name;                                                           \
    template <class Self> static constexpr auto describedMembers() {                                                   \
        return stage::detail::members(EACH(DESCRIBE_MEMBER, __VA_ARGS__));                                             \
    }
// An entry is a plain field unless DESCRIBE_ with its first word in front is one of the macros below.
#define DESCRIBE_MEMBER(entry) DESCRIBE_SECOND(DESCRIBE_##entry, DESCRIBE_FIELD(entry, #entry, false), )
#define DESCRIBE_SECOND(...) DESCRIBE_SECOND_OF(__VA_ARGS__)
#define DESCRIBE_SECOND_OF(first, second, ...) second
#define DESCRIBE_FIELD(field, name, obsolete)                                                                          \
    (stage::Field{name, &stage::typeOf<decltype(Self::field)>, offsetof(Self, field), obsolete})
#define DESCRIBE_base(Above) , (stage::detail::baseOf<Self, Above>())
#define DESCRIBE_obsolete(field) , DESCRIBE_FIELD(field, #field, true)
// Known elsewhere by a name that C++ does not allow.
#define DESCRIBE_named(field, name) , DESCRIBE_FIELD(field, name, false)
#define DESCRIBE_operation(operation) DESCRIBE_called(operation, #operation)
// Called from elsewhere by another name.
#define DESCRIBE_called(operation, name)                                                                               \
    , (stage::Operation{name, &stage::detail::callWith<Self, &Self::operation, stage::Value>})

#define ENUMERATION(Name, ...) ENUMERATION_IN(inline, Name, __VA_ARGS__)
// The same inside a class.
#define MEMBER_ENUMERATION(Name, ...) ENUMERATION_IN(friend, Name, __VA_ARGS__)
#define ENUMERATION_IN(scope, Name, ...)                                                                               \
    enum class Name : std::int32_t { __VA_ARGS__ };                                                                    \
    scope const stage::Enumeration& enumerationOf(Name) {                                                              \
        using enum Name;                                                                                               \
        static constexpr stage::Enumerator all[] = {EACH(ENUMERATION_ITEM, __VA_ARGS__)};                              \
        static constexpr stage::Enumeration enumeration{#Name, all};                                                   \
        return enumeration;                                                                                            \
    }                                                                                                                  \
    [[maybe_unused]] scope std::string_view nameOf(Name value) {                                                       \
        return nameOf(enumerationOf(value), std::int64_t(value));                                                      \
    }
#define ENUMERATION_ITEM(item) stage::detail::enumerator(#item, (stage::detail::ItemValue)item)
