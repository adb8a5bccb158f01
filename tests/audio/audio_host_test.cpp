// What the engine's calls make of its entities, banks and events.
#include "audio/audio_manager.h"
#include "audio/tfmod_anim_sound_writer.h"
#include "audio_test.h"
#include "settings/runtime_value.h"
#include "stage/scene/scenes.h"
#include "stage/sound/sound_components.h"
#include "support/heard_sound.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using enum Track;

namespace {

// Adds to the audio fixture what these tests need to act as the engine: the guid by which a source
// is addressed, the master volume as the mixer has it, and events with a sender and parameters.
class AudioHost : public AudioTest {
protected:
    static constexpr const char *hi = "3 [BGMControlMgr]Log:hi", *start = "3 event:/Click Start 1";

    engine::sGuid guid(const Source& source) { return engine->get(source.entity, "guid").as<engine::sGuid>(); }
    static float masterVolume() {
        // Starts at a value that no test expects, so a read that writes nothing is noticed.
        float volume = -1;
        stage::sceneSound().bus("bus:/").volume(volume);
        return volume;
    }
    void fire(const char* name, const engine::sGuid& sender,
              const std::vector<standin::AudioEventParameter>& content = {}) {
        hostCall.fireFmodEventWithParam(api, standin::createAudioEvent(engine, name, sender, content));
    }
};

} // namespace

TEST_F(AudioHost, EntitiesSoundWhenSomethingHappensToThem) {
    // The three entries cover the life of a source: one command when it starts, one in each update
    // and one when it is destroyed.
    const Source source = addSource({event(When::ObjectStart, {{Kind::PlayBGM, "event:/Song", Self}}),
                                     event(When::ObjectDestroy, {{Kind::Log, "hi"}}),
                                     event(When::Update, {{Kind::SetLocalKey, "Param 1;LocalKey local.u;"}})});
    step(2);
    EXPECT_TRUE(source.controller->GetBGMTrack()->IsPlaying());
    EXPECT_EQ(playing(Self), ""); // the manager's is another one
    EXPECT_EQ(source.controller->GetLocalKey("local.u").toText(), "1");
    const auto sound = source.controller->GetBGMTrack()->GetBGMEventInstance();
    // From here on only what the removal causes is logged.
    log.lines.clear();
    // The destroy entry still has to run, once, although the controller and its sound are gone
    // afterwards.
    call.removeFmodController(api, guid(source));
    step(10);
    EXPECT_FALSE(source.controller);
    EXPECT_FALSE(sound);
    EXPECT_THAT(log.lines, ElementsAre(hi));
}

TEST_F(AudioHost, EventsReachAControllerOnce) {
    const Source source = addSource();
    const auto answer = onGo({{Kind::PlayBGM, "event:/Click", BGM}});
    // The same source is updated three times with the same pair of entries. An update has to
    // replace the entries and the registration; if it added to them, the event would be answered
    // several times.
    for (int i = 0; i < 3; ++i) update(source.entity, {answer, answer});
    // Gives the lines that the last event caused and then stops the music, since a track that
    // still plays would not start again at the next event. The lines of the stopping are dropped.
    const auto heard = [&] {
        step();
        const auto lines = std::exchange(log.lines, {});
        run({{Kind::StopBGM, "", BGM}});
        log.lines.clear();
        return lines;
    };
    go();
    EXPECT_THAT(heard(), ElementsAre(start)); // the second entry finds it playing
    // The guid says who is meant: that of the source reaches it, an empty one reaches it as well,
    // and a foreign one does not.
    fire("go", guid(source));
    EXPECT_THAT(heard(), ElementsAre(start));
    fire("go", {});
    EXPECT_THAT(heard(), ElementsAre(start));
    fire("go", {1, 2, 3, 4});
    EXPECT_THAT(heard(), IsEmpty());

    // An inactive controller stays registered but does not answer.
    source.controller->object()->setActive(false);
    go();
    EXPECT_THAT(heard(), IsEmpty());
    source.controller->object()->setActive(true);
    call.removeFmodController(api, guid(source));
    // The removed controller has taken its own listener away. Whoever adds a permanent one has to
    // raise this number.
    EXPECT_EQ(manager().customEventHandler.listeners(), 16); // those that are always there
}

