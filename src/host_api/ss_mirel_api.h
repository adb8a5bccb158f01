// The engine's general calls: a game's life, the editor's modes, sound, voice, touch, and messages. A function here
// serves the callback of its name; a callback without one waits for its feature.
#pragma once
#include "bridge/callback.h"
#include "stage/core/ref.h"

namespace stage {
class SceneObject;
}

namespace host_api {

using engine::Text;

struct ssMirelApi {
    // The engine's own frame.
    static void mirelUpdate();
    static void mirelLateUpdate();
    static void enableSandboxUpdate(bool enable);
    static void setFocus(bool _focus);

    // The life of a game.
    static void startGame();
    static void stopGame();
    static void pauseGame();
    static void resumeGame();
    static void separateGame();
    static void returnGame();
    static void QuitGame(); // the player wants to leave
    static void reenterGame();
    static void prepareTeleporting(Text gameId, Text assetId, Text commonAssetId, Text homeSteadId, Text businessToken);
    static void removeTeleportImage();
    static void cleanupMemory();
    static bool isFocused();
    static void enableRenderUpdate(bool enable); // of the player's camera
    // Not called by the engine.
    static void setTargetFrameRate(int frameRate);
    static int getTargetFrameRate();
    static stage::Ref<stage::SceneObject> IntPtrtoGameObject(void* pointer); // what is shown of an entity, or none

    // The editor.
    static void ssIdeClosed(bool closed);
    static constexpr engine::Ignored ExportSelectedToFbx{}, updateSelectedMonitorByGuid{};
    static void updateUiFocus(int platformId, bool focus); // gives a widget the player's keys, or takes them

    // What is heard and felt.
    static int hasMicrophonePermission();
    static void requireMicrophonePermission();
    static void playEmphasis(float amplitude, float frequency);
    static void playConstant(float amplitude, float frequency, float duration); // seconds

    // The menu of the running game.
    static void triggerMenu();
    static void triggerMenuButton(bool _active);
    static void isShowSystemBar(bool isShow);

    // Messages, reports and displays.
    static void receiveFlatBuffer(const unsigned char* bufferPointer, unsigned size);
    static void engineMessageToNative(Text msg, Text messageInfo);
    static void showPlayerCard(Text userId);
    static constexpr engine::Ignored openPlayerCloset{}, UWALogIntValue{}, UWALogFloatValue{};
    // Not called by the engine.
    static void reportJson(Text eventKey, Text eventJson);
    static std::string getSystemLanguage(); // "zh"
};

} // namespace host_api
