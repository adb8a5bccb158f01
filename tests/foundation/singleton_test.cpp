/*
 * Checks the life of two kinds of singleton. Plain ones are made on first use, finalised by
 * SignletonManager::Dispose and made anew when asked for again. Script ones sit on a scene object:
 * they are made on use or found where a scene already holds one, and once destroyed they answer
 * null until the next app begins. SingletonCreator makes the marked types ahead of use.
 */
#include "foundation/singleton.h"
#include "support/app.h"
#include <gmock/gmock.h>

namespace {

using namespace foundation;
using testing::ElementsAre;

std::vector<std::string> calls;

struct Cache : Singleton<Cache> {
    // The instance is not available until the constructor has returned, but OnInitialize already
    // sees it.
    Cache() { EXPECT_THROW(Instance(), stage::NullReference); }
    void OnInitialize() override { EXPECT_EQ(&Instance(), this); }
    void OnFinalize() override { calls.push_back("cache"); }
    int entries = 0;
};

struct Broken : Singleton<Broken> {
    Broken() { throw stage::FormatError("no configuration"); }
};

class Singletons : public AppTest {};

TEST_F(Singletons, PlainOnesComeBackAfterDisposal) {
    calls.clear();
    Cache::Instance().entries = 3;
    EXPECT_EQ(Cache::Instance().entries, 3);
    SignletonManager::Dispose();
    EXPECT_THAT(calls, ElementsAre("cache"));
    SignletonManager::Dispose(); // nothing is registered any more
    EXPECT_THAT(calls, ElementsAre("cache"));
    EXPECT_EQ(Cache::Instance().entries, 0);
    SignletonManager::Dispose();
}

TEST_F(Singletons, ABrokenOneIsNotTriedAgain) {
    EXPECT_THROW(Broken::Instance(), stage::FormatError);
    // The first failure is remembered: the constructor does not run again, and a different
    // exception comes.
    EXPECT_THROW(Broken::Instance(), stage::NullReference);
}

struct Asked : Singleton<Asked> {
    Asked();
};
struct Asking : Singleton<Asking> {
    Asking() { EXPECT_THROW(Asked::Instance(), stage::NullReference); }
};
Asked::Asked() { Asking::Instance(); }

TEST_F(Singletons, OneThatWasAskedForTooEarlyIsMadeLater) {
    // The constructor of Asking asks for Asked, whose constructor asks for the unfinished Asking
    // and fails. That failure is not kept, unlike the one of Broken: with Asking complete, Asked
    // can be made.
    Asking::Instance();
    Asked::Instance();
}

struct Made : BehaviourSingleton<Made> {
    void OnFinalize() override { calls.push_back("made"); }
};

TEST_F(Singletons, ScriptsAreMadeOnUseAndOverOnceDestroyed) {
    calls.clear();
    EXPECT_FALSE(Made::HasInstance());
    const auto made = Made::Instance();
    EXPECT_EQ(Made::Instance(), made);
    EXPECT_TRUE(made->object()->staysLoaded);
    EXPECT_THAT(made->object()->name, testing::MatchesRegex("\\(singleton\\) .*Made"));

    const auto newcomer = stage::newObject("a second one");
    newcomer->add<Made>();
    // The whole object of the surplus script is destroyed, without OnFinalize and without harm to
    // the first.
    EXPECT_FALSE(newcomer);
    EXPECT_EQ(Made::Instance(), made);
    EXPECT_TRUE(calls.empty());

    SignletonManager::Dispose();
    EXPECT_THAT(calls, ElementsAre("made"));
    EXPECT_FALSE(made);
    EXPECT_EQ(Made::Instance(), nullptr);
    EXPECT_FALSE(Made::HasInstance());
}

TEST(SingletonScripts, BeginAnewWithTheNextApp) {
    for (int i = 0; i < 2; ++i) {
        stage::Platform platform;
        stage::App app(platform);
        const auto made = Made::Instance();
        ASSERT_TRUE(made);
        // Ends Made for this app; the second round finds it usable again with a new app.
        stage::destroy(made->object());
        EXPECT_EQ(Made::Instance(), nullptr);
    }
}

TEST_F(Singletons, NoScriptIsMadeWhileTheAppCloses) {
    struct Last : stage::Script {
        void onDestroy() override { EXPECT_EQ(Made::Instance(), nullptr); }
    };
    stage::newObject("last")->add<Last>();
    app.quit();
    step();
}

struct Placed : BehaviourSingleton<Placed> {
    void OnFinalize() override { calls.push_back("placed"); }
};

TEST_F(Singletons, ScriptsOfASceneEndWithTheApp) {
    calls.clear();
    const auto placed = stage::newObject("placed")->add<Placed>();
    EXPECT_EQ(Placed::Instance(), placed);
    SignletonManager::Dispose();
    // Dispose spares a script that was placed by hand, in contrast to one that Instance made; it
    // is finalised when the app ends.
    EXPECT_EQ(Placed::Instance(), placed);
    app.quit();
    step();
    EXPECT_THAT(calls, ElementsAre("placed"));
    EXPECT_FALSE(Placed::HasInstance());
}

struct Late : BehaviourSingleton<Late> {
    void OnInitialize() override { calls.push_back("late"); }
};
struct Early : stage::Script {
    void onWake() override { EXPECT_EQ(Late::Instance(), object()->component<Late>()); }
};

TEST_F(Singletons, ScriptsMayBeAskedForBeforeTheyWake) {
    calls.clear();
    const auto object = stage::newObject("screen");
    // Inactive while the scripts are added, so that both wake at setActive, Early before Late.
    // Late is initialised on request, and its own waking does not initialise it again.
    object->setActive(false);
    object->add<Early>();
    object->add<Late>();
    object->setActive(true);
    EXPECT_THAT(calls, ElementsAre("late"));
}

struct First : BehaviourSingleton<First>, SignletonInitOnLoadAttribute {};
struct Second : Singleton<Second>, SignletonInitOnLoadAttribute {
    void OnInitialize() override { calls.push_back(First::HasInstance() ? "second" : "second came first"); }
};
struct EditorOnly : BehaviourSingleton<EditorOnly>, SignletonInitOnLoadAttribute, SignletonIDEOnlyAttribute {};
struct OnUse : BehaviourSingleton<OnUse> {};

TEST_F(Singletons, TheCreatorMakesTheMarkedOnes) {
    calls.clear();
    // Second is declared last and notes whether First exists already. OnUse is not marked, and
    // EditorOnly yields null here.
    SingletonCreator::declare<First, OnUse, EditorOnly, Second>();
    const auto creator = stage::newObject("creator")->add<SingletonCreator>();
    step();
    EXPECT_THAT(calls, ElementsAre("second"));
    EXPECT_FALSE(OnUse::HasInstance());
    EXPECT_EQ(EditorOnly::Instance(), nullptr);
    creator->TestRemove();
}

} // namespace
