/*
 * Keeps the reference that onWake sets and all the static accessors read.
 */
#include "app/screens/global_gameobject.h"
#include "stage/scene/of_app.h"

namespace app {

stage::Ref<GlobalGameobject>& GlobalGameobject::instance() {
    struct Instance {
        stage::Ref<GlobalGameobject> object;
    };
    return stage::ofApp<Instance>().object;
}

} // namespace app
