// One value of mixed kind: for messages, event arguments, sound commands and the host shell.
#pragma once
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include "stage/core/text.h"
#include <concepts>
#include <typeinfo>
#include <vector>

namespace stage {

class Value {
public:
    using List = std::vector<Value>;

    Value() = default; // none
    Value(std::nullptr_t) {}
    Value(std::same_as<bool> auto value) : m_content(value) {} // no pointer
    Value(std::int32_t value) : m_content(value) {}
    Value(std::int64_t value) : m_content(value) {}
    Value(float value) : m_content(value) {}
    Value(double value) : m_content(value) {}
    Value(const char* text) : m_content(std::string(text)) {}
    Value(std::string_view text) : m_content(std::string(text)) {}
    Value(std::string text) : m_content(std::move(text)) {}
    Value(const OptText& text) {
        if (text) m_content = *text;
    }
    Value(const Vector2& value) : m_content(value) {}
    Value(const Vector3& value) : m_content(value) {}
    Value(const Vector4& value) : m_content(value) {}
    Value(List list) : m_content(std::move(list)) {}
    // Something in the scene: an object or a component.
    template <class T> Value(const Ref<T>& ref) : m_content(Ref<Referable>(ref)) {}
    // Any other object. It is found again as exactly this class.
    template <class T> Value(std::shared_ptr<T> object) {
        if (object) m_content.emplace<Shared>(Shared{std::move(object), &typeid(T)});
    }

    bool none() const { return m_content.index() == 0; }
    // Exactly this kind: an int32 is no int64.
    template <class T> bool is() const { return part<T>(); }
    // Another kind is a cast error. For Ref<T> and std::shared_ptr<T> none is none, for OptText it is absent.
    template <class T> T as() const;

    // None is empty, a reference to something destroyed "null".
    std::string toText() const;
    // None is 0, a bool 0 or 1; a text is parsed, or a format error. What has no number is a cast error.
    double toNumber() const;
    // Halves go to the even neighbour, but a text with a fraction is a format error.
    std::int64_t toWhole() const;

private:
    struct Shared {
        std::shared_ptr<void> object;
        const std::type_info* type;
    };
    using Content = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, double, std::string, Vector2,
                                 Vector3, Vector4, Ref<Referable>, List, Shared>;

    template <class T> const T* part() const { return std::get_if<T>(&m_content); }
    [[noreturn]] void badCast(const std::type_info& wanted) const;

    Content m_content;
};

namespace detail {
template <class T> struct Pointed {};
template <class T> struct Pointed<Ref<T>> { using Scene = T; };
template <class T> struct Pointed<std::shared_ptr<T>> { using Shared = T; };
} // namespace detail

template <class T> T Value::as() const {
    using Pointed = detail::Pointed<T>;
    if constexpr (std::is_same_v<T, Value>) {
        return *this;
    } else if constexpr (std::is_same_v<T, OptText>) {
        if (none()) return {};
        return as<std::string>();
    } else if constexpr (std::is_same_v<T, std::string_view>) {
        if (const auto* text = part<std::string>()) return *text;
    } else if constexpr (requires { typename Pointed::Scene; }) {
        const auto* ref = part<Ref<Referable>>();
        if (none() || (ref && !*ref)) return {};
        if (ref)
            if (const T found = ref->template as<typename Pointed::Scene>()) return found;
    } else if constexpr (requires { typename Pointed::Shared; }) {
        if (none()) return {};
        const auto* shared = part<Shared>();
        if (shared && *shared->type == typeid(typename Pointed::Shared))
            return std::static_pointer_cast<typename Pointed::Shared>(shared->object);
    } else if (const T* exact = part<T>()) {
        return *exact;
    }
    badCast(typeid(T));
}

} // namespace stage