TEST_F(AudioHost, EventsBringTheirParameters) {
    const Source source = addSource({onGo({})});
    // Puts the four keys into one text with a space behind each, so a key without a value shows as
    // a second space in a row.
    const auto keys = [&] {
        std::string text;
        for (const char* number : {"", "1", "2", "3"})
            text += source.controller->GetLocalKey(std::string("local.CustomEventParam") + number).toText() + " ";
        return text;
    };
    fire("go", guid(source), {1, 2.5f, "three"});
    EXPECT_EQ(keys(), "1 2.5 three  ");
    fire("go", guid(source), {1, 2, 3, 4});
    // With four values the order is not that of the event: the first has the key without a number,
    // the second and third go to 2 and 3, and the fourth to 1. With three values, the second went
    // to 1 and the third to 2.
    EXPECT_EQ(keys(), "1 4 2 3 ");
    // A text of a million characters is not taken over, and the keys keep the values of the event
    // before.
    const std::string endless(1'000'000, 'x');
    fire("go", guid(source), {endless.c_str()});
    EXPECT_EQ(keys(), "1 4 2 3 ") << "which would be copied and compared in each command";
}

TEST_F(AudioHost, AnEventMayAnswerAtOnce) {
    const Source source = addSource();
    const auto entry = std::make_shared<audio::BGMCmcEntry>(When::OnCustomEvent);
    entry->CustomEventName = "ask";
    // With this the commands run inside FireEvent, so the value of Return comes back from the call
    // itself and no step is needed.
    entry->directProcess = true;
    entry->Cmds = {std::make_shared<audio::BGMCmcEntry::Command>(Kind::Return, "42", 0.f, Self)};
    // The entries are set directly on the controller, so it has to be registered and initialised
    // again before it knows the new event.
    source.controller->GameObjectCmdList = {entry};
    source.controller->RegisterController();
    source.controller->reInit();
    EXPECT_EQ(source.controller->customEventHandler.FireEvent({"ask"}).toText(), "42");
}

TEST_F(AudioHost, ABadParameterSilencesOneControllerOnly) {
    addSource({onGo({{Kind::Log, "Param x;Colour red;"}})});
    addSource({onGo({{Kind::Log, "hi"}})});
    log.lines.clear();
    go();
    step();
    // Asks only that the line is among the others, since the first controller may log something
    // about its bad parameter.
    EXPECT_THAT(log.lines, Contains(hi));
}

TEST_F(AudioHost, DistanceToTheListenerCounts) {
    void* const ear = standin::createEntity(engine, engine::kType_cAudioListener, "ear");
    standin::addComponent(engine, ear, engine::kType_sObjectDataComponent);
    engine->set(engine->get(ear, "_sObjectDataComponent").as<void*>(), "_active", true);
    call.createFmodListener(api, ear);
    const Source source = addSource();
    // The source lies at the origin, and the 10 is the distance at which inside turns into
    // outside.
    update(source.entity,
           {event(When::OnInsideMaxDistance, {{Kind::Log, "near"}}),
            event(When::OnOutsideMaxDistance, {{Kind::Log, "far"}})},
           10);
    // Moves the listener along x and gives the lines that this caused. They are taken out, so each
    // call starts with an empty log.
    const auto at = [&](float x) {
        call.updateAudioListenerTransform(api, ear, {x, 0, 0}, {0, 0, 0, 1});
        step(2);
        return std::exchange(log.lines, {});
    };
    // Only brings the listener to a known place outside, so what it logs is not looked at.
    at(50);
    // The entries answer to a crossing and not to a place: 9 is a way in, 5 is still inside and
    // gives nothing, and 10 is already outside, so the limit itself does not belong to the inside.
    EXPECT_THAT(at(9), ElementsAre("3 [BGMControlMgr]Log:near"));
    EXPECT_THAT(at(5), IsEmpty());
    EXPECT_THAT(at(10), ElementsAre("3 [BGMControlMgr]Log:far"));
    call.removeFmodListener(api, engine->get(ear, "guid").as<engine::sGuid>());
    EXPECT_THAT(stage::SoundListener::all(), IsEmpty());
}

