// Failures are exceptions of one family. Wherever control comes in from outside it runs in a guard.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace stage {

class Error : public std::runtime_error {
public:
    explicit Error(const std::string& message);
    // The calls that led here, a line each.
    std::string trace() const;

private:
    static constexpr int deepest = 24;
    void* m_calls[deepest];
    int m_depth;
};

// clang-format off
struct NullReference : Error { using Error::Error; };
struct IndexError : Error { using Error::Error; };
struct KeyMissing : Error { using Error::Error; };
struct KeyTaken : Error { using Error::Error; };
struct ArgumentError : Error { using Error::Error; };
struct FormatError : Error { using Error::Error; };
struct CastError : Error { using Error::Error; };
struct NotFound : Error { using Error::Error; };
struct OverflowError : Error { using Error::Error; };
struct NotSupported : Error { using Error::Error; };
// clang-format on

// Logs the exception that is being handled.
void reportException(std::string_view what) noexcept;

// The house's one catch: logs what the action throws and answers whether all went well. `what` names the action in the
// log: a text, or a function that gives one when it is needed.
template <class What, class Action> bool guard(const What& what, Action&& action) noexcept {
    try {
        action();
        return true;
    } catch (...) {
        if constexpr (std::is_invocable_v<const What&>)
            reportException(what());
        else
            reportException(what);
        return false;
    }
}

// As the source writes it, with its namespace.
std::string typeName(const std::type_info& type);

} // namespace stage
