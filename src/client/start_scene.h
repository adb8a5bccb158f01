// What stands in the scene when the client starts.
#pragma once

namespace client {

inline constexpr const char* startScene = "Start";
void addStartScene();

} // namespace client
