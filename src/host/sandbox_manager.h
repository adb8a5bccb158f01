// Hosts the sandbox engine: starts it, steps it once a frame, hands it the player's input and requests, and ends it.
// Stands on an object of its own name. Main thread only.
#pragma once
#include "engine_api/records.h"
#include "host/ide_object.h"
#include "host/sandbox_events.h"
#include "settings/runtime_value.h"
#include "stage/core/event.h"
#include "stage/core/maths.h"
#include "stage/scene/script.h"
#include <mutex>

namespace stage {
class Camera;
class RenderTarget;
} // namespace stage

namespace host {

class SandboxManager : public stage::Script {
public:
    // The one that woke last; none before any did.
    static stage::Ref<SandboxManager> instance();

    // Start, in this order.
    static void InitCmdArgs();      // before the first scene
    static void GlobalInitialize(); // loads the engine and gives it our callbacks
    static bool hasStartedEngine();
    void onWake() override;
    void onStart() override;
    void OnSandboxInited(); // the handshake with the host shell ends with the engine's word that it is initialised
    bool isLoadedDLL() const { return m_isLoadedDLL; }

    // The log viewer, in a build for debugging; its template is found by this name.
    stage::Ref<stage::SceneObject> reporterGo;
    static constexpr const char* reporterPath = "Reporter";

    // While this is set the engine is stepped once a frame, when all scripts had their update.
    bool enableSandboxUpdate = true;
    void onLateUpdate() override;
    void onFocus(bool hasFocus) override { SetFocusInSandbox(hasFocus); }
    stage::Event<> engineEnds; // whoever still reads from it has to stop
    void onQuit() override;
    void onDestroy() override;

    // From inside the engine's step.
    void sandboxUpdate();
    void sandboxLateUpdate();
    void SetFocusInSandbox(bool hasFocus) { m_mirelHasFocus = hasFocus; }
    // During the late update whatever is meant for the engine may be done at once.
    static bool IsConcurrentSafe() { return settings::runtimeValue().engineListens; }

    // Runs once, at the start of the engine's next update.
    void AddAction(std::function<void()> action) { sandboxAction.push_back(std::move(action)); }
    void SetTargetCameraRotation(const stage::Quaternion& rotation) { targetCameraRotation = rotation; }
    void SandboxOnGamePause(bool state);
    static void OnTerrainBusyEnd();
    bool ignoreFocusFlag = false; // keys are not for the engine now

    // Requests to play. Each waits for the engine's next update, which performs one of them; all but the reconnection
    // also wait until a game that was started has ended. Posted twice before that, it is performed once.
    void PostStartGame() { m_postStartGame = true; }
    void PostPrepareGame(records::GameInfo game);
    void PostLoadGame(records::GameInfo game, bool singlePlayer);
    stage::Event<> loadsGame; // asked for in that way
    void PostPlayGame(records::GameInfo game, records::PlayerHubRoomInfo room);
    void PostPlayGame(records::GameInfo game); // without a room there is nothing to ask of the engine
    void PostLANReconnectPlayGame() { m_postLANReconnectPlayGame = true; }
    // The engine has no lobby.
    void PostPrepareMainCity(const stage::OptText& /*gameID*/, const stage::OptText& /*assetID*/) {}
    void GameStopped();
    // Off while the host shell or the engine itself wants something played: an editor's engine is started for good.
    bool waitsForStarted = true;
    void MainCityStopped() { isPlayMainCity = false; }

    // The engine has a game: from the first request for it until it has left it.
    bool hasGame = false;
    // Whoever has it play something without a request from here says so.
    void hasBeenAsked(const stage::OptText& game = {}) {
        hasGame = m_justAsked = true;
        m_game = game;
    }
    // It is to leave that game, or the way to it. `sandboxQuitHandler` tells when it has, in any case. What was posted
    // until then is forgotten, and what the engine still tells of the game is not passed on.
    void CancelPlayGame(); // the way
    void QuitToPlayerHub();

    // The game and room of the last request; none in the player hub.
    std::optional<records::GameInfo> gameInfo;
    std::optional<records::PlayerHubRoomInfo> roomInfo;
    stage::OptText GameID() const { return gameInfo ? gameInfo->id : std::nullopt; }
    stage::OptText roomID() const { return roomInfo ? roomInfo->roomID : std::nullopt; }
    bool isReconnect = false; // the next game to prepare was left by accident
    bool isPrepareMainCity = false, isPlayMainCity = false;

    // Raised for the engine's events.
#define EVENT(code, Class, Base, handler) stage::Event<const Class&> handler;
    SANDBOX_EVENTS(EVENT)
#undef EVENT
    void OnPlayGameCallback(int result, int arg2, const stage::OptText& gameId);

