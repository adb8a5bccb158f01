// What creators edit games with: the layout of their UI.
#pragma once

namespace stage {
class App;
}

namespace editor {
void startEditor(stage::App& app);
}
