/*
 * Registers the ssMirelApi functions with the engine, then logs a warning if the application's
 * version differs from VERSION_STRING. A difference stops nothing.
 */
#include "host_api/start.h"
#include "bindings/host_api/classes.h"
#include "bindings/scene/classes.h"
#include "host_api/ss_mirel_api.h"
#include "settings/build.h"
#include "stage/core/log.h"
// Must stand before the include of serve.h, which works from this list.
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace host_api {

void startHostApi(stage::App&) {
    engine::serve<ssMirelApi>();
    if (settings::Build::appVersion() != settings::Build::VERSION_STRING)
        stage::logWarning("application version not equal:{0},Application.version:{1}", settings::Build::VERSION_STRING,
                          settings::Build::appVersion());
}

} // namespace host_api
