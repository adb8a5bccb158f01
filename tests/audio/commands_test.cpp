// What each kind of command does, as a game sends it.
#include "audio/controller/bgm_utils.h"
#include "audio/tables/bgm_data_table.h"
#include "audio_test.h"
#include "stage/scene/scenes.h"

using testing::ElementsAre;
using enum Track;

namespace {

// Most tests send commands through run(), each time from a new source. Those that need one
// controller over several steps keep a source of their own and hand it new lists with update().
class Commands : public AudioTest {
protected:
    // Gives the whole line that a Log command writes, prefix included, so a test compares complete
    // lines and not just the text.
    static std::string said(const char* text) { return std::string("3 [BGMControlMgr]Log:") + text; }
};

} // namespace

// Each row runs from its own source, but global keys and conditions stay from row to row. In the
// row with AddRef and SubRef only the steps between none and one speak: the count goes 0 to 1
// (logs 1), 1 to 2, 2 to 1, then 1 to 0 (logs 4), and at 0 the last SubRef is silent. Quotes make
// a parameter plain text: "local.a" in quotes is logged as it stands, not looked up.
TEST_F(Commands, SpeakThroughKeysAndConditions) {
    // The initializer_lists do not own their commands. The arrays behind them live as long as
    // table because it is brace-initialized in place, so a row must not be copied to somewhere
    // that outlives it.
    const struct {
        std::initializer_list<Command> commands;
        std::vector<std::string> log;
    } table[] = {
        {{{Kind::Log, "hi"}}, {said("hi")}},
        {{{Kind::Log, "Param \"local.a\";"}}, {said("local.a")}},
        {{{Kind::SetLocalKey, "Param 3;LocalKey local.a;"}, {Kind::Log, "local.a"}}, {said("3")}},
        {{{Kind::SetGlobalKey, "Param 4;GlobalKey global.a;"}, {Kind::Log, "global.a"}}, {said("4")}},
        {{{Kind::SetGlobalCondition, "SetCon night;Value True;"},
          {Kind::Log, "Param dark;Condition night==true;"},
          {Kind::Log, "Param bright;Condition night==false;"},
          {Kind::Log, "Param never;Condition ed.isDay()==true;"}},
         {said("dark")}},
        {{{Kind::FireEvent, "Event NumPlus;Param 2;Key1 3;LocalKey local.b;"}, {Kind::Log, "local.b"}}, {said("5")}},
        {{{Kind::FireEvent, "Event IsNull;Param local.none;GlobalKey global.b;"}, {Kind::Log, "global.b"}},
         {said("True")}},
        {{{Kind::FireEvent, "Event IntCompareTo;Param 1.5;Key1 3;"}, {Kind::Log, "still here"}},
         {"", said("still here")}}, // a text with a fraction is no whole number
        {{{Kind::FireEvent, "Event IsStringEqual;Param 1;Key1 1;LocalKey local.b;"}, {Kind::Log, "local.b"}},
         {said("True")}},
        {{{Kind::LuaFunction, "Function ed.name();LocalKey local.b;"}, {Kind::Log, "local.b"}}, {said("")}},
        {{{Kind::LoadLuatable, "Param x;LocalKey local.b;"}, {Kind::Log, "local.b"}}, {said("")}},
        {{{Kind::LoadCSV, "Param table;GlobalKey global.table;"},
          {Kind::SetLocalKey, "Param 1;LocalKey local.b;"},
          {Kind::LookUpDataTable, "Param \"global.table\";Key1 a;Column b;LocalKey local.b;"},
          {Kind::Log, "local.b"}},
         {said("")}},
        {{{Kind::Return, "Param 1;"}, {Kind::Log, "never"}}, {}},
        {{{Kind::ClearOwnerCMDs}, {Kind::Log, "never"}}, {}},
        {{{Kind::JumpStart, "x"}, {Kind::Log, "on"}, {Kind::JumpEnd, "x"}}, {said("on")}}, // games cannot jump
        {{{Kind::Log, "Param 1;AddRef r;"},
          {Kind::Log, "Param 2;AddRef r;"},
          {Kind::Log, "Param 3;SubRef r;"},
          {Kind::Log, "Param 4;SubRef r;"},
          {Kind::Log, "Param 5;SubRef r;"}},
         {said("1"), said("4")}},
        {{{Kind::SaveKeyData, "SaveKey song;BGMPath event:/Song;LocalKey local.song;"},
          {Kind::Log, "local.song"},
          {Kind::Log, "BGMKey song;Param global.song;"},
          {Kind::PlayKeyDataBGM, "BGMKey song;"},
          {Kind::StopKeyDataBGM, "BGMKey song;"}},
         {said("event:/Song"), said(""), "3 event:/Song Start 1"}},
        {{{Kind::AddStates, "Param local.builtin_gameObject;"}, {Kind::AddChatActor, "x"}, {Kind(99), "x"}}, {}},
    };
    for (const auto& [commands, expected] : table) {
        auto lines = run(commands);
        // Has to be an ASSERT: the loop below uses the index of a line for expected too, which is
        // only in range when both sizes agree.
        ASSERT_EQ(lines.size(), expected.size()) << testing::PrintToString(lines);
        // An empty expected line asks only that some line stands there, whatever it says. The
        // comparison of 1.5 with 3 uses this: one line about the failure, then the next command
        // still runs.
        for (std::size_t i = 0; i < lines.size(); ++i)
            if (!expected[i].empty()) EXPECT_EQ(lines[i], expected[i]);
    }
}

