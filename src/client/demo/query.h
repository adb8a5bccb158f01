// What a GraphQL request asks for.
#pragma once
#include "stage/core/json.h"

namespace client {

struct Operation {
    std::string name;
    stage::Json arguments; // an object; enumerations are texts
};

// Those of `query {game(id: "1"){name} isOnline}`, without the fields that they want. A format error when it has no
// end.
std::vector<Operation> operationsIn(std::string_view query);

} // namespace client
