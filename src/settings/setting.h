// The app's settings. The command line, the server configuration and the play flow fill them in. Nothing is kept beyond
// the app but the player's choice of sound.
#pragma once
#include "stage/core/describe.h"

namespace settings {

ENUMERATION(eRegion, REGION_DOMESTIC, REGION_OVERSEA)
ENUMERATION(eStageEnv, STAGE_ENV_DEV, STAGE_ENV_BETA, STAGE_ENV_PREVIEW, STAGE_ENV_REL, STAGE_ENV_APPROVAL)
ENUMERATION(eNetworkType, kNetworkLocal, kNetworkServer, kNetworkClient)

struct Setting {
    MEMBER_ENUMERATION(eInitResPolicy, kSeperateFilesEmbedded, kZipEmbedded, kZipOnCloud)

    // What this build is.
    static constexpr bool isMirelEditor = false;
    static constexpr bool EmbeddedWindow = false;
    static constexpr bool SimulateAndroidTouchOnMirelRemote = false;
    static constexpr bool LoadLuaFromLocal = false;
    static constexpr bool ApplyConfigToMultiDebugger = false;
    static constexpr bool AsTempClient = false;
    static constexpr bool OutputLogToConsole = true;
    static constexpr const char* TestClientPath = "";
    static constexpr bool checkAsset = true;

    // The version records of packaged resources, internal resources and cached maps.
    static constexpr const char* StreamingAssetsInfoName = "SAInfo";
    static constexpr const char* InternalResourcesInfoName = "SAIntResInfo";
    static constexpr const char* MapCacheDataInfoName = "SAMapInfo";

    bool NativePlayerHub = true; // the hub is the host shell's, which also signs players in
    bool WebPlayerHub = false;   // the hub's pages are ours, and so are their requests to play

    // Where the first resources come from, and where remote ones lie.
    eInitResPolicy InitResourcesPolicy = eInitResPolicy::kZipEmbedded;
    std::string cdn = "https://resources.example.com/";

    // Local and LAN test clients.
    bool isLocalTest = false;
    bool isLANClient = false;
    stage::OptText localUserId, localClientName;
    stage::OptText localServerConfig; // JSON
    stage::OptText localTestServerAddr, localTestMap;
    bool enableDualSandbox = false;
    std::uint32_t localRoomToken = 0;
    std::string PlayerHubLANTestBacEndkId;
    eNetworkType networkType = eNetworkType::kNetworkServer;

    // Servers.
    stage::OptText serverConfigList, currentServerConfig; // as received, and the one that was chosen
    stage::OptText REGION_ENV, STAGE_ENV;                 // names of eRegion and eStageEnv
    std::string SENTRY_ENV = "dev";
    std::vector<std::string> DIR_SERVERS;
    stage::OptText Prefix; // address of the remote assets
    bool m_useRemoteInternalRes = true;

    // This program plays the host shell itself, where there is none around it.
    bool SimulateHostShell = false;

    // Login.
    bool IgnoreLogin = false;
    bool EnableGuestLogin = false;
    stage::OptText UserName, Password;
    // Encipher the secrets of a saved login, and have 8 characters each. Without them no secret is saved.
    std::string SavedLoginKey, SavedLoginStart;

    // Editor hosts. This build is a player's: whatever only an editor needs waits behind `OnlyPlayer`.
    bool OnlyPlayer = true;
    bool isDesktopEditor() const { return !OnlyPlayer && !IsElectronEditor; }
    bool m_onlyPlayer = false; // asked for; see OnlyPlayer
    bool IsElectronEditor = false;
    bool EnableEditorService = false;
    bool EditorServiceReady = false;
    bool SkipGameManager = false;
    std::int32_t serverPid = 0;
    std::int32_t DebugPort = 0;
    std::string explorer, creatorUrl; // pages

    // Play.
    bool IsLANConnectClientPlayer = false; // joining a LAN game
    bool DisableMainCityLoad = false;
    bool EatEscapeByWeb = false; // the web view takes the back key
    bool IsDebugQuickOpen = false;
    bool SoundState = true; // see app/screens/toggle_controller.h

    bool Escape() const { return !EatEscapeByWeb; }
    bool isOversea() const { return REGION_ENV == nameOf(eRegion::REGION_OVERSEA); }
    bool IsApproval() const { return STAGE_ENV == nameOf(eStageEnv::STAGE_ENV_APPROVAL); }
    // The environment variable USE_LOCAL_RESOURCES turns it off.
    bool UseRemoteInternalRes() const;
    // An argument error unless `Prefix` is a whole address.
    std::string InternalListRemotePrefix() const;
    std::string InternalResRemotePrefix() const;

    static std::string GetAvatarVersionString(int version);
    static bool IsSupportVersionString(std::string_view version);

    // Frame rate and vertical sync as they were before any game asked for its own.
    std::int32_t m_defaltTargetFrameRate = -1;
    std::int32_t m_defaltVSyncCount = 0;
    void saveDefaltSyncSetting();
    void recoveryDefaltSyncSetting() const;
    static void recoveryRenderSetting();
    void recoverySettings() const;
    // -1 stands for the saved ones.
    void setTargetFrameRate(int frameRate) const;
};

// Those of the running app.
Setting& setting();

} // namespace settings
