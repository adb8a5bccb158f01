// How commands wait for each other.
#include "audio/fmod_interface.h"
#include "audio_test.h"
#include "support/heard_sound.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using enum Track;

namespace {

// Adds a way to put commands on a track directly, without a source, an event or a controller.
class Tracks : public AudioTest {
protected:
    static constexpr const char* hi = "3 [BGMControlMgr]Log:hi";

    // PrepareCmdDatas() takes no argument and works on what the command holds, so param has to be
    // set before it.
    void enqueue(Kind kind, const char* parameters) {
        const auto command = audio::GetCommandByType(kind);
        command->param = parameters;
        command->PrepareCmdDatas();
        track(Default).EnqueueCmd(command);
    }
};

} // namespace

TEST_F(Tracks, WaitInUnscaledTime) {
    platform.clock.scale = 0;
    // A frame lasts 20 ms, so a wait of 1 second takes 50 frames. With the clock's scale at 0,
    // scaled time would stand still and the line would never come.
    EXPECT_THAT(run({{Kind::Wait, "Key1 1;Key2 1;"}, {Kind::Log, "hi"}}, 50), IsEmpty());
    step(3);
    EXPECT_THAT(log.lines, ElementsAre(hi));
}

TEST_F(Tracks, WaitForASoundThatEnds) {
    EXPECT_THAT(run({{Kind::PlayBGM, "event:/Click"}, {Kind::WaitPreviousBGM}, {Kind::Log, "hi"}}, 4),
                ElementsAre("3 event:/Click Start 1"));
    step(4);
    EXPECT_THAT(log.lines, Contains(hi));
    // The Song goes on without an end, so waiting for it would block the track for good. The wait
    // lets go at once instead.
    EXPECT_THAT(run({{Kind::PlayBGM, "event:/Song"}, {Kind::WaitPreviousBGM}, {Kind::Log, "hi"}}, 2), Contains(hi));
}

TEST_F(Tracks, GoOnAfterAFailure) {
    // A number is no event path, so the first PlayBGM fails. The failure must cost only that
    // command, not the rest of the queue.
    manager().SetGlobalKey("global.number", 3);
    EXPECT_THAT(run({{Kind::PlayBGM, "global.number"}, {Kind::PlayBGM, "event:/Song"}}),
                Contains("3 event:/Song Start 1"));
}

// An event that fires itself takes turns with everything else.
TEST_F(Tracks, ShareTheFrameWithEndlessEvents) {
    // The event is tried both through the queue and with directProcess, as either way could keep a
    // frame from ending.
    for (const bool direct : {false, true}) {
        auto loop = event(When::OnCustomEvent, {{Kind::FireEvent, "Event again;"}}, "again");
        loop.directProcess = direct;
        const Source source = addSource({loop, onGo({{Kind::FireEvent, "Event again;"}})});
        go();
        step(3);
        // The loop has to be still running here, or the two checks below would prove nothing.
        EXPECT_GT(track(Default).waiting(), 0);
        EXPECT_THAT(run({{Kind::Log, "hi", BGM}}), ElementsAre(hi));
        EXPECT_THAT(run({{Kind::Log, "hi"}}, 3), ElementsAre(hi));
        // Removing the source ends the loop, so the second round starts with an empty track.
        call.removeFmodController(api, engine->get(source.entity, "guid").as<engine::sGuid>());
        step(2);
        EXPECT_EQ(track(Default).waiting(), 0);
    }
}

