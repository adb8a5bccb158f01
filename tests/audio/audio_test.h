// A client that hears what the stand-in engine sends: its sources and listeners.
#pragma once
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "audio/start.h"
#include "audio/vorko_fmod_audio_manager.h"
#include "native/engine/builders/entity.h"
#include "native/engine/builders/sound.h"
#include "stage/sound/sounds.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

using Kind = audio::BGMControllCommand;
using When = audio::BGMControlCommandCondition;
using Track = audio::BGMTrackIndex;

// event() unpacks this by position, so the order of the three fields matters. The defaults let a
// test write {Kind::Return} alone.
struct Command {
    Kind kind;
    const char* parameters = "";
    Track track = Track::Default;
};

// Tests give a source its commands, fire "go", step some frames and then read the log, the tracks
// or the sounds.
class AudioTest : public SoundTest {
protected:
    AudioTest() {
        audio::startAudio(app);
        audio::BGMControlMgr::CreateBGMControlMgr();
        step(); // commands run from the second frame on
        // What starting up wrote must not count among the lines of a test.
        log.lines.clear();
    }

    // A source that does this when the event "go" reaches it.
    struct Source {
        void* entity;
        stage::Ref<audio::BGMController_VORKO> controller;
    };
    Source addSource(std::vector<standin::AudioCommandEvent> events = {}, const char* name = "source") {
        void* const entity = standin::createEntity(engine, engine::kType_cAudioSource, name);
        standin::addComponent(engine, entity, engine::kType_sObjectDataComponent);
        // Set before the controller is made, so that the object is already active then.
        engine->set(engine->get(entity, "_sObjectDataComponent").as<void*>(), "_active", true);
        call.createFmodController(api, entity, 0);
        update(entity, std::move(events));
        const auto object = host().findFModController(engine::cGameEntity(entity));
        return {entity, object->component<audio::BGMController_VORKO>()};
    }
    // Tests call it again on a living source to hand it another list of commands.
    void update(void* entity, std::vector<standin::AudioCommandEvent> events, int maxDistance = 0) {
        void* const group = standin::createAudioCommandGroup(engine, {"", 0, maxDistance, std::move(events)});
        call.updateFmodController(api, entity, group);
    }
    static standin::AudioCommandEvent event(When when, std::initializer_list<Command> commands, const char* name = "") {
        standin::AudioCommandEvent event{int(when), name};
        // The engine's side takes plain numbers, hence the casts of kind, track and condition.
        for (const auto& [kind, parameters, track] : commands)
            event.commands.push_back({int(kind), parameters, int(track)});
        return event;
    }
    static standin::AudioCommandEvent onGo(std::initializer_list<Command> commands) {
        return event(When::OnCustomEvent, commands, "go");
    }
    // Names no source, so whichever living one listens for "go" answers.
    void go() { hostCall.fireFmodEvent(api, "go"); }
    // What the commands write to the log, in one frame or several.
    std::vector<std::string> run(std::initializer_list<Command> commands, int frames = 1) {
        const Source source = addSource({onGo(commands)});
        // Cleared after the source is made, so only lines from the event onwards are returned.
        log.lines.clear();
        go();
        step(frames);
        // Were it left, the next go() would run these commands again. What they started on a track
        // plays on, and later runs build on that.
        call.removeFmodController(api, engine->get(source.entity, "guid").as<engine::sGuid>());
        return log.lines;
    }

    static audio::VorkoFModAudioManager& host() { return *audio::VorkoFModAudioManager::Instance(); }
    static audio::BGMControlMgr& manager() { return *audio::BGMControlMgr::Instance(); }
    static audio::BGMTrack& track(Track index) { return *manager().GetBGMTrackInstance(index); }
    static std::string playing(Track index) {
        std::string path;
        stage::SoundEvent event;
        // With nothing playing, event stays unset and the path comes back empty.
        if (track(index).IsPlaying()) track(index).GetBGMEventInstance().event(event);
        event.path(path);
        return path;
    }
    // Sounds of the event that are there.
    static std::size_t sounds(const char* path) {
        // Counts over the whole scene, whichever track or source started them.
        std::vector<stage::SoundInstance> instances;
        stage::sceneSound().event(path).instances(instances);
        return instances.size();
    }

    // Must stay above call and hostCall: members are built in this order, and both refer into its
    // callbacks.
    TestEngine engine;
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    const standin::ssMirelApiCallbacks& hostCall = engine->callbacks().ssMirelApi;
    void* const api = nullptr; // the caller is of no matter here
    LogRecorder log;
};
