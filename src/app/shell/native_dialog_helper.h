// The host shell's card of a player.
#pragma once
#include "app/shell/sandbox_sdk.h"

namespace app::NativeDialogHelper {

inline void showPlayerDialog(const OptText& userId) { SandboxSDK::Instance()->showPlayerInfo(userId); }
inline void closePlayerDialog() { SandboxSDK::Instance()->closePlayerInfo(); }

} // namespace app::NativeDialogHelper