// Runs the same comparisons three times: before strictness is switched on, while it is on, and
// after the game has ended.
TEST_F(Commands, CompareStrictlyOnDemand) {
    // An int and not a text, which is what the strict comparison tells apart.
    manager().SetGlobalKey("global.number", 1);
    // Each call makes a new source, so both local keys are worked out afresh under the mode of the
    // moment.
    const auto compare = [&] {
        return run({{Kind::FireEvent, "Event IsStringEqual;Param global.number;Key1 1;LocalKey local.a;"},
                    {Kind::FireEvent, "Event IsStringEqual;Param 1;Key1 1;LocalKey local.b;"},
                    {Kind::Log, "local.a"},
                    {Kind::Log, "local.b"}});
    };
    EXPECT_THAT(compare(), ElementsAre(said("True"), said("True")));
    // From here on the number 1 no longer equals the text 1, while two texts still compare equal.
    audio::BGMEventMgr::Initialize();
    EXPECT_THAT(compare(), ElementsAre(said("False"), said("True")));
    // Ending the game brings the loose comparison back. global.number has to outlive it, or the
    // last check would have nothing to compare.
    host().endGame();
    EXPECT_THAT(compare(), ElementsAre(said("True"), said("True")));
}

TEST_F(Commands, LookUpTables) {
    // Row key first, then column: door and Sound lead to event:/Door.
    const audio::BGMDataTable::Rows rows{{"door", {{"Sound", "event:/Door"}}}};
    manager().SetGlobalKey("global.one", std::make_shared<audio::BGMDataTable>(rows));
    // One level more: Key2 picks the table "wood", then Key1 the row "door" in it, although Key1
    // is written first.
    manager().SetGlobalKey("global.two", std::make_shared<audio::BGMDataTable>(
                                             std::map<std::string, audio::BGMDataTable::Rows>{{"wood", rows}}));
    // Param stands in quotes so that the command gets the name of the key and not its value. The
    // row "gate" does not exist; that gives an empty text and no extra line, since exactly three
    // lines are expected.
    EXPECT_THAT(run({{Kind::LookUpDataTable, "Param \"global.one\";Key1 door;Column Sound;LocalKey local.a;"},
                     {Kind::LookUpDataTable, "Param \"global.two\";Key1 door;Key2 wood;Column Sound;LocalKey local.b;"},
                     {Kind::LookUpDataTable, "Param \"global.one\";Key1 gate;Column Sound;LocalKey local.c;"},
                     {Kind::Log, "local.a"},
                     {Kind::Log, "local.b"},
                     {Kind::Log, "local.c"}}),
                ElementsAre(said("event:/Door"), said("event:/Door"), said("")));
}

