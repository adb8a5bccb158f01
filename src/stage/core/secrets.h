// Keeps tokens, passwords and login data out of everything that is written down.
#pragma once
#include <string>
#include <string_view>

namespace stage {

// Blanks the value given to any name that contains "token" or "password", and what follows "Bearer": in JSON, in JSON
// nested as text, in queries and in program arguments.
std::string hideSecrets(std::string_view text);

} // namespace stage
