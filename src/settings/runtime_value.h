// What the app is doing now, and the folders it works in.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/event.h"
#include "stage/core/maths.h"
#include "stage/device/platform.h"

namespace settings {

// For tests with several clients on one machine; an asset that may be missing.
struct MultiClientDebugConfig {
    bool Debug = false, UseRemoteFiles = false;
    std::string ResPath;
    DESCRIBE(MultiClientDebugConfig, Debug, UseRemoteFiles, ResPath)
};

class RuntimeValue {
public:
    // Everything that the app writes lies below it.
    const std::string StoragePath = stage::platform().facts.persistentFolder;
    std::string StartupResPath() const { return StoragePath + "/resources/"; }
    static constexpr const char* StartupResZipFileName = "resources.zip";

    static const std::string& InstallDataPath() { return stage::platform().facts.installFolder; }
    static std::string PackagePath() { return InstallDataPath() + "/../Upload/Resources"; }
    static std::string StreamingAssetsPath() { return InstallDataPath() + "/StreamingAssets"; }
    static std::string ResHotFixPath() { return InstallDataPath() + "/../Upload/HotFixRes"; }
    static std::string LuaPath() { return InstallDataPath() + "/../resources/common/lua"; }

    static stage::Int2 ScreenSize() { return stage::platform().screen.size(); }
    static bool isMouseInGameWindow();

    // A game runs, as the engine says. Listeners hear of each call, also when nothing changes.
    bool isRunning() const { return m_sIsRunning; }
    void setRunning(bool running);
    stage::Event<bool> OnRunningStateChanged;
    bool isPausing = false;
    bool isSeparating = false; // the player is away from the game, which goes on

    // The engine is in its late update: whatever is meant for it may be done at once.
    bool engineListens = false;

    // The layout editor.
    bool isUiEditorMode = false;
    bool isScreenUiShowMode = false;
    bool isUiDraggingResource = false;

    // None without the asset, which is looked for again at the next call.
    const MultiClientDebugConfig* MultiClientDebugConfigData();

private:
    bool m_sIsRunning = false;
    std::optional<MultiClientDebugConfig> multiClientDebugConfig;
};

// Those of the running app.
RuntimeValue& runtimeValue();

} // namespace settings
