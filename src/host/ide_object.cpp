#include "host/ide_object.h"
#include "bridge/editor_object.h"
#include "host/runtime_value.h"
#include "host/setting.h"
#include "stage/core/error.h"

namespace host {

namespace Ide = engine::Ide;

IdeObject::IdeObject() {
    const stage::Int2 screen = RuntimeValue::ScreenSize();
    const int size[] = {screen.x, screen.y};
    Ide::ideInitializeApp(runtimeValue().StoragePath);
    Ide::ideInitializeGUI(RuntimeValue::InstallDataPath() + "/..", Setting::EmbeddedWindow, Setting::isMirelEditor,
                          setting().SkipGameManager);
    Ide::ideInitializeUIScreen("", Setting::isMirelEditor, size);
}

IdeObject::~IdeObject() {
    stage::guard("the end of the desktop editor", [] {
        Ide::ideQuitGUI();
        Ide::ideQuitApp();
    });
}

void IdeObject::update(float deltaTime) { Ide::ideLoopUpate(deltaTime); }
void IdeObject::terrainBusyEnd() { Ide::ideTerrainBusyEnd(); }

} // namespace host
