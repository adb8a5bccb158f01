// Reads the command line, opens the app's log and serves what the engine asks of its host.
#pragma once
#include <string>
#include <vector>

namespace stage {
class App;
}

namespace host {

void startHost(stage::App& app);
// The first "--word" that is neither an option of the client nor the value of one; empty when there is none.
std::string unknownOption(const std::vector<std::string>& arguments);

} // namespace host
