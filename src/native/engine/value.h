// What an entry of the stand-in answers or is given: nothing, a number, a text, a record, an address, or a function of
// the entry's arguments.
#pragma once
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace standin {

class Value;
using Arguments = std::vector<Value>;
using Bytes = std::vector<unsigned char>;
using Function = std::function<Value(const Arguments&)>;

class Value {
public:
    // A function is shared by the copies of its value: it may hold a long list.
    using Content =
        std::variant<std::monostate, std::int64_t, double, std::string, Bytes, void*, std::shared_ptr<const Function>>;

    Value() = default;
    Value(std::nullptr_t) {}
    template <class T>
        requires(!std::is_same_v<T, Value>)
    Value(T value) : m_content(contentOf(std::move(value))) {}

    const Content& content() const { return m_content; }
    bool none() const { return m_content.index() == 0; }
    const Function* function() const {
        const auto function = std::get_if<std::shared_ptr<const Function>>(&m_content);
        return function ? function->get() : nullptr;
    }

    // The content as a T; 0, "" or null where it is of another kind.
    template <class T> T as() const {
        if constexpr (std::is_same_v<T, std::string>) {
            const auto text = std::get_if<std::string>(&m_content);
            return text ? *text : std::string();
        } else if constexpr (std::is_pointer_v<T>) {
            const auto address = std::get_if<void*>(&m_content);
            return address ? (T)*address : nullptr;
        } else if constexpr (std::is_class_v<T>) {
            T record{};
            const auto bytes = std::get_if<Bytes>(&m_content);
            if (bytes && bytes->size() == sizeof record) std::memcpy(&record, bytes->data(), sizeof record);
            return record;
        } else {
            if (const auto number = std::get_if<std::int64_t>(&m_content)) return static_cast<T>(*number);
            const auto number = std::get_if<double>(&m_content);
            return number ? static_cast<T>(*number) : T();
        }
    }

private:
    template <class T> static Content contentOf(T value) {
        if constexpr (std::is_floating_point_v<T>)
            return double(value);
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            return std::int64_t(value);
        else if constexpr (std::is_same_v<T, const char*>)
            return value ? Content(std::string(value)) : Content();
        else if constexpr (std::is_pointer_v<T>)
            return value ? Content((void*)value) : Content();
        else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Bytes>)
            return value;
        else if constexpr (std::is_invocable_v<T, const Arguments&>)
            return std::make_shared<const Function>(std::move(value));
        else { // a record
            static_assert(std::is_trivially_copyable_v<T>);
            const auto first = reinterpret_cast<const unsigned char*>(&value);
            return Bytes(first, first + sizeof value);
        }
    }

    Content m_content;
};

// How much memory its content takes.
inline std::size_t sizeOf(const Value& value) {
    if (const auto text = std::get_if<std::string>(&value.content())) return text->size();
    if (const auto bytes = std::get_if<Bytes>(&value.content())) return bytes->size();
    return value.none() ? 0 : sizeof(std::int64_t);
}

} // namespace standin
