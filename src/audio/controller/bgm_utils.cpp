/*
 * Gives the manager a listener that answers "IsStringEqual" by comparing arguments 1 and 2, as
 * argument 0 is the event's name.
 */
#include "audio/controller/bgm_utils.h"
#include "audio/controller/bgm_control_mgr.h"

namespace audio {

void BGMEventMgr::Initialize() {
    BGMControlMgr::Instance()->customEventHandler.AddCustomEventListener(
        "IsStringEqual",
        [](const EventArguments& given, Value& answer) { answer = BGMUtils::IsStringEqual(given[1], given[2]); },
        BGMEventFuncType::CustomEventReturnHandler2args);
}

} // namespace audio
