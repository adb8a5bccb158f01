// Where the player chooses a server when the client is given several: one of the listed combinations, or one that he
// puts together.
#pragma once
#include "app/screens/ui_server_config_item.h"
#include "app/shell/server_config_list.h"
#include "stage/ui/button.h"
#include "stage/ui/dropdown.h"
#include "stage/ui/input_field.h"

namespace app {

class UiChooseServerConfig : public stage::Script {
public:
    static constexpr stage::Color releaseColor{0.05f, 0.5f, 0.36f, 1}, debugColor{0.76f, 0.38f, 0.04f, 1};

    stage::Ref<stage::SceneObject> m_root;
    stage::Ref<UiServerConfigItem> m_item; // copied for each combination
    stage::Ref<stage::Image> m_icon;
    stage::Ref<stage::Text> m_sandboxVersion, m_appVersion;
    stage::Ref<stage::Dropdown> m_web, m_backend, m_virtualServer;
    stage::Ref<stage::InputField> m_virtualServerInput, m_areaName;
    stage::Ref<stage::Toggle> m_mainCity;
    stage::Ref<stage::Button> m_custom;

    // The choice, as a record and then as JSON. Whoever hears of the latter may end the screen.
    stage::Event<const WebBackendConfig&> onConfigEvent;
    stage::Event<const stage::OptText&> onConfigChoosed;

    void onWake() override;
    void onStart() override;

    // Shows the list, or chooses at once where there is nothing to choose.
    void setConfigJson(const std::string& json);
    void hide() const { m_root->setActive(false); }
    void OnCustomSelected();
    void OnMainCityToggle(bool on);

private:
    void showCombinations();
    void showVirtualServers();
    void ReadCustomConfig();
    void OnVirtualServerSelected(int index);
    void OnVirtualServerWritten(const std::string& text);
    void choose(const WebBackendConfig& choice);

    WebBackendConfigList config;
    VirtualServerConfig customVirtualServer; // the one written by hand
    bool useInput = false;                   // it is the one to use

    DESCRIBE(UiChooseServerConfig, m_root, m_item, m_icon, m_sandboxVersion, m_appVersion, m_web, m_backend,
             m_virtualServer, m_virtualServerInput, m_areaName, m_mainCity, m_custom)
};

void addChooseServer();

} // namespace app