// The steps build on one another: what a run leaves on the BGM track is where the next one starts,
// so their order cannot be changed freely.
TEST_F(Commands, PlayOnTheirTracks) {
    run({{Kind::PlayBGM, "event:/Song", BGM}, {Kind::SaveBGM, "", BGM}});
    EXPECT_EQ(playing(BGM), "event:/Song");
    // Stopping by name only works on the event that is playing, and here that is Song, not Click.
    run({{Kind::StopBGM, "event:/Click", BGM}});
    EXPECT_EQ(playing(BGM), "event:/Song"); // it is another one
    run({{Kind::Pause, "", BGM}});
    step(10);
    // One frame moves the timeline by 20, as the step from 40 to 60 below shows. So 40 is two
    // frames of playing, and the ten frames of the pause added nothing.
    EXPECT_EQ(track(BGM).GetTimelinePosition({}), 40);
    run({{Kind::Resume, "", BGM}});
    EXPECT_EQ(track(BGM).GetTimelinePosition({}), 60);
    // All three run in one list within one frame, so 500 is read back before time moves it on.
    EXPECT_THAT(run({{Kind::SetTimelinePosition, "Param 500;", BGM},
                     {Kind::GetTimelinePosition, "LocalKey local.t;", BGM},
                     {Kind::Log, "local.t", BGM}}),
                ElementsAre(said("500")));
    // A track holds one event at a time, so Click takes the place of Song and makes Song the last
    // one.
    run({{Kind::PlayBGM, "event:/Click", BGM}});
    run({{Kind::PlayLastBGM, "", BGM}}); // where it was stopped
    EXPECT_EQ(playing(BGM), "event:/Song");
    // With a bus instead of a track the whole bus is halted, and the song on it stands still too.
    run({{Kind::Pause, "bus:/Music"}});
    // Read after the frame of the pausing run, so that the five frames below are measured from a
    // song already at rest.
    const int position = track(BGM).GetTimelinePosition({});
    step(5);
    EXPECT_EQ(track(BGM).GetTimelinePosition({}), position);
    // The bus has to run again before the rest of the test, or it would stay halted for what
    // follows.
    run({{Kind::Resume, "bus:/Music"}});
    run({{Kind::StopBGM, "", BGM}});
    EXPECT_EQ(playing(BGM), "");
    // Works on a track that has already been stopped: it still knows which event it played.
    run({{Kind::ReplayBGM, "", BGM}});
    EXPECT_EQ(playing(BGM), "event:/Song");
    run({{Kind::DestroyTrack, "", BGM}});
    // The track can still be asked for after it was destroyed, and it then plays nothing.
    step(2);
    EXPECT_EQ(playing(BGM), "");
}

TEST_F(Commands, SaveWhatPlaysForTheirController) {
    // One list does it all in order: Song is saved, Click takes its place, and LoadBGM brings Song
    // back. A single source is kept because the saving and the later StopSavedBGM belong to the
    // same controller.
    const Source source = addSource({onGo({{Kind::PlayBGM, "event:/Song", BGM},
                                           {Kind::SetBGMParam, "Param Mood;FMODParamType string;Value wild;", BGM},
                                           {Kind::SaveBGM, "", BGM},
                                           {Kind::SaveParam, "", BGM},
                                           {Kind::SetBGMParam, "Param Mood;FMODParamType float_in_param;Value 1;", BGM},
                                           {Kind::LoadParam, "", BGM},
                                           {Kind::PlayBGM, "event:/Click", BGM},
                                           {Kind::LoadBGM, "", BGM}})});
    go();
    step();
    EXPECT_EQ(playing(BGM), "event:/Song");
    float mood = 0;
    track(BGM).GetBGMEventInstance().parameter("Mood", mood);
    EXPECT_EQ(mood, 0); // a new one
    // The new list goes to the same source; run() would make another controller, which has saved
    // nothing.
    update(source.entity, {onGo({{Kind::StopSavedBGM, "", BGM}})});
    go();
    step();
    EXPECT_EQ(playing(BGM), "");
}

