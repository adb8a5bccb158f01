// The tools by their names, for whoever wants to see them without an engine that asks for them.
#pragma once
#include <string>
#include <vector>

namespace diagnostics {

struct Tool {
    const char* name;
    void (*open)();
};
const std::vector<Tool>& tools();

} // namespace diagnostics
