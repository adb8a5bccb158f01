// The program as its user meets it.
#pragma once
#include <string>
#include <vector>

namespace stage {
struct Platform;
}

namespace client {

// Plays a demo world on this platform, as the words of the command line say, and answers the exit status. Prints how
// far it has come; the log, with whatever is written to the error stream meanwhile, goes to a file.
int runProgram(stage::Platform& platform, const std::vector<std::string>& words);

} // namespace client
