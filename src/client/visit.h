// A guest who plays where nobody else does, and what is saved of it.
#pragma once
#include "client/frames.h"

namespace client {

using Say = std::function<void(const std::string& station)>;

// Ends the app when he has seen what the options say. An error says why he has not played.
void visit(stage::App& app, const stage::Ref<HostShell>& phone, const Options& options, const Say& say);

} // namespace client
