// Above the order pad: a photo for the phone's album, and an order for its microphone.
#include "native/engine/builders/controls.h"
#include "native/engine/object.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

constexpr int photo = 1;

void takePhoto() {
    callbacks().sMirelRenderApi.screenCapture(renderApi(*standinControl()), photo, {1, 1}, {0, 0}, true);
}

void savePhoto(const Arguments& capture) {
    const auto* const png = capture[1].as<const unsigned char*>();
    if (capture[0].as<int>() != photo || !png) return;
    postCall([content = Bytes(png, png + capture[2].as<int>())]() mutable {
        callbacks().sMirelRenderApi.save2Album(renderApi(*standinControl()), photo, content.data(), int(content.size()),
                                               "Beach Kiosk.png");
    });
}

std::string replyTo(const std::string& outcome) {
    if (outcome == "ok") return "It is in your album!";
    return outcome == "refused" ? "No photo, then." : "Your album took no photo.";
}

// What the kiosk says. Whoever is still to answer it may do so after the game.
struct Voice {
    std::function<void(const std::string&)> say;
    bool listens = false;
    double patience = 0; // in seconds
};

// Nobody tells a game whether the player allows it to hear him: it looks again in each step, and goes on without him
// after a while. He may still say yes.
void listen(const std::shared_ptr<Voice>& voice) {
    voice->listens = !callbacks().ssMirelApi.hasMicrophonePermission(hostApi());
    if (!voice->listens) return voice->say("I am all ears!");
    const double before = std::exchange(voice->patience, voice->patience - secondsOfFrame(*standinControl()));
    if (before > 0 && voice->patience <= 0) voice->say("Then tap what you like!");
    postCall([weak = std::weak_ptr(voice)] {
        if (const auto present = weak.lock()) listen(present);
    });
}

} // namespace

void phoneWishes(World& world, const Thing& page, std::function<void(const std::string&)> say) {
    const auto voice = std::make_shared<Voice>(std::move(say));
    world.engine().set(nullptr, "screenCaptureCallback", [](const Arguments& capture) {
        savePhoto(capture);
        return Value();
    });
    world.engine().set(nullptr, "photoSaved", [weak = std::weak_ptr(voice)](const Arguments& news) {
        if (const auto present = weak.lock()) present->say(replyTo(news[0].as<std::string>()));
        return Value();
    });
    button(world, page, {810, 990, 380, 80}, "Take a photo", rgb(0x2f8f9d)).set("onClick", [](const Arguments&) {
        takePhoto();
        return Value();
    });
    button(world, page, {1210, 990, 380, 80}, "Order aloud", rgb(0xf2785c)).set("onClick", [voice](const Arguments&) {
        constexpr double patience = 6;
        callbacks().ssMirelApi.requireMicrophonePermission(hostApi());
        voice->say("May I hear you?");
        voice->patience = patience;
        if (!voice->listens) listen(voice);
        return Value();
    });
}

} // namespace standin
