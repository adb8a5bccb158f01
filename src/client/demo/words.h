// What the demo phone itself says, in the player's language.
#pragma once
#include <string>
#include <string_view>

namespace client {

// The text in the client's present language, from assets/demo/words.json. The English one where that has none, as for
// names. Placeholders such as {0} stay for stage::format. Labels that outlast a change of the language ask again:
// app::localize(label, [] { return say("Games"); }).
std::string say(std::string_view english);

} // namespace client
