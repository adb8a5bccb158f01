/*
 * Builds two lists of facts and fills them in. The add functions put a view on a column and hand
 * it its text fields. The device view then writes its facts once from Model, while the server view
 * writes them again each time it is enabled and renews the latency on each update.
 * GetProfilerHeader gathers the facts about server, user and game from whichever sources exist.
 */
#include "diagnostics/profiler/info_views.h"
#include "app/shell/session.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/look.h"
#include "host/sandbox_manager.h"
#include "settings/build.h"
#include "ui/small_scripts.h"

namespace diagnostics {

using stage::toText;

void ProfilerDeviceInfoView::onStart() {
    // Model has to be set before this runs, and later changes to it don't reach the texts. A
    // CPUCore of 8 reads as [8] after the name.
    m_CPUInfoText->setText(stage::format("{0} [{1}]", Model->CPUInfo, Model->CPUCore));
    m_RamInfoText->setText(toText(Model->RAMSize));
    m_GraphicsApiInfoText->setText(Model->GraphicAPI);
    m_GPUInfoText->setText(Model->GPU);
    m_VRAMInfoText->setText(toText(Model->VRAM));
    m_ShaderLevelInfoText->setText(toText(Model->ShaderLevel));
    m_ScreenInfoText->setText(
        stage::format("{0}x{1} @{2} Hz", Model->ScreenWidth, Model->ScreenHeight, Model->ScreenRefreshRate));
    m_OSInfoText->setText(Model->OS);
}

ProfilerHeader GetProfilerHeader() {
    ProfilerHeader header;
    // Each source may be missing: without a server configuration, a user or a sandbox, the fields
    // that come from it stay unset.
    if (const auto& server = app::session().serverConfig()) {
        header.serverName = server->serverName();
        header.serverApi = server->apiSvr();
    }
    if (const auto& user = app::session().userInfo()) header.userID = user->userID;
    header.version = settings::Build::VERSION_STRING;
    if (const auto host = host::SandboxManager::instance()) {
        header.gameID = host->GameID();
        header.roomID = host->roomID();
    }
    header.numberIDStr = "";
    return header;
}

void ServerInfoView::onEnable() {
    // addServerInfo adds the view before it sets the fields, so they may still be null here, and
    // m_roomVersion stands for them all. Without a sandbox the texts stay as they were.
    if (!host::SandboxManager::instance() || !m_roomVersion) return;
    const ProfilerHeader header = GetProfilerHeader();
    m_roomVersion->setText(host::SandboxManager::RoomSvrVersion());
    // Unset facts are written too, so nothing from an earlier game is left standing.
    m_serverIP->setText(header.serverName.value_or(""));
    m_clientVersion->setText(header.version.value_or(""));
    m_api->setText(header.serverApi.value_or(""));
    m_userID->setText(header.userID.value_or(""));
    m_gameID->setText(header.gameID.value_or(""));
    m_roomID->setText(header.roomID.value_or(""));
    m_roomNumberID->setText(header.numberIDStr.value_or(""));
}

// Latency keeps changing, so it is asked for on each update and not with the other facts in
// onEnable.
void ServerInfoView::onUpdate() { m_RTT->setText(toText(engine::SandboxDLL::getRoomSvrSRtt())); }

void addDeviceInfo(const stage::Ref<stage::SceneObject>& column) {
    const auto view = column->add<ProfilerDeviceInfoView>();
    view->m_CPUInfoText = look::figure("Processor", column);
    view->m_RamInfoText = look::figure("Memory (MB)", column);
    view->m_GPUInfoText = look::figure("Graphics", column);
    view->m_VRAMInfoText = look::figure("Graphics memory (MB)", column);
    view->m_GraphicsApiInfoText = look::figure("Graphics API", column);
    view->m_ShaderLevelInfoText = look::figure("Shader level", column);
    view->m_ScreenInfoText = look::figure("Screen", column);
    view->m_OSInfoText = look::figure("System", column);
}

void addServerInfo(const stage::Ref<stage::SceneObject>& column) {
    const auto view = column->add<ServerInfoView>();
    const auto copied = [&](const char* caption) {
        const auto text = look::figure(caption, column);
        // Without this the pointer would pass through the text and a click could not reach
        // CopyTextField.
        text->setRaycastTarget(true);
        text->object()->add<ui::CopyTextField>()->textField = text;
        return text;
    };
    view->m_serverIP = copied("Server");
    view->m_api = copied("Server API");
    view->m_roomVersion = copied("Room server");
    view->m_clientVersion = copied("Client");
    view->m_userID = copied("User");
    view->m_gameID = copied("Game");
    view->m_roomID = copied("Room");
    view->m_roomNumberID = copied("Room number");
    // Made without the copying helper, so a click does not copy this one.
    view->m_RTT = look::figure("Latency (ms)", column);
}

} // namespace diagnostics
