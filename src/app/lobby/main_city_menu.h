// What lies over the lobby while the player is there: the way to the hub's page of games.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace app {

class MainCityMenu : public stage::Script {
public:
    stage::Ref<stage::SceneObject> m_avatarBtn; // comes and goes with the menu; may be absent

    void Active(bool active);
    static void OnPlayClick();                       // opens the page, or closes it
    static void TriggerSettingMenu(bool /*open*/) {} // the lobby has no settings of its own

    void onStart() override;
};

stage::Ref<MainCityMenu> addMainCityMenu(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
