// Records as the backend's queries write them: what a request passes, and which fields of its answer it asks for.
#pragma once
#include "stage/core/describe.h"

namespace app::GraphQLHelper {

// A text in double quotes. Whatever it holds, the query keeps its shape.
std::string quoted(std::string_view text);
// An id as callers pass it: a number or a complete quoted text stands as it is, all else is quoted.
std::string idLiteral(std::string_view id);

// `{gameID: "g1" isAsync: true }`: all fields of a record, its own before those of its base. Without braces it stands
// right among an operation's arguments.
std::string ToGraphQL(const stage::Described& record, bool hasBrace);
template <class T> std::string ToGraphQL(const T& record, bool hasBrace = true) {
    return ToGraphQL(stage::described(record), hasBrace);
}

// `{gameID places{name } }`: everything that a record of the class can take.
std::string BuildGraphQL(const stage::Class& type);
template <class T> std::string ToGraphQL() { return BuildGraphQL(stage::classOf<T>()); }

} // namespace app::GraphQLHelper
