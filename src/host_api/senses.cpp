#include "host/util.h"
#include "host_api/ss_mirel_api.h"

namespace host_api {

using host::Util::ePermissionType;

int ssMirelApi::hasMicrophonePermission() { return host::Util::hasPermission(ePermissionType::kMicrophone); }
void ssMirelApi::requireMicrophonePermission() { host::Util::requirePermission(ePermissionType::kMicrophone); }

void ssMirelApi::playEmphasis(float amplitude, float frequency) { playConstant(amplitude, frequency, 0); }
void ssMirelApi::playConstant(float amplitude, float frequency, float duration) {
    stage::platform().services.haptic = {amplitude, frequency, duration};
}

} // namespace host_api