    // What the app's screens need of the engine, and what it answers them.
    static void OnTryLogin(const stage::OptText& jwtToken, const stage::OptText& account,
                           const records::DisplayUserInfo& userInfo);
    static void OnLogout();
    void OnSetNickname(const stage::OptText& nickname) const;
    static bool ShouldShowGender();
    static void CallGetSuitList();
    stage::Event<const stage::OptText& /*json*/, bool /*result*/> suitListEvent;
    static void OnUploadSuitList(const stage::OptText& jsonData);
    stage::Event<bool /*success*/> uploadAvatarResultEvent;
    stage::Event<> avatarPictureUploaded; // of the body
    // Of the head when type is 0, else of the body.
    static void onUploadSnapshot(const stage::Asset<stage::RenderTarget>& picture, int type);
    static void onGetAvatarStringCallBack(const stage::OptText& data);
    static void onGetParticleStringCallBack(const stage::OptText& data);
    stage::Event<int /*result*/, const stage::OptText& /*info*/> loginMirelEvent;
    void OnLoginCallback(int result, const stage::OptText& info) { loginMirelEvent(result, info); }
    stage::Event<const stage::OptText& /*server configuration*/> serverConfigEvent;
    void OnServerConfigCallback(const stage::OptText& serverConfig) { serverConfigEvent(serverConfig); }
    static std::string RoomSvrVersion();
    static stage::Ref<stage::Camera> EditCamera();

    // Pictures that the engine has asked for, with the number of its request. Sizes and offsets are parts of the
    // screen, but for the last one, which counts pixels. Run them here.
    using Object = stage::Ref<stage::SceneObject>;
    static stage::Routine<> TakeScreenCapture(int taskId, stage::Vector2 size, stage::Vector2 offset,
                                              bool eliminateBtn);
    stage::Event<bool> menuButtonMayShow; // it is left out of some pictures
    static stage::Routine<> TakeShotDesignatedNode(int taskId, stage::Vector2 size, stage::Vector2 offset,
                                                   std::vector<Object> gameObjs, Object camera, bool withSkyBox);
    static stage::Routine<> TakeShotNodeWithPixelSize(int taskId, stage::Vector2 size, std::vector<Object> gameObjs,
                                                      Object camera);
    // A part of what the camera sees fills all of its picture.
    static void SetScissorRect(const stage::Ref<stage::Camera>& camera, const stage::Rect& part);

    // The host shell knows its dialogs by code.
    static void ShowNativeDialog(const stage::OptText& code);

private:
    static void HandleFilesInStreamingAssets();
    void InitReporter();
    static void logArguments(std::string_view prefix);
    void setLoadedDLL(bool loaded);

    void collectInputs();
    void UpdateCameraSize();
    void UpdateInputs();
    void UpdateCameraRotation();
    void UpdateNotchScreen();
    bool ignoreInput() const;
    void MouseScreenCheck();

    void leaveGame(void (*tellEngine)());
    void tellLeft();
    void forgetRequests();
    bool isNews(eEventType type, const stage::OptText& gameID);
    bool isOfLateGame(eEventType type, const stage::OptText& gameID);
    void performRequest();
    void OnPostStartGame();
    void OnPostPrepareGame();
    void OnPostPlayGame();
    void OnPostLANReconnectPlayGame();
    void OnPostLoadGame();

    std::recursive_mutex lockObj; // held for each step
    bool m_isLoadedDLL = false;
    bool m_mirelHasFocus = false;
    std::optional<IdeObject> m_ideManager;

    std::vector<std::function<void()>> sandboxAction;
    std::optional<stage::Quaternion> targetCameraRotation; // not sent yet
    stage::Int2 screenSize;                                // sent last
    std::vector<native::sTouch> touches;                   // of this frame
    native::sGyroscope inputGyroscope{};
    bool sandboxGyroscopeEnable = false;
    bool m_mouseInScreen = false;
    float m_wheel = 0; // notches that are not whole yet, as of touch pads

    bool m_postStartGame = false, m_postPrepareGame = false, m_postPlayGameWithRoom = false;
    bool m_postPlayGameSingle = false, m_postLoadGame = false, m_postLANReconnectPlayGame = false;
    bool m_gameStarted = false;
    bool singlePlayer = false;
    bool m_justAsked = false;            // in this step, so the engine's word of leaving is about what it had before
    stage::OptText m_game;               // that the engine has, by its id; none as long as nobody has named it
    std::optional<double> m_leavesUntil; // while the engine leaves a game: when it must have, in the time of frames
    std::vector<stage::OptText> m_lateGames; // that it had not left by then, and has still to tell of
};

} // namespace host