// A brook is a row of sources of one name: the player hears the nearest, at the side where it is.
TEST_F(AudioHost, ABrookIsHeardFromItsNearestPlace) {
    stage::sceneSound().loadBank("Master");
    const auto ear = stage::newObject("ear");
    ear->add<stage::SoundListener>();
    // Takes the place of the loudspeakers and keeps the mixed samples, so the test can measure
    // what a player would hear.
    const auto memory = std::make_shared<SoundMemory>();
    stage::soundSystem().mixer.setSink(memory);
    // Gives the loudness of left and right at a place. The first 200 steps let the sound follow
    // the listener, and their samples are thrown away so that the move does not count.
    const auto hear = [&](stage::Vector3 place) {
        ear->setPosition(place);
        step(200); // it catches up
        memory->stereo.clear();
        step(200); // its whole sound
        std::array<double, 2> loudness{};
        // Samples alternate between left and right, so the remainder by 2 picks the side. The
        // squares are summed as a mean power, and the 1e4 only makes the numbers handier. Without
        // samples both sides stay 0.
        for (std::size_t i = 0; i < memory->stereo.size(); ++i)
            loudness[i % 2] += std::pow(memory->stereo[i], 2) / double(memory->stereo.size()) * 1e4;
        return loudness;
    };

    // The listener has to stand at the far end before the sources exist, because the brook is
    // expected there from its first moment.
    ear->setPosition({2, 0, 30});
    std::vector<Source> places;
    for (const float z : {0.f, 10.f, 20.f, 30.f}) {
        places.push_back(addSource({event(When::ObjectStart, {{Kind::SetClosetGameObject,
                                                               "SetObject brook;ClosetGOTag brook;ClosetType closet;"
                                                               "PrefabKey brook;"}})},
                                   "brook"));
        places.back().controller->object()->setPosition({0, 0, z});
    }
    // Has another name and stands nearer to the listener's path at x = 3 than the brook does, so
    // it would draw the sound away if names were not compared.
    addSource({}, "mill").controller->object()->setPosition({3, 0, 20});
    step(2);
    const auto brook = manager().findClosetGO("brook");
    ASSERT_TRUE(brook);
    EXPECT_NEAR(brook->position().z, 30, 1e-3) << "from the beginning";

    // The listener stands at x = 3 and the row at x = 0, so the water is on the left.
    const auto [left, right] = hear({3, 0, 30});
    EXPECT_GT(left, 2 * right);
    const auto further = hear({3, 0, 10});
    EXPECT_NEAR(further[0], left, left / 10) << "as loud as before";
    // On the other bank, at the same distance of 3, the two sides change places.
    const auto across = hear({-3, 0, 0});
    EXPECT_NEAR(across[1], left, left / 10);
    EXPECT_NEAR(across[0], right, left / 10);
    // At 50 the brook is out of reach and has to be silent, not just faint.
    EXPECT_EQ(hear({50, 0, 0})[0], 0);

    for (const Source& place : places) place.controller->object()->setActive(false);
    EXPECT_EQ(hear({1, 0, 0})[0], 0) << "it has run dry";
    places[0].controller->object()->setActive(true);
    // The listener is now 1 away from the only active place instead of 3, so it has to be louder
    // than the first measurement.
    EXPECT_GT(hear({1, 0, 0})[0], left);
    host().endGame();
    // The end of the game destroys the shared object, and the reference to it becomes empty.
    EXPECT_FALSE(brook);
    EXPECT_EQ(hear({1, 0, 0})[0], 0);
}

// One wrong number would silence all games to come.
TEST_F(AudioHost, VolumesThatAreNoNumberChangeNothing) {
    stage::sceneSound().loadBank("Master");
    // The first round sets 0.5. The two after it offer values that have to be refused, so 0.5 is
    // expected in each round.
    for (const float volume : {0.5f, std::nanf(""), std::numeric_limits<float>::infinity()}) {
        call.setAudioVolume(api, volume);
        // Muting and unmuting sets the volume anew from the one that was kept, so a bad value that
        // had been stored would show here.
        call.setAudioMuteMode(api, true);
        call.setAudioMuteMode(api, false);
        EXPECT_EQ(masterVolume(), 0.5f) << volume;
        for (const char* const group : {"vca:/Music", "vca:/SFX", "vca:/Voice"}) {
            call.setAudioVcaVolume(api, group, volume);
            float kept = 0;
            stage::sceneSound().group(group).volume(kept);
            EXPECT_EQ(kept, 0.5f) << group << " " << volume;
        }
    }
}

