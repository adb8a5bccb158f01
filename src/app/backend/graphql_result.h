// The backend's answers to GraphQL requests.
#pragma once
#include "stage/core/json.h"
#include "stage/net/http.h"
#include <functional>

namespace app {

using stage::OptText;

// What the backend says of a failure.
struct Extensions {
    std::int32_t errcode = 0;
    OptText trace_id;
    bool retryable = false;

    std::string ToString() const;
    DESCRIBE(Extensions, errcode, trace_id, retryable)
};
struct GraphQLError {
    OptText message;
    std::optional<std::vector<stage::Json>> path; // names, and places in lists
    std::optional<Extensions> extensions;

    // For the player: in his language if the app knows the code, else as the backend says it, if it does. That
    // also holds for a code that is about another player, unless his name is given.
    std::string text(const OptText& name = {}) const { return textOfCode(name).value_or(message.value_or("")); }
    OptText textOfCode(const OptText& name = {}) const; // none if the app does not know it
    DESCRIBE(GraphQLError, message, path, extensions)
};
struct ErrorWrapper {
    std::optional<std::vector<std::optional<GraphQLError>>> errors;
    DESCRIBE(ErrorWrapper, errors)
};

// Those that the client acts on.
namespace Code {
inline constexpr std::int32_t CODE_500 = 500, CODE_1003 = 1003, CODE_1006 = 1006, CODE_1007 = 1007, CODE_1058 = 1058,
                              CODE_1084 = 1084, CODE_1085 = 1085, CODE_1128 = 1128;
} // namespace Code

// A whole answer, for those who read it themselves.
template <class T> struct Data {
    std::optional<T> data;
    std::optional<std::vector<GraphQLError>> errors;

    // None for what cannot be read.
    static std::optional<Data> read(std::string_view answer) {
        std::optional<Data> data;
        stage::guard("an answer of the backend", [&] { data = stage::Json::parse(answer).as<Data>(); });
        return data;
    }
    DESCRIBE(Data, data, errors)
};

// An answer that has been read, whatever came.
class GraphQLReply {
public:
    GraphQLReply(stage::HttpResult request, const OptText& key);

    stage::HttpResult mirelWebRequest;
    stage::Json jsonData; // the whole "data"; not present when there is none
    decltype(ErrorWrapper::errors) errors;

    bool hasError() const { return error() != nullptr; }
    const GraphQLError* error() const; // the first, or null
    // The backend has said nothing: the line is dead, or its answer was none.
    bool isLost() const { return !jsonData.present() && !hasError(); }

    // Another member of the data. The type's default when it is missing or cannot be read.
    template <class T> T Get(std::string_view key) const {
        std::optional<T> value = member<T>(key);
        if (!value && jsonData[key].present()) logFailure(typeid(T));
        return value ? std::move(*value) : T{};
    }

protected:
    template <class T> std::optional<T> member(std::string_view key) const {
        T value{};
        return read(key, stage::typeOf<T>(), &value) ? std::optional<T>(std::move(value)) : std::nullopt;
    }

private:
    bool read(std::string_view key, const stage::Type& type, void* to) const;
    static void logFailure(const std::type_info& wanted);
};

template <class T> struct GraphQLResult : GraphQLReply {
    GraphQLResult(stage::HttpResult request, const OptText& key)
        : GraphQLReply(std::move(request), key)
        , data(member<T>(key.value_or(""))) {}

    std::optional<T> data; // the member that the request's key names
};

// Null when there is nobody to ask.
template <class T> using GraphQLCallback = std::function<void(const GraphQLResult<T>*)>;

} // namespace app
