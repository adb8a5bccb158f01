/*
 * Answers for the microphone permission and sets the haptic held by the platform's services. There
 * is one place for it, so a new call replaces the former; playEmphasis is a playConstant of zero
 * seconds.
 */
#include "host_api/ss_mirel_api.h"
#include "settings/util.h"
#include "stage/device/platform.h"

namespace host_api {

using settings::Util::ePermissionType;

int ssMirelApi::hasMicrophonePermission() { return settings::Util::hasPermission(ePermissionType::kMicrophone); }
void ssMirelApi::requireMicrophonePermission() { settings::Util::requirePermission(ePermissionType::kMicrophone); }

void ssMirelApi::playEmphasis(float amplitude, float frequency) { playConstant(amplitude, frequency, 0); }
void ssMirelApi::playConstant(float amplitude, float frequency, float duration) {
    stage::platform().services.haptic = {amplitude, frequency, duration};
}

} // namespace host_api
