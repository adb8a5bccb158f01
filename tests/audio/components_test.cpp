// Scripts that sound: buttons and panels, things that are touched, animations, chats.
#include "audio/animation/anim_sfx_controler.h"
#include "audio/animation/fire_sound_event_track.h"
#include "audio/chats/bgm_chat_mgr.h"
#include "audio/emitters/slide_set_bgm_param.h"
#include "audio/module/s_fmod_module_api.h"
#include "audio/trial/audio_trial.h"
#include "audio/ui/ui_button_sfx.h"
#include "audio/ui/ui_enable_panel_sfx.h"
#include "audio_test.h"
#include "stage/effects/start.h"
#include "stage/ui/button.h"

using namespace audio;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The global name is written out because audio, whose names are all used here, has an AudioTest
// too. Most tests build a scene object by hand, step some frames, and then compare the texts
// logged by controllers or count the sounds.
class Components : public ::AudioTest {
protected:
    Components() {
        stage::startEffects(app);
        stage::sceneSound().loadBank("Master");
    }

    // A controller that says so when it is invoked.
    static Ref<BGMController> speaker(const char* words) {
        const auto controller = stage::newObject(words)->add<BGMController>();
        const auto entry = std::make_shared<BGMCmcEntry>(When::Invoke);
        entry->Cmds.push_back(std::make_shared<BGMCmcEntry::Command>(Kind::Log, words));
        // The list has to be in place before init().
        controller->GameObjectCmdList = {entry};
        controller->init();
        return controller;
    }
    // Steps two frames and returns what was logged since the last call, emptying the log, so each
    // check sees only news. From "3 [BGMControlMgr]Log:boom" it keeps "boom", the part after the
    // five characters of "]Log:"; other lines are dropped.
    std::vector<std::string> said() {
        step(2);
        std::vector<std::string> words;
        // The lines are moved out into a temporary that lives until the loop ends.
        for (const std::string& line : std::exchange(log.lines, {}))
            if (const std::size_t end = line.find("]Log:"); end != std::string::npos)
                words.push_back(line.substr(end + 5));
        return words;
    }
};

// The button falls back on the first when it has no list of its own; the panel plays the second
// when it is enabled.
constexpr const char *click = "event:/SFX/UI/btn_common",
                     *swish = "event:/SFX/UI/pbui_playerinfo_main-OnEnable-showSwish";

} // namespace

TEST_F(Components, ButtonsClick) {
    const auto object = stage::newObject("Button");
    object->add<stage::RectTransform>();
    const auto button = object->add<UIButtonSFX_VORKO>();
    step();
    stage::PointerData data;
    // Counts before and after the click, so sounds still there from earlier do not matter. The
    // frames in front keep one click well apart from the last.
    const auto heard = [&](const char* path) {
        step(20);
        const std::size_t before = sounds(path);
        button->onPointerClick(data);
        return sounds(path) - before;
    };
    EXPECT_EQ(heard(click), 1);
    // The first path leads to no event, and the second still has to sound. A list replaces the
    // usual click.
    button->SFXList = {{"", "event:/Nothing"}, {"", "event:/Click"}};
    EXPECT_EQ(heard("event:/Click"), 1);
    EXPECT_EQ(heard(click), 0);
    // With this type the usual click and the list sound together.
    button->type = ButtonType::ButtonText;
    EXPECT_EQ(heard(click), 1);
    EXPECT_EQ(heard("event:/Click"), 1);

    button->bgmController = speaker("pressed");
    // With a controller in use the button itself stays silent and invokes the controller instead.
    button->useBgmController = button->saveEventpathToKey = true;
    button->key = "global.pressed";
    button->valueType = UIButtonSFXBase::ValueType::UseFirstSFXList;
    EXPECT_EQ(heard(click), 0);
    EXPECT_THAT(said(), ElementsAre("pressed"));
    // The first path of the list is saved as a mere text, even though no such event exists.
    EXPECT_EQ(track(Track::BGM).SavedKeyData["global.pressed"], "event:/Nothing");
}

