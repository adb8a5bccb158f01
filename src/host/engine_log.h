// A log to be read in a browser: collected while the app runs, written as "/Logs/log.html" when it quits.
#pragma once
#include "stage/core/text.h"

namespace host::EngineLog {

void Init();
void Shutdown();

void add(char styleClass, std::string_view text);
template <class... Arguments> void Message(std::string_view format, const Arguments&... arguments) {
    add('m', stage::format(format, arguments...));
}
template <class... Arguments> void Warning(std::string_view format, const Arguments&... arguments) {
    add('w', stage::format(format, arguments...));
}
template <class... Arguments> void Error(std::string_view format, const Arguments&... arguments) {
    add('e', stage::format(format, arguments...));
}

// With the time before each line.
std::string TextToHtml(std::string_view text);

} // namespace host::EngineLog
