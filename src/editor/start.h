// What creators change games with: marks in the world, what the engine's mesh editor shows, and the layout of their UI.
#pragma once

namespace stage {
class App;
}

namespace editor {
void startEditor(stage::App& app);
}
