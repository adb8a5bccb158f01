/*
 * Sets the language and then starts the rooms of the app, one after another, on the App it is
 * given. The language comes first, so whatever a room reads of it while starting is already there.
 * It is a plain list without branches or checks: a new room takes part once its start function is
 * called here, at the place where it should act.
 */
#include "client/start_rooms.h"
#include "app/backend/start.h"
#include "app/play/start.h"
#include "app/screens/start.h"
#include "app/shell/start.h"
#include "app/social/start.h"
#include "app/texts/localization_manager.h"
#include "audio/start.h"
#include "diagnostics/start.h"
#include "editor/start.h"
#include "graphics/start.h"
#include "host/start.h"
#include "particles/start.h"
#include "quality/start.h"
#include "render_host/start.h"
#include "stage/device/platform.h"
#include "stage/effects/start.h"
#include "stage/graphics/start.h"
#include "stage/sound/start.h"
#include "stage/ui/start.h"
#include "terrain/start.h"
#include "ui/start.h"
#include "voxel/start.h"

namespace client {

// Rooms of one moment of the frame act in this order.
void startRooms(stage::App& app) {
    // Until the command line or the phone's app says otherwise.
    app::LocalizationManager::staticInitLanguage(stage::platform().facts.language);
    stage::startGraphics(app);
    stage::startUi(app);
    stage::startEffects(app);
    stage::startSound(app);
    host::startHost(app);
    app::startShell(app);
    app::startBackend(app);
    app::startScreens(app);
    app::startPlay(app);
    app::startSocial(app);
    quality::startQuality(app);
    render_host::startRenderHost(app);
    graphics::startPresentation(app);
    ui::startWidgets(app);
    particles::startParticles(app);
    audio::startAudio(app);
    terrain::startTerrain(app);
    voxel::startVoxel(app);
    editor::startEditor(app);
    // Last, so in a moment it shares with others it acts after them.
    diagnostics::startDiagnostics(app);
}

} // namespace client
