// Shows what games lay out themselves.
#pragma once

namespace stage {
class App;
}

namespace ui {

void startVorkoUI(stage::App& app);

} // namespace ui