TEST_F(AudioHost, LoudnessSurvivesMutingAndTheBackground) {
    call.setAudioVolume(api, 0.5f);
    EXPECT_EQ(masterVolume(), 0.5f);
    call.setAudioMuteMode(api, true);
    // A volume set while muted is kept but not heard. It comes through once the app is neither
    // muted nor in the background.
    call.setAudioVolume(api, 0.75f);
    EXPECT_EQ(masterVolume(), 0);
    app.setFocused(false);
    step();
    call.setAudioMuteMode(api, false);
    EXPECT_EQ(masterVolume(), 0);
    app.setFocused(true);
    step();
    EXPECT_EQ(masterVolume(), 0.75f);
    // Pause and focus are two separate states. Resuming alone does not bring the sound back,
    // because the focus is still missing.
    app.setPaused(true);
    app.setFocused(false);
    step();
    EXPECT_EQ(masterVolume(), 0);
    app.setPaused(false);
    step();
    EXPECT_EQ(masterVolume(), 0) << "behind the lock screen";
    app.setFocused(true);
    step();
    EXPECT_EQ(masterVolume(), 0.75f);
}

TEST_F(AudioHost, BanksGetNumbersAndTheirVolumes) {
    const auto load = [&](const char* name, std::string_view content) {
        return hostCall.loadBankFromMemory(api, name, stage::asBytes(content).data(), unsigned(content.size()));
    };
    // No bank has this group yet, hence the false, but the volume is remembered and applied when
    // bank b brings the group.
    EXPECT_FALSE(host().setAudioVcaVolume("vca:/Later", 0.25f));
    EXPECT_EQ(load("a", "{}"), 1);
    EXPECT_EQ(load("b", R"({"buses": ["bus:/B"], "groups": [{"path": "vca:/Later", "buses": ["bus:/B"]}]})"), 2);
    float volume = 0;
    stage::sceneSound().group("vca:/Later").volume(volume);
    EXPECT_EQ(volume, 0.25f);
    // A bank that is already loaded keeps its number. After unloading, the same name gets a new
    // one, 3, as numbers are not used twice.
    EXPECT_EQ(load("a", "{}"), 1);
    hostCall.unloadBank(api, "a");
    EXPECT_EQ(load("a", "{}"), 3);
    // A bank that cannot be read gives 0 and uses up no number, so the next good one gets 4.
    EXPECT_EQ(load("broken", "x"), 0);
    EXPECT_EQ(load("broken", "{}"), 4);
    EXPECT_EQ(hostCall.loadBankFromFile(api, "Test"), 5); // the app's own, which stays
    hostCall.unloadBank(api, "Test");
    EXPECT_TRUE(stage::soundSystem().hasBank("Test"));
}

TEST_F(AudioHost, ATypewriterTicksWhileAGameRuns) {
    addSource({event(When::OnCustomEvent, {{Kind::Log, "hi"}}, "tick")});
    const auto writer = stage::newObject("Writer")->add<audio::TFMODAnimSoundWriter>();
    writer->characterAudioEvent = "tick";
    const auto ticks = [&] {
        log.lines.clear();
        for (int i = 0; i < 12; ++i) {
            writer->OnCharacter('x');
            step(); // four of them are a tick
        }
        return log.lines.size();
    };
    // Before a game runs, the letters make no sound.
    EXPECT_EQ(ticks(), 0);
    settings::runtimeValue().setRunning(true);
    // Twelve letters, with a tick for every four, make three.
    EXPECT_EQ(ticks(), 3);
}

TEST_F(AudioHost, PlaysWhatAButtonNames) {
    stage::sceneSound().loadBank("Master");
    addSource({event(When::OnCustomEvent, {{Kind::Log, "hi"}}, "hello")});
    log.lines.clear();
    const struct {
        const char *name, *path;
        std::size_t sounds;
    } table[] = {
        {"event:/Click", "event:/Click", 1},
        {"btn_common", "event:/SFX/UI/btn_common", 1},
        {"", "event:/SFX/UI/btn_common", 1}, // still the last one
        {"hello", "event:/Click", 1},
    };
    for (const auto& [name, path, expected] : table) {
        audio::AudioManager::PlaySound(name);
        EXPECT_EQ(sounds(path), expected) << name;
    }
    step();
    EXPECT_THAT(log.lines, ElementsAre("3 [BGMControlMgr]Log:hi"));
}

