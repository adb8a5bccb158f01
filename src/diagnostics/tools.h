// The tools by their names, for whoever wants to see them without an engine that asks for them.
#pragma once
#include <string>
#include <vector>

namespace diagnostics {

struct Tool {
    const char* name;
    void (*open)();
    // It needs the meshes of the game in memory, where most have no copy.
    enum class Meshes { asUsual, kept } meshes = Meshes::asUsual;
};
const std::vector<Tool>& tools();

} // namespace diagnostics
