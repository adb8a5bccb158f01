// JSON values, which keep the order of their members, and described records as JSON.
#pragma once
#include "stage/core/describe.h"

namespace stage {

// A template, since a value's class holds members before it is complete.
template <class Value> struct JsonMember {
    std::string name;
    Value value;

    bool operator==(const JsonMember&) const = default;
};

class Json {
public:
    enum class Kind { Invalid, String, Number, Object, Array, Bool, Null };
    using Member = JsonMember<Json>;

    Json() = default; // Invalid: what is missing
    Json(std::nullptr_t) : m_content(nullptr) {}
    Json(std::same_as<bool> auto value) : m_content(value) {} // no pointer
    Json(std::int32_t value) : m_content(std::int64_t(value)) {}
    Json(std::int64_t value) : m_content(value) {}
    Json(double value) : m_content(value) {}
    Json(float value); // by its shortest text: 0.1 stays 0.1
    Json(const char* text) : m_content(std::string(text)) {}
    Json(std::string_view text) : m_content(std::string(text)) {}
    Json(std::string text) : m_content(std::move(text)) {}
    Json(const OptText& text);
    static Json object(std::vector<Member> members = {});
    static Json array(std::vector<Json> items = {});

    // Bad text is a format error, and so is nesting beyond all reason.
    static Json parse(std::string_view text);

    struct Style {
        bool indented = false;
        bool ascii = false; // all other characters as \u escapes
    };
    std::string write(Style style) const;
    std::string write() const { return write({}); }

    Kind kind() const;
    // Neither missing nor null.
    bool present() const { return kind() != Kind::Invalid && kind() != Kind::Null; }

    // Invalid when there is none.
    const Json& operator[](std::string_view name) const;
    const Json& operator[](std::size_t index) const;
    const Json& operator[](int index) const { return (*this)[std::size_t(index)]; }
    const std::vector<Member>& members() const;
    const std::vector<Json>& items() const;

    // A number, text or bool, a described record, or a list of such. Another kind is a cast error, a number that does
    // not fit an overflow. Records take members by their exact names: unknown ones are skipped, missing ones keep the
    // default, null empties what can be empty and leaves the rest as it is.
    template <class T> T as() const {
        T value{};
        read(typeOf<T>(), &value);
        return value;
    }
    void read(const Type& type, void* to) const;

    // In place, or behind the others.
    Json& set(std::string_view name, Json value);
    Json& add(Json item);

    bool operator==(const Json&) const;

private:
    using Content = std::variant<std::monostate, std::string, std::int64_t, double, std::vector<Member>,
                                 std::vector<Json>, bool, std::nullptr_t>;
    void append(std::string& text, Style style, int depth) const;

    Content m_content;
};

// The base's fields come first. What is absent is null.
Json toJson(const Described& record);
Json toJson(const Type& type, const void* from);
template <class T> Json toJson(const T& value) {
    if constexpr (requires { typename T::DescribedSelf; })
        return toJson(described(value));
    else
        return toJson(typeOf<T>(), &value);
}

} // namespace stage
