#include "stage/core/value.h"
#include <cmath>

namespace stage {
namespace {

template <class... Ts> struct Cases : Ts... { using Ts::operator()...; };

} // namespace

void Value::badCast(const std::type_info& wanted) const {
    const std::type_info& kind =
        std::visit([](const auto& content) -> const std::type_info& { return typeid(content); }, m_content);
    throw CastError(format("a value holds {0}, not {1}", typeName(kind), typeName(wanted)));
}

std::string Value::toText() const {
    return std::visit(Cases{
                          [](std::monostate) { return std::string(); },
                          [](const Vector2& v) { return format("({0}, {1})", v.x, v.y); },
                          [](const Vector3& v) { return format("({0}, {1}, {2})", v.x, v.y, v.z); },
                          [](const Vector4& v) { return format("({0}, {1}, {2}, {3})", v.x, v.y, v.z, v.w); },
                          [](const Ref<Referable>& ref) { return ref ? typeName(typeid(*ref)) : "null"; },
                          [](const List& list) {
                              std::string text;
                              for (const Value& value : list)
                                  text.append(text.empty() ? "" : ", ").append(value.toText());
                              return "[" + text + "]";
                          },
                          [](const Shared& shared) { return typeName(*shared.type); },
                          [](const auto& plain) { return stage::toText(plain); },
                      },
                      m_content);
}

double Value::toNumber() const {
    return std::visit(
        [this](const auto& content) -> double {
            using Held = std::decay_t<decltype(content)>;
            if constexpr (std::is_arithmetic_v<Held>) return double(content);
            if constexpr (std::is_same_v<Held, std::string>) return parse<double>(content);
            if (!none()) badCast(typeid(double));
            return 0;
        },
        m_content);
}

std::int64_t Value::toWhole() const {
    if (const auto* whole = part<std::int64_t>()) return *whole;
    if (const auto* text = part<std::string>()) return parse<std::int64_t>(*text);
    const double number = std::nearbyint(toNumber());
    if (!(std::abs(number) < 0x1p63)) throw OverflowError(format("{0} is no whole number", number));
    return std::int64_t(number);
}

} // namespace stage
