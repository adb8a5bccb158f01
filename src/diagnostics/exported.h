// Whether the engine could write what it was asked to export: only then does it name the folder.
#pragma once
#include "bridge/sandbox_dll.h"

namespace diagnostics {

inline bool hasExported() { return !engine::SandboxDLL::getFrameNetworkDataOutputDir().value_or("").empty(); }
inline constexpr const char* exportFailed = "Export Failed";

} // namespace diagnostics