TEST_F(Commands, SetParametersOfSoundsAndOfAll) {
    // Mood goes from "wild" (2) to 1 and back to 2 when the saved value is loaded. The line with
    // local.nothing comes before the saving: a key without a value must leave Mood alone, or
    // something other than 2 would be saved.
    run({{Kind::PlayBGM, "event:/Song", BGM},
         {Kind::SetBGMParam, "Param Mood;FMODParamType string;Value wild;", BGM},
         {Kind::SetBGMParam, "Param Mood;FMODParamType string;Value local.nothing;", BGM},
         {Kind::SaveParam, "", BGM},
         {Kind::SetBGMParam, "Param Mood;FMODParamType float_in_param;Value 1;", BGM},
         {Kind::LoadParam, "", BGM},
         {Kind::SetBGMParam, "Param Weather;FMODParamType float_in_param;Value 0.75;", BGM}});
    float mood = 0, weather = 0;
    track(BGM).GetBGMEventInstance().parameter("Mood", mood);
    // Weather belongs to the whole sound system, so it is read there and not from the event on the
    // track, although the same command set it.
    stage::soundSystem().parameter("Weather", weather);
    EXPECT_EQ(mood, 2);
    EXPECT_EQ(weather, 0.75f);
    // CountParam raises the named parameter by one for the sound that is started: 0.75 becomes
    // 1.75.
    run({{Kind::PlayOneShot, "Param event:/Click;CountParam Weather;"}});
    stage::soundSystem().parameter("Weather", weather);
    EXPECT_EQ(weather, 1.75f);
}

TEST_F(Commands, StartAndStopSnapshots) {
    // Starting a snapshot that already runs adds no second one, and a name that is no snapshot
    // does no harm to the others.
    run({{Kind::StartSnapshot, "snapshot:/Quiet"},
         {Kind::StartSnapshot, "snapshot:/Quiet"},
         {Kind::StartSnapshot, "x"}});
    EXPECT_EQ(sounds("snapshot:/Quiet"), 1);
    run({{Kind::StopSnapshot, "snapshot:/Quiet"}}, 2);
    EXPECT_EQ(sounds("snapshot:/Quiet"), 0);
}

TEST_F(Commands, FollowObjects) {
    // The source is kept, since the test moves its object between the commands.
    const Source source = addSource({onGo({{Kind::PlayBGM, "event:/Passing", BGM}})});
    source.controller->object()->setPosition({3, 0, 0});
    go();
    // Steps a frame before it reads, because the sound takes over the place of its object only as
    // frames pass.
    const auto place = [&] {
        step();
        stage::Vector3 place;
        track(BGM).GetBGMEventInstance().place(place);
        return place;
    };
    EXPECT_EQ(place(), stage::Vector3(3, 0, 0));
    source.controller->object()->setPosition({4, 0, 0});
    EXPECT_EQ(place(), stage::Vector3(4, 0, 0));
    // The new list has no PlayBGM, so go() lets loose the event that is playing instead of
    // starting it again. The object then moves to 5 and the sound stays at 4.
    update(source.entity, {onGo({{Kind::DeattachBGMFromObject, "", BGM}})});
    go();
    source.controller->object()->setPosition({5, 0, 0});
    EXPECT_EQ(place(), stage::Vector3(4, 0, 0));
    // Once attached again the sound catches up with the object at 5, without a further move.
    update(source.entity, {onGo({{Kind::AttachBGMToObject, "", BGM}})});
    go();
    EXPECT_EQ(place(), stage::Vector3(5, 0, 0));
}

TEST_F(Commands, SoundWhereTheirObjectWas) {
    // Both ways of playing are tried: on a track, where the sound could follow its object, and as
    // a one-shot.
    const Source coin = addSource(
        {event(When::ObjectDestroy, {{Kind::PlayBGM, "event:/Passing", BGM}, {Kind::PlayOneShot, "event:/Step"}})});
    coin.controller->object()->setPosition({3, 0, 0});
    // Removing the controller is what sets off ObjectDestroy. The sounds start while their object
    // goes away, so they must keep its last place.
    call.removeFmodController(api, engine->get(coin.entity, "guid").as<engine::sGuid>());
    step(2);
    for (const char* path : {"event:/Passing", "event:/Step"}) {
        std::vector<stage::SoundInstance> instances;
        stage::sceneSound().event(path).instances(instances);
        // Without exactly one instance, instances[0] below might not exist.
        ASSERT_EQ(instances.size(), 1) << path;
        stage::Vector3 place;
        instances[0].place(place);
        EXPECT_EQ(place, stage::Vector3(3, 0, 0)) << path;
    }
}

