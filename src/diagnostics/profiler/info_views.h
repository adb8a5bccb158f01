// Lists of facts: about the device, and about the server and the game.
#pragma once
#include "diagnostics/device_models.h"
#include "stage/ui/text.h"

namespace diagnostics {

class ProfilerDeviceInfoView : public IView<DeviceInfoModel> {
public:
    stage::Ref<stage::Text> m_CPUInfoText, m_RamInfoText, m_GraphicsApiInfoText, m_GPUInfoText, m_VRAMInfoText,
        m_ShaderLevelInfoText, m_ScreenInfoText, m_OSInfoText;

    void onStart() override;

private:
    DESCRIBE(ProfilerDeviceInfoView, m_CPUInfoText, m_RamInfoText, m_GraphicsApiInfoText, m_GPUInfoText, m_VRAMInfoText,
             m_ShaderLevelInfoText, m_ScreenInfoText, m_OSInfoText)
};

// Tells profiles apart.
struct ProfilerHeader {
    stage::OptText serverName, serverApi, version, gameID, userID, roomID, numberIDStr;
    DESCRIBE(ProfilerHeader, serverName, serverApi, version, gameID, userID, roomID, numberIDStr)
};
ProfilerHeader GetProfilerHeader();

// Also a panel of its own. A click copies a fact.
class ServerInfoView : public stage::Script {
public:
    stage::Ref<stage::Text> m_roomVersion, m_serverIP, m_clientVersion, m_api, m_userID, m_gameID, m_roomID,
        m_roomNumberID, m_RTT;

    void onEnable() override;
    void onUpdate() override;

private:
    DESCRIBE(ServerInfoView, m_roomVersion, m_serverIP, m_clientVersion, m_api, m_userID, m_gameID, m_roomID,
             m_roomNumberID, m_RTT)
};

// In a column, with all that they show.
void addDeviceInfo(const stage::Ref<stage::SceneObject>& column);
void addServerInfo(const stage::Ref<stage::SceneObject>& column);

} // namespace diagnostics
