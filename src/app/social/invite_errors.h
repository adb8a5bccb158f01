// Why an invitation came to nothing, for whoever tells the player.
#pragma once
#include "app/backend/graphql_result.h"

namespace app {

// Announces as `kInviteErrors` what the backend says, or that it cannot be reached.
void broadcastInviteErrors(const GraphQLReply* result);

} // namespace app