// Ending a game resets the counts of AddRef and the built-in keys, while keys that a game set
// itself stay.
TEST_F(Commands, CountForOneGame) {
    // Leaves r at 1 and overwrites two built-in keys, to see that both come back.
    run({{Kind::Log, "Param 1;AddRef r;"},
         {Kind::SetGlobalKey, "Param no;GlobalKey global.true;"},
         {Kind::SetGlobalKey, "Param no;GlobalKey global.bgmTrack;"},
         {Kind::SetGlobalKey, "Param kept;GlobalKey global.mine;"}});
    // Makes sure that the key global.bgmTrack has to lead to the track in use after the game and
    // not to the one destroyed here.
    run({{Kind::DestroyTrack, "", BGM}});
    host().endGame();
    // The count of r starts at 0 again. Had it stayed at 1, this AddRef would make it 2 and "kept"
    // would not be logged.
    EXPECT_THAT(run({{Kind::Log, "Param global.mine;AddRef r;"}, {Kind::Log, "global.true"}}),
                ElementsAre(said("kept"), said("True")));
    EXPECT_EQ(manager().GetGlobalKey("global.bgmTrack").as<std::shared_ptr<audio::BGMTrack>>().get(), &track(BGM));
}

// Commands may switch the objects of sources on and off, but not an object of the application, be
// it reached by name or through a key.
TEST_F(Commands, ReachOnlyWhatBelongsToGames) {
    // Hides the app of the fixture within this test.
    const auto app = stage::newObject("SandboxManager");
    const Source source = addSource({event(When::Invoke, {{Kind::Log, "invoked"}})});
    // The commands below look for the object by this name.
    source.controller->object()->name = "drum";
    // By name the foreign object is passed over without a word: "invoked" is the only line. Two
    // frames let the invoked controller run its own commands.
    EXPECT_THAT(run({{Kind::DisableObject, "SandboxManager"}, {Kind::InvokeObject, "Param drum;"}}, 2),
                ElementsAre(said("invoked")));
    EXPECT_TRUE(app->active());
    manager().SetGlobalKey("global.app", app);
    // Through a key the refusal is written to the log, hence one line.
    EXPECT_EQ(run({{Kind::DisableObject, "global.app"}}).size(), 1); // refused
    EXPECT_TRUE(app->active());
    run({{Kind::DisableObject, "drum"}});
    EXPECT_FALSE(source.controller->object()->active());
    manager().SetGlobalKey("global.drum", source.controller->object());
    // A disabled object can still be reached through a key that holds it.
    run({{Kind::EnableObject, "global.drum"}});
    EXPECT_TRUE(source.controller->object()->active());
}

TEST_F(Commands, KeepStates) {
    const Source source = addSource({onGo({{Kind::AddState, "State awake;"},
                                           {Kind::AddState, "State near;"},
                                           {Kind::RemoveState, "State awake;"},
                                           {Kind::AddStates, "State global.more;"}})});
    // Set after the source was given its list but before go(): the key is read when the command
    // runs.
    manager().SetGlobalKey("global.more", std::make_shared<audio::BGMTest>(std::vector<std::string>{"old", "wise"}));
    go();
    step();
    // "awake" was taken out before the list was added, and the new states follow in their own
    // order.
    EXPECT_THAT(source.controller->GetStates().states, ElementsAre("near", "old", "wise"));
}

TEST_F(Commands, MakeClosestObjects) {
    const char* const make = "SetObject river;ClosetGOTag river;ClosetType closet;PrefabKey river;GlobalKey global.o;";
    // Creates the object, registers it as "river" and puts it under global.o as well, so it can be
    // removed by either.
    run({{Kind::SetClosetGameObject, make}});
    const auto river = manager().findClosetGO("river");
    // Stops here if there is none, as river is used below.
    ASSERT_TRUE(river);
    EXPECT_EQ(manager().GetGlobalKey("global.o").as<stage::Ref<stage::SceneObject>>(), river);
    EXPECT_EQ(river->parent(), manager().object());
    run({{Kind::RemoveClosetGameObject, "SetObject global.o;"}});
    // The reference turns false by itself once its object is destroyed.
    EXPECT_FALSE(river);
    // Made and removed in one list, this time by name: nothing may be left over.
    run({{Kind::SetClosetGameObject, make}, {Kind::RemoveClosetGameObject, "SetObject river;"}});
    EXPECT_FALSE(manager().findClosetGO("river"));
}
