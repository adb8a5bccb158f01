/*
 * Checks that animators pose an object and call its script by time, and that timelines drive their
 * tracks in a fixed order. Each fixture starts the effects on the test's app before objects get
 * their components. In the animator tests a pose function moves the object, while the script
 * writes every call it receives into a list that is emptied on reading. In the timeline test, clip
 * assets, their behaviours and the track mixers all write into one shared list, so a single
 * comparison proves both what happened and in which order.
 */
#include "stage/core/log.h"
#include "stage/effects/animator.h"
#include "stage/effects/start.h"
#include "stage/effects/timeline.h"
#include "stage/scene/copy.h"
#include "stage/scene/script.h"
#include "support/app.h"
#include "support/log_recorder.h"

using namespace stage;

namespace {

class EffectsTest : public AppTest {
protected:
    EffectsTest() { startEffects(app); }
};

struct Dialog : Script {
    std::vector<std::string> heard;
    void onHidden() { heard.push_back("hidden"); }
    // The beat "again" starts another state from within the animator's own call, so the animator
    // must cope with being replayed while it is still handing out events.
    void onBeat(const std::string& beat) {
        heard.push_back(beat);
        if (beat == "again") object()->component<Animator>()->play("show");
    }
    DESCRIBE(Dialog, operation(onHidden), operation(onBeat))
};

class AnimatorTest : public EffectsTest {
protected:
    // The events of "hide" and "swing" stand in the list later ones first, so they must be called
    // by their time and not by their place. "restart" has no length and two events at 0, where the
    // first one plays another state before the second has had its turn.
    AnimatorTest() {
        const auto rise = [](SceneObject& object, float time) { object.setLocalPosition({0, time, 0}); };
        animator->states = {
            {"show", "rise", 0.1f, false, rise, {}},
            {"hide", "sink", 0.1f, false, {}, {{0.1f, "onHidden", {}}, {0, "onBeat", "begins"}}},
            {"swing", "swing", 0.1f, true, rise, {{0.1f, "onBeat", "back"}, {0.05f, "onBeat", "forth"}}},
            {"restart", "", 0, false, {}, {{0, "onBeat", "again"}, {0, "onHidden", {}}}},
        };
    }
    // Empties the list as it reads it, so each check sees only the calls since the one before.
    std::vector<std::string> heard() { return std::exchange(dialog->heard, {}); }