TEST_F(Components, PanelsSwishAndFallSilent) {
    // Adding the component to an active object is enough for the swish; no frame has to pass.
    const auto panel = stage::newObject("Panel")->add<UIEnablePanelSFX>();
    EXPECT_EQ(sounds(swish), 1);
    panel->object()->setActive(false);
    step(10);
    EXPECT_EQ(sounds(swish), 0);
    // It has already sounded once, so being enabled again stays silent.
    panel->switchToJustOnce();
    panel->object()->setActive(true);
    EXPECT_EQ(sounds(swish), 0);
    // Back in this mode, invoking it by hand makes it sound again.
    panel->switchToEveryTime();
    panel->OnInvoked();
    EXPECT_EQ(sounds(swish), 1);
}

TEST_F(Components, EmittersPlayWhenTheirObjectSaysSo) {
    const auto emitter = stage::newObject("Horn")->add<LiteEmitter>();
    // Filled in after the component was added: ObjectStart comes with the next step, so the fields
    // are set in time.
    emitter->Event = "event:/Song";
    emitter->Event1P = "event:/Passing";
    emitter->PlayEvent = stage::EmitterGameEvent::ObjectStart;
    emitter->StopEvent = stage::EmitterGameEvent::ObjectDisable;
    emitter->Params = {{"Mood", 1}};
    step();
    EXPECT_TRUE(emitter->IsPlaying());
    EXPECT_EQ(FmodInterface::getParamFromInstance(emitter->EventInstance(), "Mood"), 1);
    // The 0 is the index in Params, so this changes Mood.
    emitter->SetParameter(0, 2);
    EXPECT_EQ(FmodInterface::getParamFromInstance(emitter->EventInstance(), "Mood"), 2);
    // From now on Play() takes Event1P. Ten frames later Song is gone and Passing is there once.
    emitter->Play1P = true;
    emitter->Play();
    step(10);
    EXPECT_EQ(sounds("event:/Song"), 0);
    EXPECT_EQ(sounds("event:/Passing"), 1);
    // ObjectDisable is the stop event, and it takes effect at once, without a step.
    emitter->object()->setActive(false);
    EXPECT_FALSE(emitter->IsActive());
    // The emitter has played before and its object is disabled, so the Play() below must not start
    // anything.
    emitter->TriggerOnce = true;
    FmodInterface::SetGameObjectLiteEmitterTo1P(emitter->object(), false);
    EXPECT_TRUE(emitter->Play1P);
    emitter->Play();
    EXPECT_FALSE(emitter->IsPlaying());
}

TEST_F(Components, ObjectsSoundWhenTheyAreTouched) {
    const auto drum = stage::newObject("Drum"), player = stage::newObject("Player");
    for (const auto& object : {drum, player}) object->add<stage::BoxCollider>();
    player->tag = "player";
    // Far enough away that the boxes do not touch at first; at 0.9 they overlap.
    player->setPosition({5, 0, 0});
    const auto controller = drum->add<BGMController>();
    controller->CollisionTag = "player";
    // The first pair sets the type for both. It holds the words as a pointer, so texts of
    // different length fit.
    for (const auto& [when, words] : {std::pair{When::CollisionEnter, "boom"}, {When::CollisionExit, "bye"}}) {
        const auto entry = std::make_shared<BGMCmcEntry>(when);
        entry->Cmds.push_back(std::make_shared<BGMCmcEntry::Command>(Kind::Log, words));
        controller->GameObjectCmdList.push_back(entry);
    }
    // Comes after the loop, since both entries must be in the list by then.
    controller->init();
    // Listens to the same touches as the controller, but has no tag to look for.
    const auto emitter = drum->add<LiteEmitter>();
    emitter->Event = "event:/Song";
    emitter->PlayEvent = stage::EmitterGameEvent::CollisionEnter;
    emitter->StopEvent = stage::EmitterGameEvent::CollisionExit;
    EXPECT_THAT(said(), IsEmpty());
    player->setPosition({0.9f, 0, 0});
    EXPECT_THAT(said(), ElementsAre("boom"));
    EXPECT_TRUE(emitter->IsPlaying());
    // Switching it off and on reports the touch again, with no "bye" in between.
    drum->setActive(false); // and it is touched anew
    drum->setActive(true);
    EXPECT_THAT(said(), ElementsAre("boom"));
    // The player has not moved; losing the tag that the controller looks for counts as leaving.
    player->tag = "";
    EXPECT_THAT(said(), ElementsAre("bye"));
    // The controller has already said "bye" and must not say it twice, while the emitter has to be
    // silent once nothing touches the drum.
    stage::destroy(player);
    EXPECT_THAT(said(), IsEmpty());
    EXPECT_FALSE(emitter->IsPlaying());
}

