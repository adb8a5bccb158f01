/*
 * Provides the list of controller names, filled from the asset when it is made; without that asset
 * it keeps its default members and a log line says so.
 */
#include "audio/controller/bgm_controller_datas.h"
#include "stage/core/log.h"
#include "stage/scene/resources.h"

namespace audio {

BGMControllerDatas& BGMControllerDatas::Instance() {
    struct Loaded {
        BGMControllerDatas datas;
        Loaded() {
            if (const auto asset = stage::loadData<BGMControllerDatas>("BGMControllerDatas"))
                datas = asset->data;
            else
                stage::log("[BGMController]No data.Create new one");
        }
    };
    return stage::ofApp<Loaded>().datas;
}

} // namespace audio
