// What the engine asks of its host: steps of its own frame, the life of a game, focus, what is felt, and messages.
#pragma once
#include "bridge/callback.h"
#include "stage/core/ref.h"

namespace stage {
class SceneObject;
}

namespace host {

struct HostCallbacks {
    // The engine's own frame.
    static void mirelUpdate();
    static void mirelLateUpdate();
    static void enableSandboxUpdate(bool enable);
    static void setFocus(bool _focus);
    static bool isFocused();

    // The life of a game.
    static void startGame();
    static void stopGame();
    static void pauseGame();
    static void resumeGame();
    static void separateGame();
    static void returnGame();
    static void removeTeleportImage();
    static void cleanupMemory();
    static void enableRenderUpdate(bool enable); // of the player's camera

    // The editor.
    static void ssIdeClosed(bool closed);
    static constexpr engine::Ignored ExportSelectedToFbx{}, updateSelectedMonitorByGuid{};
    static void updateUiFocus(int platformId, bool focus); // gives a widget the player's keys, or takes them

    // What is heard and felt.
    static int hasMicrophonePermission();
    static void requireMicrophonePermission();
    static void playEmphasis(float amplitude, float frequency);
    static void playConstant(float amplitude, float frequency, float duration); // seconds

    static void receiveFlatBuffer(const unsigned char* bufferPointer, unsigned size);
    static constexpr engine::Ignored openPlayerCloset{}, UWALogIntValue{}, UWALogFloatValue{};

    // Not called by the engine.
    static void setTargetFrameRate(int frameRate);
    static int getTargetFrameRate();
    static std::string getSystemLanguage();                                  // "zh"
    static stage::Ref<stage::SceneObject> IntPtrtoGameObject(void* pointer); // what is shown of an entity, or none
};

void serveHostCallbacks();
void serveCaptures();

} // namespace host
