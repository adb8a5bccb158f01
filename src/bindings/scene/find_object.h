// Keep an entity's guid, not its wrapper, to find it again later.
#pragma once
#include "bridge/wrapper.h"

namespace engine {

// Empty when the engine has no such entity, or no sandbox yet.
cGameEntity findObject(const sGuid& guid);

} // namespace engine