// So do many that fire each other on tracks of their own.
TEST_F(Tracks, ShareTheFrameWithEachOther) {
    // Each firing reaches all 20 sources, and each of them fires again: 20 firings become 400,
    // then 8000. Without a limit neither the frame nor the queues would stay bounded.
    constexpr int count = 20;
    for (int i = 0; i < count; ++i)
        addSource({event(When::OnCustomEvent,
                         {{Kind::Log, "x", Track(100 + i)}, {Kind::FireEvent, "Event go;", Track(100 + i)}}, "go")});
    go();
    for (int frame = 0; frame < 4; ++frame) {
        // The lines are cleared before each step, so the limit holds for a single frame and not
        // for the sum of four.
        log.lines.clear();
        step();
        EXPECT_LT(log.lines.size(), 10'000);
    }
    std::size_t waiting = 0;
    for (int i = 0; i < count; ++i) waiting += track(Track(100 + i)).waiting();
    EXPECT_LE(waiting, 100'000);
    EXPECT_THAT(run({{Kind::Log, "hi", BGM}}), Contains(hi));
}

// Each has a track of its own, and reaches all others.
TEST_F(Tracks, TakeTurnsWhereTheyAreMany) {
    // One round of 300 firings that each reach 300 sources would make 90'000 events, far above the
    // 25'000 that one frame may add to the sequence id.
    constexpr int count = 300;
    for (int i = 0; i < count; ++i) {
        auto loop = event(When::OnCustomEvent, {{Kind::PlayBGM}, {Kind::FireEvent, "Event again;", Self}}, "again");
        loop.directProcess = true;
        addSource({loop});
    }
    hostCall.fireFmodEvent(api, "again");
    step();
    // The id is read after a first frame, so that the loop is in full swing when it is measured.
    const int before = manager().GetSequenceID();
    step();
    EXPECT_LT(manager().GetSequenceID() - before, 25'000);
    EXPECT_THAT(run({{Kind::Log, "hi", BGM}}, 20), Contains(hi));
}

TEST_F(Tracks, DoFewerCommandsThatTakeLonger) {
    // Nothing in this test listens to "none", so firing it costs little more than reading the
    // text, which is made 9'000 characters long.
    std::string conditions = "Event none;Condition global.true==true";
    while (conditions.size() < 9'000) conditions += "|global.true==true";
    manager().SetGlobalKey("global.long", std::string(9'000, 'x'));
    addSource({event(When::OnCustomEvent, {{Kind::Wait, "Key1 99;Key2 99;"}}, "wait")});
    // These waits of 99 seconds outlast the test and fill the Default track, while the loops below
    // run on tracks of their own.
    for (int i = 0; i < 9'000; ++i) hostCall.fireFmodEvent(api, "wait");
    for (int i = 0; i < 100; ++i) addSource({event(When::OnCustomEvent, {{Kind::PlayBGM}}, "all")});
    // Nothing is called "nobody", so the search for that name has to go through all of these
    // objects in vain.
    for (int i = 0; i < 5'000; ++i) stage::newObject("other");
    manager().SetGlobalKey("global.number", 3);
    const struct {
        const char* what;
        Command command;
        bool overrides = false;
    } loops[] = {{"reads a long text", {Kind::FireEvent, conditions.c_str(), Self}},
                 {"reads a long value", {Kind::FireEvent, "Event none;Param global.long;", Self}},
                 {"reads all that waits", {Kind::Log, "x", Self}, true},
                 {"reaches many who do nothing", {Kind::FireEvent, "Event all;", Self}},
                 {"looks for an object", {Kind::DisableObject, "nobody", Self}},
                 {"fails", {Kind::PlayBGM, "global.number", Self}}};
    for (const auto& [what, command, overrides] : loops) {
        // Each round logs "x" around one costly command and then fires itself again, so the number
        // of log lines tells how many rounds fitted into a frame.
        auto loop = event(When::OnCustomEvent,
                          {{Kind::Log, "x", Self}, command, {Kind::FireEvent, "Event again;", Self}}, "again");
        loop.overrideOwnerCmds = overrides;
        const Source source = addSource({loop});
        hostCall.fireFmodEvent(api, "again");
        step();
        // Drops the lines of the first frame, so that only one full frame of the running loop is
        // counted.
        log.lines.clear();
        step();
        // The lower bound shows that the loop still moves on, the upper one that costly commands
        // use up the frame's share sooner than cheap ones.
        EXPECT_GT(log.lines.size(), 10) << what;
        EXPECT_LT(log.lines.size(), 500) << "each " << what;
        call.removeFmodController(api, engine->get(source.entity, "guid").as<engine::sGuid>());
    }
}

TEST_F(Tracks, LeaveRoomForOthersWhileTheyAreStuck) {
    // The release has to come from the source that occupies the track, so both events belong to
    // one source.
    addSource({onGo({{Kind::Occupy}}), event(When::OnCustomEvent, {{Kind::Release}}, "free")});
    go();
    step();
    addSource({event(When::OnCustomEvent, {{Kind::Return}, {Kind::Return}}, "say")});
    // Two commands for each firing make 102'000 for a track that cannot move. The BGM track must
    // still get its turn, and the queue must drain after the release.
    for (int i = 0; i < 51'000; ++i) hostCall.fireFmodEvent(api, "say");
    EXPECT_THAT(run({{Kind::Log, "hi", BGM}}), Contains(hi));
    hostCall.fireFmodEvent(api, "free");
    step(10);
    EXPECT_EQ(track(Default).waiting(), 0);
}

// A source that moves a parameter in each frame, while the music's next piece is due in a minute.
TEST_F(Tracks, WaitWhileOthersAreBusy) {
    run({{Kind::Wait, "Key1 60;Key2 60;"}});
    addSource({event(When::Update, {{Kind::SetBGMParam, "Param Mood;Value 1;", BGM}})});
    // 100 frames are 2 of the 60 seconds, so the wait is still pending. One command left over per
    // frame would bring the queue to 100.
    step(100);
    EXPECT_LT(track(Default).waiting(), 10);
}

TEST_F(Tracks, SwitchEachOtherOffOneAfterTheOther) {
    constexpr int count = 1500;
    // The commands point into these strings, so they must stay where they are while more are
    // added, which a deque guarantees.
    std::deque<std::string> names;
    std::vector<Source> sources;
    for (int i = 0; i < count; ++i) {
        names.push_back(stage::format("s{0}", i + 1));
        sources.push_back(addSource({event(When::ObjectDisable, {{Kind::DisableObject, names.back().c_str(), Self}})}));
        // Source i is named "s" and i, and switches off the next one. The last asks for "s1500",
        // which does not exist, and so the chain ends.
        sources.back().controller->object()->name = stage::format("s{0}", i);
    }
    step();
    sources[0].controller->object()->setActive(false);
    // A single step has to carry the whole chain of 1500, one switching off the next.
    step();
    const auto isOn = [](const Source& source) { return source.controller->object()->active(); };
    EXPECT_TRUE(std::ranges::none_of(sources, isOn));
}

TEST_F(Tracks, BelongToOneControllerForAWhile) {
    // After Occupy the track runs only this source's commands. The wait of 0.1 seconds takes five
    // frames, so "first" appears within the 20 below, while "hi" stays held back until "free" is
    // fired.
    const Source first = addSource({onGo({{Kind::Occupy}, {Kind::Wait, "Key1 0.1;Key2 0.1;"}, {Kind::Log, "first"}}),
                                    event(When::OnCustomEvent, {{Kind::Release}}, "free")});
    addSource({event(When::OnCustomEvent, {{Kind::Log, "hi"}, {Kind::Release}}, "say")});
    go();
    hostCall.fireFmodEvent(api, "say");
    step(20);
    EXPECT_THAT(log.lines, ElementsAre("3 [BGMControlMgr]Log:first"));
    hostCall.fireFmodEvent(api, "free");
    step(2);
    EXPECT_THAT(log.lines, Contains(hi));

    // One that is gone lets go, even if it has only just asked.
    log.lines.clear();
    go();
    hostCall.fireFmodEvent(api, "say");
    // No step lies between go() and the removal, so Occupy is still in the queue when its owner
    // goes. It must not take the track for a controller that no longer exists.
    call.removeFmodController(api, engine->get(first.entity, "guid").as<engine::sGuid>());
    step(20);
    EXPECT_THAT(log.lines, Contains(hi));
    log.lines.clear();
    hostCall.fireFmodEvent(api, "say");
    step(2);
    // Exactly one line shows that the track is free and that nothing from before is left on it.
    EXPECT_THAT(log.lines, ElementsAre(hi));
}

// A jump ends at the JumpEnd with the same name as its start. JumpEnd y does not match x, so it is
// passed over together with both lines that are left out.
TEST_F(Tracks, JumpWhereTheAppSaysSo) {
    enqueue(Kind::JumpStart, "Param x;");
    enqueue(Kind::Log, "Param left out;");
    enqueue(Kind::JumpEnd, "Param y;");
    enqueue(Kind::Log, "Param left out;");
    enqueue(Kind::JumpEnd, "Param x;");
    enqueue(Kind::Log, "Param hi;");
    step();
    EXPECT_THAT(log.lines, ElementsAre("2 Log still not implemented. At GameObject not found", hi));
}

TEST_F(Tracks, WaitWhereTheAppSaysSo) {
    enqueue(Kind::Wait, "Key1 0.1;Key2 0.1;");
    // Nothing has been played on this track, so there is no sound to wait for and the command must
    // not block.
    enqueue(Kind::WaitPreviousBGM, "");
    enqueue(Kind::Log, "Param hi;");
    // The wait of 0.1 seconds takes five frames: after 3 nothing may be logged, after 13 the line
    // must be there.
    step(3);
    EXPECT_THAT(log.lines, IsEmpty());
    step(10);
    EXPECT_THAT(log.lines, ElementsAre("2 Log still not implemented. At GameObject not found", hi));
}

TEST_F(Tracks, GoOnWhereTheyStopped) {
    run({{Kind::PlayBGM, "event:/Song", BGM}}, 20);
    run({{Kind::PlayBGM, "event:/Click", BGM}}, 2);
    run({{Kind::PlayBGM, "Param event:/Song;StartFromLastStop 1;", BGM}});
    // The Song had run for 20 frames of 20 ms when Click replaced it. It goes on from 400 and has
    // since played one more frame, which makes 420.
    EXPECT_EQ(track(BGM).GetTimelinePosition({}), 20 * 20 + 20);
    const auto sound = track(BGM).GetBGMEventInstance();
    // The path differs only in case, so it counts as the same event, and the running sound is
    // kept.
    run({{Kind::PlayBGM, "event:/SONG", BGM}});
    EXPECT_EQ(track(BGM).GetBGMEventInstance(), sound); // it plays already
    run({{Kind::PlayBGM, "Param event:/Song;Restart 1;StartAtTimelinePosition 300;", BGM}});
    // Restart makes the Song begin again although it plays already: 300 from the command and 20
    // for one frame.
    EXPECT_EQ(track(BGM).GetTimelinePosition({}), 320);
    run({{Kind::PlayBGM, "Param event:/Click;ClearLastStop 1;", BGM}});
    run({{Kind::PlayBGM, "Param event:/Song;StartFromLastStop 1;", BGM}});
    // ClearLastStop has made the track forget where the Song stopped, so it starts at 0 and stands
    // at 20 after one frame.
    EXPECT_EQ(track(BGM).GetTimelinePosition({}), 20);
}

TEST_F(Tracks, HavePlayedNothingWhenAGameBegins) {
    // Each of these commands needs something from the past. The first two find nothing to play,
    // the other two find no stop position and start the Song at 0.
    const std::pair<Command, const char*> firsts[] = {
        {{Kind::ReplayBGM, "", BGM}, ""},
        {{Kind::PlayLastBGM, "", BGM}, ""},
        {{Kind::PlayBGM, "Param event:/Song;StartFromLastStop 1;", BGM}, "event:/Song"},
        {{Kind::PlayBGM, "Param event:/Song;StartAtTimelinePosition LastStopTime;", BGM}, "event:/Song"}};
    for (const bool inTheMidst : {true, false})
        for (const auto& [first, plays] : firsts) {
            // Two sounds in a row give the track both a current and a previous one, so there is
            // something that the end of the game must wipe out.
            run({{Kind::PlayBGM, "event:/Passing", BGM}, {Kind::PlayBGM, "event:/Song", BGM}}, 20);
            if (!inTheMidst) run({{Kind::StopBGM, "", BGM}});
            host().endGame();
            run({first});
            EXPECT_EQ(playing(BGM), plays);
            // An empty text begins with a zero character, so *plays tells whether a sound is
            // expected: 20 after its first frame, otherwise 0.
            EXPECT_EQ(track(BGM).GetTimelinePosition({}), *plays ? 20 : 0) << first.parameters;
        }
}

TEST_F(Tracks, PlayInStepWithOthers) {
    // Counts the sounds that exist, whether or not a track still knows them. A replaced one must
    // be gone after ten frames, which leaves one for each track.
    const auto living = [] { return sounds("event:/Song") + sounds("event:/Passing"); };
    run({{Kind::PlayBGM, "event:/Song", BGM}, {Kind::PlayBGM, "event:/Song", Weather}}, 10);
    run({{Kind::PlayBGM, "Param event:/Passing;SyncPlay global.bgmTrack;", Weather}});
    EXPECT_EQ(track(Weather).GetTimelinePosition({}), track(BGM).GetTimelinePosition({}));
    step(10);
    EXPECT_EQ(living(), 2);
    // Here the track follows itself: the new sound takes its position from the one it replaces.
    run({{Kind::PlayBGM, "Param event:/Song;SyncPlay global.weatherTrack;", Weather}});
    EXPECT_EQ(track(Weather).GetTimelinePosition({}), track(BGM).GetTimelinePosition({}));
    step(10);
    EXPECT_EQ(living(), 2);

    // Equal notes that are a part of one apart cancel each other.
    const auto memory = std::make_shared<SoundMemory>();
    stage::soundSystem().mixer.setSink(memory);
    // Four ways to put the Weather sound in step: with the BGM track, with its own track, through
    // PlayLastBGM, and by moving a running instance from outside.
    const std::function<void()> joins[] = {
        [&] { run({{Kind::PlayBGM, "Param event:/Song;Restart 1;SyncPlay global.bgmTrack;", Weather}}); },
        [&] { run({{Kind::PlayBGM, "Param event:/Song;Restart 1;SyncPlay global.weatherTrack;", Weather}}); },
        [&] { run({{Kind::PlayLastBGM, "Restart 1;SyncPlay global.weatherTrack;", Weather}}); },
        [&] { audio::FmodInterface::setInstTimeLineToBGM(track(Weather).GetBGMEventInstance(), BGM); }};
    for (const auto& join : joins) {
        // 20.9 ms leaves the sounds 0.9 ms past a whole millisecond. A join that copied whole
        // milliseconds only would be off by that much.
        app.step(0.0209); // ends inside a millisecond
        join();
        step(10);
        // What was heard during the join is dropped, so only the two settled sounds are measured.
        memory->stereo.clear();
        step(5);
        // Two equal sounds exactly in step add up to 2, and any shift between them makes it less.
        // Since join is a reference into the array, the difference of the pointers is the index of
        // the join that failed.
        EXPECT_NEAR(loudnessOf(memory->stereo, 400), 2, 1e-4) << &join - joins;
    }

    // Where the other one has just begun anew, a shorter one is not over yet.
    run({{Kind::SetTimelinePosition, "Param 990;", BGM}});
    // Click ends within eight frames, or 160 ms, as the test of waiting shows. Started at 990 it
    // would be past its end at once and the track would fall silent.
    run({{Kind::PlayBGM, "Param event:/Click;SyncPlay global.bgmTrack;", Weather}});
    EXPECT_EQ(playing(Weather), "event:/Click");
}

// Calls the static functions directly, without a source. Setting a parameter and stopping the
// music are checked without a step in between, so they must work at once.
TEST_F(Tracks, AreReachedByTheApp) {
    using audio::FmodInterface;
    FmodInterface::Log("hello", false);
    FmodInterface::PlaySnapshot("snapshot:/Quiet", false);
    FmodInterface::PlayBgm("event:/Song");
    step(2);
    EXPECT_THAT(log.lines, Contains("3 hello"));
    EXPECT_EQ(playing(BGM), "event:/Song");
    EXPECT_EQ(sounds("snapshot:/Quiet"), 1);
    FmodInterface::SetBGMParam("Mood", 1);
    EXPECT_EQ(FmodInterface::getParamFromInstance(track(BGM).GetBGMEventInstance(), "Mood"), 1);
    FmodInterface::SetWeatherShelterParam(0.2f, true);
    FmodInterface::StopBgm();
    EXPECT_EQ(playing(BGM), "");
    EXPECT_FALSE(FmodInterface::Exist("event:/Nothing"));
    int ends = 0;
    // The instance is released while its sound still plays. The sound must go on to its end all
    // the same and report it exactly once.
    FmodInterface::playEventCallback("event:/Click", [&] { ++ends; }).release();
    step(6);
    EXPECT_EQ(ends, 1);
}