    Ref<SceneObject> object = newObject("Dialog");
    Ref<Dialog> dialog = object->add<Dialog>();
    Ref<Animator> animator = object->add<Animator>();
};

using Heard = std::vector<std::string>;

TEST_F(AnimatorTest, PosesAndCallsEachAtItsTimeOnce) {
    EXPECT_FALSE(animator->currentClip());
    animator->play("show");
    // The first step after play() poses at time 0, and only the next one moves on by 0.02 seconds.
    step();
    EXPECT_EQ(object->localPosition().y, 0);
    step();
    EXPECT_FLOAT_EQ(object->localPosition().y, 0.02f);
    EXPECT_TRUE(animator->isPlaying("show") && animator->isPlaying("rise"));
    EXPECT_EQ(animator->currentClip()->name, "rise");
    // Twelve steps in all go beyond the clip's 0.1 seconds, so the pose must stay at its end and
    // not overshoot.
    step(10);
    EXPECT_FLOAT_EQ(object->localPosition().y, 0.1f);
    EXPECT_FALSE(animator->isPlaying("show"));

    animator->play("hide");
    step();
    EXPECT_EQ(heard(), Heard{"begins"});
    // The frame leaps far past the end at 0.1, yet the event lying exactly there must still come,
    // and only once.
    app.step(5); // a long frame
    step(3);
    EXPECT_EQ(heard(), Heard{"hidden"});

    animator->play("swing");
    // The first step is at 0 and six more make 0.12. The clip of 0.1 has therefore gone round
    // once, calling at 0.05 and 0.1, and stands at 0.02 again.
    step(7); // up to 0.12 seconds
    EXPECT_EQ(heard(), (Heard{"forth", "back"}));
    EXPECT_NEAR(object->localPosition().y, 0.02f, 1e-5f);
}

TEST_F(AnimatorTest, MayBePlayedAnewByItsOwnCalls) {
    animator->play("restart");
    step(3);
    // No "hidden" follows: once the first call has played "show", the remaining event of "restart"
    // is dropped.
    EXPECT_EQ(heard(), Heard{"again"});
    EXPECT_TRUE(animator->isPlaying("show"));

    const LogRecorder log;
    animator->play("unknown");
    EXPECT_EQ(log.lines.size(), 1u);
    EXPECT_TRUE(animator->isPlaying("show"));
}

TEST_F(AnimatorTest, CopiesPoseThemselves) {
    const auto twin = copy(object);
    // The pose function is handed its object at each call, so the copied animator moves the twin
    // and leaves the first object at 0.
    twin->component<Animator>()->play("show");
    step(3);
    EXPECT_FLOAT_EQ(twin->localPosition().y, 0.04f);
    EXPECT_EQ(object->localPosition().y, 0);
}

// Writes down all that happens to it.
struct Told : std::vector<std::string> {};

// Asset and behaviour in one. The behaviour is a copy of the asset, so it keeps the name, the
// start and the pointer to the shared list.
struct Sign : ClipAsset, ClipBehaviour {
    std::string name;
    double start = 0;
    Told* told;
    Sign(std::string name, Told* told) : name(std::move(name)), told(told) {}
    std::shared_ptr<ClipBehaviour> makeBehaviour(const Ref<SceneObject>&) override {
        told->push_back(name + " from " + toText(start));
        return std::make_shared<Sign>(*this);
    }
};

struct SignTrack : TimelineTrack {
    Told* told;
    explicit SignTrack(Told* told) : told(told) {}
    // Clips do not tell their assets when they start, so the track passes it on here. That works
    // only because mixers are made before behaviours; otherwise A would report 0 in place of 0.25.
    std::shared_ptr<TrackMixer> makeMixer(const Ref<SceneObject>& owner) override {
        struct Mixer : TrackMixer {
            Told* told;
            Ref<TimelineDirector> director;
            void step(std::span<const std::shared_ptr<ClipBehaviour>> behaviours) override {
                std::string names;
                for (const auto& behaviour : behaviours) names += dynamic_cast<Sign&>(*behaviour).name;
                told->push_back(names + " at " + toText(director->time));
            }
            void onDestroy() override { told->push_back("over at " + toText(director->time)); }
        };
        told->push_back("mixer");
        for (const TimelineClip& clip : clips) dynamic_cast<Sign&>(*clip.asset).start = clip.start;
        const auto mixer = std::make_shared<Mixer>();
        mixer->told = told;
        mixer->director = owner->component<TimelineDirector>();
        return mixer;
    }
};

TEST_F(EffectsTest, TimelinesMakeStepAndEndTheirTracksInOrder) {
    Told told;
    const auto object = newObject("CutScene");
    const auto director = object->add<TimelineDirector>();
    const auto track = std::make_shared<SignTrack>(&told);
    // A runs from 0.25 to 0.75 and B from 0 to 0.25, listed against their order in time. The
    // second track has no clips, but gets a mixer all the same.
    track->clips = {{0.25, 0.5, std::make_shared<Sign>("A", &told)}, {0, 0.25, std::make_shared<Sign>("B", &told)}};
    director->tracks = {track, std::make_shared<SignTrack>(&told)};

    director->play();
    EXPECT_EQ(told, (Heard{"mixer", "mixer", "A from 0.25", "B from 0"}));
    told.clear();
    // The steps fall on 0, 0.25 and 0.5, and the fourth reaches the end at 0.75. Mixers get the
    // behaviours of all clips each time, also of those not running, and when destroyed still see
    // the last time stepped, 0.5. Only then does the time go back to 0.
    for (int i = 0; i < 4; ++i) app.step(0.25);
    EXPECT_EQ(told, (Heard{"AB at 0", " at 0", "AB at 0.25", " at 0.25", "AB at 0.5", " at 0.5", "over at 0.5",
                           "over at 0.5"}));
    EXPECT_FALSE(director->isPlaying());
    EXPECT_EQ(director->time, 0);

    director->time = 0.25;
    director->play();
    told.clear();
    step();
    // Switching the object off ends the mixers at once, without another step.
    object->setActive(false);
    EXPECT_EQ(told, (Heard{"AB at 0.25", " at 0.25", "over at 0.25", "over at 0.25"}));
}

} // namespace