TEST_F(Components, AnimationsAreHeard) {
    const auto hero = stage::newObject("Hero");
    const auto animator = hero->add<stage::Animator>();
    // Only "walk" calls a function during its clip, at 0.1 seconds.
    animator->states = {
        {.name = "walk", .clip = "walk", .length = 1, .loops = true, .pose = {}, .calls = {{0.1f, "playSound"}}},
        {.name = "rest", .clip = "rest", .length = 1, .loops = true, .pose = {}},
        {.name = "sing", .clip = "sing", .length = 1, .loops = true, .pose = {}}};
    hero->add<BGMAnimEventReceiver>();
    const auto sfx = hero->add<AnimSFXControler>();
    const auto enter = speaker("rests"), leave = speaker("goes on");
    // "walk" sounds when its clip calls, "rest" invokes one controller on entering and another on
    // leaving, and "sing" sounds as soon as it is entered.
    sfx->sfx = {
        {"walk", {.eventPath = "event:/Step", .useAnimationEvent = true}},
        {"rest",
         {.type = AnimEventType::OnChangeBGM, .OnAnimEnterBgmController = enter, .OnAnimExitBgmController = leave}},
        {"sing", {.eventPath = "event:/Song"}}};
    animator->play("walk");
    // A frame is 20 ms, so three make 0.06 s, before the call at 0.1 s. Five more make 0.16 s,
    // past it but well before the clip loops.
    step(3);
    EXPECT_EQ(sounds("event:/Step"), 0);
    step(5);
    EXPECT_EQ(sounds("event:/Step"), 1);
    animator->play("rest");
    EXPECT_THAT(said(), ElementsAre("rests"));
    // Leaving "rest" and entering "sing" happen together: the first is heard through its
    // controller, the second as a sound.
    animator->play("sing");
    step();
    EXPECT_THAT(said(), ElementsAre("goes on"));
    EXPECT_EQ(sounds("event:/Song"), 1);
}

TEST_F(Components, TimelinesFireEvents) {
    // One source answers two event names, so the log shows the order in which they were fired.
    addSource({event(When::OnCustomEvent, {{Kind::Log, "late"}}, "late"),
               event(When::OnCustomEvent, {{Kind::Log, "early"}}, "early")});
    const auto clip = [](const char* name) {
        const auto clip = std::make_shared<FireSoundEventClip>();
        clip->EventName = name;
        return clip;
    };
    const auto sequence = std::make_shared<FireSoundEventTrack>();
    // Listed against their order in time: "early" at 0.1 has to fire before "late" at 0.2.
    sequence->clips = {{0.2, 0.6, clip("late")}, {0.1, 0.6, clip("early")}};
    const auto director = stage::newObject("Film")->add<stage::TimelineDirector>();
    director->tracks = {sequence};
    // Played twice, because clips that have fired once must fire again when the film starts anew.
    for (int i = 0; i < 2; ++i) {
        director->play();
        // 40 frames of 20 ms are 0.8 s, so both clips have started by then.
        step(40);
        EXPECT_THAT(said(), ElementsAre("early", "late"));
    }
}

