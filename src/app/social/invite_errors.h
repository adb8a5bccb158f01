// Why an invitation came to nothing, for whoever tells the player.
#pragma once
#include "app/backend/graph_query.h"

namespace app {

// Announces the first error as `kInviteErrors`, in the player's language.
void broadcastInviteError(std::int32_t code);
// The same, out of an answer that may hold one.
void broadcastInviteErrors(GraphQuery::Status status, const std::string& answer);

} // namespace app
