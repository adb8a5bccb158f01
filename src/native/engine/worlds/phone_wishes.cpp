// Above the order pad: a photo for the phone's album, and an order for its microphone.
#include "native/engine/builders/controls.h"
#include "native/engine/object.h"
#include "native/engine/worlds/worlds.h"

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

} // namespace

void phoneWishes(World& world, const Thing& page, std::function<void(const std::string&)> say) {
    // Whoever is still to answer may do so after the game.
    const auto speaker = std::make_shared<std::function<void(const std::string&)>>(std::move(say));
    world.engine().set(nullptr, "screenCaptureCallback", [](const Arguments& capture) {
        savePhoto(capture);
        return Value();
    });
    world.engine().set(nullptr, "photoSaved", [weak = std::weak_ptr(speaker)](const Arguments& news) {
        if (const auto present = weak.lock()) (*present)(replyTo(news[0].as<std::string>()));
        return Value();
    });
    button(world, page, {860, 990, 380, 80}, "Take a photo", rgb(0x2f8f9d)).set("onClick", [speaker](const Arguments&) {
        takePhoto();
        return Value();
    });
    button(world, page, {1260, 990, 380, 80}, "Order aloud", rgb(0xf2785c)).set("onClick", [speaker](const Arguments&) {
        const auto& our = callbacks().ssMirelApi;
        const bool hears = our.hasMicrophonePermission(hostApi());
        if (!hears) our.requireMicrophonePermission(hostApi());
        (*speaker)(hears ? "I am all ears!" : "May I hear you?");
        return Value();
    });
}

} // namespace standin
