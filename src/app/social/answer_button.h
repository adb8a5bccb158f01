// The buttons that answer invitations.
#pragma once
#include "app/shell/ui_track.h"
#include "stage/ui/button.h"

namespace app {

// The next invitation takes the place of the one that is answered: the second tap of a double one is not meant for it.
void onAnswer(const stage::Ref<stage::Button>& button, stage::Callback<const stage::Ref<UiTrack>&> answer);

} // namespace app