// A game may call its events what it likes.
TEST_F(AudioHost, GamesGiveBackTheNamesThatTheyTook) {
    // NumPlus is also the name of an event that the manager answers itself.
    const Source source = addSource({event(When::OnCustomEvent, {{Kind::Log, "mine"}}, "NumPlus")});
    call.removeFmodController(api, guid(source));
    host().endGame();
    // With the game gone the manager's own answer is back: 2 and 3 make 5, which is put into
    // local.b and logged from there.
    EXPECT_THAT(run({{Kind::FireEvent, "Event NumPlus;Param 2;Key1 3;LocalKey local.b;"}, {Kind::Log, "local.b"}}),
                ElementsAre("3 [BGMControlMgr]Log:5"));
}

// Whoever leaves a game from its menu wants to hear the next one.
TEST_F(AudioHost, GamesDoNotSilenceTheNextOne) {
    run({{Kind::StartSnapshot, "snapshot:/Dusk"}}, 5);
    // Left like this on purpose: nothing resumes the music or stops the snapshots except the end
    // of the game.
    run({{Kind::Pause, "bus:/Music"}, {Kind::StartSnapshot, "snapshot:/Quiet"}});
    host().endGame();
    step(2);
    // Starts as true, so a read that writes nothing would fail the test.
    bool isPaused = true;
    stage::sceneSound().bus("bus:/Music").paused(isPaused);
    EXPECT_FALSE(isPaused);
    EXPECT_EQ(sounds("snapshot:/Quiet") + sounds("snapshot:/Dusk"), 0);
}

TEST_F(AudioHost, EndlessSoundsInEveryFrameDoNotHeapUp) {
    addSource({event(When::Update, {{Kind::PlayOneShot, "event:/Song"}})});
    step(100);
    // A hundred steps ask for a hundred sounds, but no more than 32 may live at the same time.
    EXPECT_EQ(sounds("event:/Song"), 32);
}

TEST_F(AudioHost, GamesLeaveNothingBehind) {
    // Counts whatever could pile up: components, children of the manager, living sounds, waiting
    // commands and listeners.
    const auto left = [&] {
        std::size_t living = 0, waiting = 0;
        for (const char* path : {"event:/Song", "event:/Click", "event:/Passing", "snapshot:/Quiet"})
            living += sounds(path);
        for (const Track index : {Default, BGM, Environment, Weather, Voice, Other, Self})
            waiting += track(index).waiting();
        return std::array{stage::findComponents<stage::Component>(true).size(),
                          std::size_t(manager().object()->childCount()), living, waiting,
                          manager().customEventHandler.listeners()};
    };
    // A game that ends in the middle of things: long waits, a snapshot, an occupied track and
    // music that starts only when its source is destroyed.
    const auto play = [&] {
        std::vector<Source> sources;
        for (int i = 0; i < 5; ++i)
            sources.push_back(addSource(
                {event(When::ObjectStart,
                       {{Kind::PlayBGM, "event:/Passing", Self}, {Kind::PlayBGM, "event:/Song", BGM}}),
                 event(When::ObjectDisable,
                       {{Kind::Wait, "Key1 100;Key2 100;"}, {Kind::StartSnapshot, "snapshot:/Quiet"}}),
                 event(When::ObjectStart, {{Kind::FireEvent, "Event StringConcat;Param global.name;Key1 x;GlobalKey "
                                                             "global.name;"},
                                           {Kind::SetClosetGameObject,
                                            "SetObject global.name;ClosetGOTag a;ClosetType closet;PrefabKey a;"}}),
                 event(When::ObjectDestroy, {{Kind::Occupy, "", Voice}, {Kind::PlayBGM, "event:/Song", Voice}}),
                 onGo({{Kind::PlayOneShot, "event:/Click"}, {Kind::SaveBGM, "", BGM}})}));
        step(3);
        go();
        step(3);
        for (const Source& source : sources) {
            // The controller has to be removed first, as its guid is read from the entity that is
            // destroyed next.
            call.removeFmodController(api, guid(source));
            engine->destroy(source.entity);
        }
        host().endGame();
        step(10);
    };
    // The state is taken after two games and not before the first, so things that are made once
    // and then kept do not count as left behind. The eighteen games that follow must add nothing.
    play();
    play();
    const auto after2 = left();
    for (int game = 2; game < 20; ++game) play();
    EXPECT_EQ(left(), after2);
}
