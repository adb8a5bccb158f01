// What stands in the scene when the client starts.
#pragma once
#include <functional>

namespace client {

inline constexpr const char* startScene = "Start";
// With what `addMore` puts into it.
void addStartScene(std::function<void()> addMore = {});

} // namespace client
