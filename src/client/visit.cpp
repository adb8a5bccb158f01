/*
 * Lets a guest play one world or a tour and saves pictures and sound of it. visit hooks callbacks
 * to the guest, starts him and hands over to runFrames, which drives the app until he is done, has
 * failed or the user stops it. With options.build there is no guest: lookAtMap runs some frames
 * and takes a picture. The callbacks refer to visit's own variables, so they may be called only
 * until it returns.
 */
#include "client/visit.h"
#include "client/demo/guest.h"
#include "graphics/path_tracing/camera_based_render.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/app.h"
#include "stage/sound/scene_sound.h"

namespace client {
namespace {

// The game stands still meanwhile, and all its lights shine: bakes leave out those that are only drawn.
stage::Ref<PathTracing::CameraBasedRender> traceLastPicture() {
    using BakeType = stage::LightAdditionalData::BakeType;
    stage::platform().clock.scale = 0;
    for (const auto& light : stage::findComponents<stage::LightAdditionalData>())
        if (light->bakeType == BakeType::realtime) light->bakeType = BakeType::mixed;
    const auto tracer = stage::newObject("Path tracer")->add<PathTracing::CameraBasedRender>();
    tracer->MaxBounces = 4;
    tracer->SamplePerPixel = 32;
    return tracer;
}

void savePicture(const std::string& file, const Say& say) {
    stage::writeFile(file, stage::toPng(*stage::captureScreen()));
    say("picture: " + file);
}

// Answers why nothing was played; empty when it was, or when the user did not want to wait for it.
std::string runFrames(stage::App& app, const Guest& guest, const Options& options, const Say& say) {
    Frames frames(app, options, guest.phone);
    std::string failure;
    stage::Ref<PathTracing::CameraBasedRender> tracer;
    for (std::int32_t frame = 1; !app.ended(); ++frame) {
        bool seen = options.frames ? frame >= *options.frames : guest.done();
        if (seen && guest.plays() && options.traced) {
            // From here on the app waits for the tracer: with options.frames at 100, frame 100
            // starts it, and later frames go on until it has finished.
            if (!tracer) tracer = traceLastPicture();
            seen = tracer->finished();
            if (const int rays = tracer->samples(); rays > 0 && rays % 4 == 0) // each frame adds one
                say(stage::format("{0} of {1} rays are traced for each pixel", rays, tracer->SamplePerPixel));
        }
        // Asked before the frame runs, so wait and next are still called in this pass. A failure
        // found below ends the app one pass later.
        if (Frames::stopped() || !failure.empty() || seen) app.quit();
        frames.wait();
        frames.next();
        if (!app.ended()) failure = guest.failure();
    }
    // A stop by the user hides even a failure of the guest, so visit goes on to save what there
    // is.
    if (Frames::stopped()) return {};
    return failure.empty() && !frames.played() ? "these were too few frames" : failure;
}

// The guest does not build: he looks at what there is.
void lookAtMap(stage::App& app, const stage::Ref<HostShell>& phone, const Options& options, const Say& say) {
    Frames frames(app, options, phone);
    // Without options.frames, left falls from 60 to 1: the 60th frame asks to quit. Zero or less
    // asks after the first.
    for (std::int32_t left = options.frames.value_or(60); !app.ended(); --left) {
        frames.wait();
        frames.next();
        if (left <= 1 || Frames::stopped()) app.quit();
    }
    savePicture(options.picture, say);
}

} // namespace

void visit(stage::App& app, const stage::Ref<HostShell>& phone, const Options& options, const Say& say) {
    if (options.build) return lookAtMap(app, phone, options, say);
    const auto guest = stage::newObject("Guest")->add<Guest>();
    guest->object()->staysLoaded = true;
    guest->phone = phone;
    bool sawAnything = false;
    guest->reached.add([&](const std::string& station) {
        sawAnything = true;
        say(station);
    });
    if (options.tour.empty()) {
        guest->play(options.world);
    } else {
        // The count lives in the callback, so the first picture of "x" is 01-x.png. An error while
        // saving goes to giveUp instead of up through the guest's callers.
        guest->saw.add([&, number = 0](const std::string& what) mutable {
            try {
                savePicture(stage::format("{0}/{1:00}-{2}.png", options.tour, ++number, what), say);
            } catch (const stage::Error& error) { guest->giveUp(error.what()); }
        });
        guest->meetsOthers = options.tool.empty();
        guest->playAll();
    }
    const auto sound = options.sound.empty() ? nullptr : std::make_shared<stage::WavFile>(options.sound);
    stage::soundSystem().mixer.setSink(sound);
    if (sound) settings::setting().SoundState = true; // whatever the player has chosen for himself

    const std::string failure = runFrames(app, *guest, options, say);
    const std::string whole = options.tour.empty() ? "The world \"" + options.world + "\"" : "The tour";
    // Thrown before the last picture is saved and the sound finished.
    if (!failure.empty()) throw stage::Error(whole + " was not played: " + failure + ".");

    if (sawAnything && !options.picture.empty()) savePicture(options.picture, say);
    if (!sound) return;
    sound->finish();
    say("sound: " + options.sound);
}

} // namespace client
