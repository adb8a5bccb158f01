/*
 * Ties the desktop editor's life in the engine to one object: the constructor starts the app, then
 * its GUI, then its UI screen, and the destructor ends the GUI before the app. In between, update
 * passes on the time of each frame.
 */
#include "host/ide_object.h"
#include "bridge/editor_object.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/error.h"

namespace host {

namespace Ide = engine::Ide;

IdeObject::IdeObject() {
    const stage::Int2 screen = settings::RuntimeValue::ScreenSize();
    const int size[] = {screen.x, screen.y};
    Ide::ideInitializeApp(settings::runtimeValue().StoragePath);
    Ide::ideInitializeGUI(settings::RuntimeValue::InstallDataPath() + "/..", settings::Setting::EmbeddedWindow,
                          settings::Setting::isMirelEditor, settings::setting().SkipGameManager);
    Ide::ideInitializeUIScreen("", settings::Setting::isMirelEditor, size);
}

IdeObject::~IdeObject() {
    // Guarded, because an exception must not leave a destructor.
    stage::guard("the end of the desktop editor", [] {
        Ide::ideQuitGUI();
        Ide::ideQuitApp();
    });
}

void IdeObject::update(float deltaTime) { Ide::ideLoopUpate(deltaTime); }
void IdeObject::terrainBusyEnd() { Ide::ideTerrainBusyEnd(); }

} // namespace host