TEST_F(Components, ChatsFindTheirActors) {
    manager().ChatMgr = std::make_shared<BGMChatMgr>();
    BGMChatMgr& chats = *manager().ChatMgr;
    // One actor has a single state and the other has two, so that the choice between them matters.
    const auto awake = speaker("a"), both = speaker("b");
    awake->GetStates().states = {"awake"};
    both->GetStates().states = {"awake", "near"};
    // The commands below find the actors through these keys.
    manager().SetGlobalKey("global.a", awake->object());
    manager().SetGlobalKey("global.b", both->object());
    run({{Kind::AddChatActor, "global.a"}, {Kind::AddChatActor, "global.b"}});
    ASSERT_TRUE(chats.HasActor(both));
    std::vector<Ref<BGMController>> actors;
    // Only b is "near" and takes the first place; "awake" fits both, but b is taken, so a gets the
    // second.
    EXPECT_TRUE(chats.TrySetActorGroup({{"near"}, {"awake"}}, actors));
    EXPECT_THAT(actors, ElementsAre(both, awake));
    // Three places and two actors: as nobody may fill two, the group cannot be formed.
    EXPECT_FALSE(chats.TrySetActorGroup({{"awake"}, {"near"}, {"awake"}}, actors));

    // A template that says who plays in it.
    const auto scene = stage::newTemplate("scene");
    const auto entry = std::make_shared<BGMCmcEntry>(When::Invoke);
    // local.hero is the role. Whoever is chosen for it gets the state, which shows who was cast.
    entry->Cmds.push_back(std::make_shared<BGMCmcEntry::Command>(Kind::AddState, "Param local.hero;State talking;"));
    scene->add<BGMController>()->GameObjectCmdList = {entry};
    const auto prefabs = stage::makeAsset<BGMPrefabContainer>();
    prefabs->KeyPrefabPreloadList = {{"scene", stage::makeAsset<stage::Template>(scene)}};
    manager().SetPrefabList(prefabs);
    // Comes after the prefabs are set, which the chat below needs to find its scene.
    chats.initChatMgr();
    // The one requested actor must be "near", so only b can become local.hero.
    const BGMChatScriptDescription description{
        .scriptBGMControllerPrefab = "scene", .requestListRaw = "local.hero", .requiredStatesRaw = "near", .weight = 1};
    manager().customEventHandler.FireEvent(
        {"BGM_StartSpecificChat", std::make_shared<BGMChatScriptDescription>(description)});
    step(2);
    EXPECT_TRUE(both->GetStates().HasState("talking"));
    EXPECT_FALSE(awake->GetStates().HasState("talking"));
    // Lets go of the chat manager; the reference chats must not be used after this.
    manager().ChatMgr = nullptr;
}

TEST_F(Components, ChatsAreDrawnOnceEach) {
    BGMChatScriptDescriptions chats;
    for (const int weight : {1, 1, 2})
        chats.descriptions.push_back(
            std::make_shared<BGMChatScriptDescription>(BGMChatScriptDescription{.ID = weight * 10, .weight = weight}));
    // A fixed seed makes each run of the test draw the same way.
    stage::Random random(1);
    for (int cycle = 0; cycle < 20; ++cycle) {
        // Compares addresses, as two of the descriptions share the ID 10.
        std::set<const void*> drawn;
        // Three draws give three different chats: weight 2 does not bring one up twice in a cycle.
        for (int i = 0; i < 3; ++i) drawn.insert(chats.RandomNext(random).get());
        EXPECT_EQ(drawn.size(), 3);
        // The fourth draw finds nothing left and returns null. That ends the cycle, and the next
        // round draws from all three again.
        EXPECT_FALSE(chats.RandomNext(random));
    }
}

TEST_F(Components, TheModuleNumbersItsSounds) {
    auto& module = sFModModuleApi::Instance();
    // No music plays yet, so this only writes a line to the log.
    module.SetMusicParameter("Mood", "wild");
    EXPECT_EQ(log.lines.size(), 1);
    EXPECT_EQ(module.Play2D("event:/Click"), 1);
    EXPECT_EQ(module.Play3D("event:/Click", {1, 0, 0}), 2);
    // Long enough for both clicks to end, which frees their numbers.
    step(10);
    EXPECT_EQ(module.Play2D("event:/Click"), 1); // used again
    // An event that does not exist gets no number but -1.
    EXPECT_EQ(module.Play2D("event:/Nothing"), -1);
    module.SwitchMusic("event:/Song", false);
    // Asking for the music that already plays must not start it a second time.
    module.SwitchMusic("event:/Song", false);
    EXPECT_EQ(sounds("event:/Song"), 1);
    // Volumes above 1 are cut down to 1.
    module.SetBgmVolume(1.5f);
    EXPECT_EQ(module.GetBgmVolume(), 1);
    module.OnUpdate(130);
    // Ends the clicks and the music alike; the sounds are gone a frame later.
    module.ClearAll();
    step();
    EXPECT_EQ(sounds("event:/Click") + sounds("event:/Song"), 0);
}

TEST_F(Components, ClosestObjectsFollowTheNearestPlace) {
    const auto ear = stage::newObject("Ear");
    ear->add<stage::SoundListener>();
    // The object is inactive while the locator is filled in, so tag and priority are already set
    // when it becomes active.
    const auto bank = [](float x, int priority) {
        const auto object = stage::newObject("Bank");
        object->setPosition({x, 0, 0});
        object->setActive(false);
        const auto locator = object->add<BGMSoundGroupLocator>();
        locator->Tag = "river";
        locator->priority = priority;
        object->setActive(true);
        return locator;
    };
    bank(-10, 1);
    const auto high = bank(200, 5);
    // From the ear at 0 the bank at -10 is 10 away and the one at 200 is 200 away. The second
    // object goes by priority, so it takes the one at 200.
    const auto nearest = manager().GetClosetGO("nearest", "river", {ClosetGameObjectType::Closet, 0}, "");
    const auto highest = manager().GetClosetGO("highest", "river", {ClosetGameObjectType::HighestPriority, 0}, "");
    // The objects need time to reach their place, hence the many frames and the tolerance of 0.5.
    step(300);
    EXPECT_NEAR(nearest->position().x, -10, 0.5);
    EXPECT_NEAR(highest->position().x, 200, 0.5);
    // Now the bank at 200 is 10 away and the other 200, so the nearest changes sides.
    ear->setPosition({190, 0, 0});
    step(300);
    EXPECT_NEAR(nearest->position().x, 200, 0.5);
    // A disabled locator no longer counts. The object that goes by priority has to fall back on
    // the bank at -10, the only one left.
    high->setEnabled(false);
    EXPECT_EQ(manager().GetBGMSoundGroupLocatorsNum("river", 5), 0);
    step(300);
    EXPECT_NEAR(highest->position().x, -10, 0.5);
}

TEST_F(Components, TrialsFireAndFly) {
    // The event name is a fixed beginning plus the customEventName of the trial, here "drum". Its
    // paramValue arrives as a local key of the controller that answers.
    addSource({event(When::OnCustomEvent, {{Kind::Log, "local.CustomEventParam"}}, "Prototype_PlayBGM_drum")});
    const auto object = stage::newObject("Trial");
    // Written with its namespace, since inside a test the bare name would mean the fixture.
    const auto trial = object->add<audio::AudioTest>();
    trial->customEventName = "drum";
    trial->paramValue = "loud";
    step();
    EXPECT_THAT(said(), ElementsAre("loud"));

    const auto camera = object->add<stage::Camera>();
    object->add<cameraController>();
    // The key stays pressed over the frames below, which moves the object forward along z.
    platform.input.press(stage::Key('w'));
    step(10);
    EXPECT_GT(object->position().z, 0);
    EXPECT_EQ(camera->fieldOfView, 25);
}
