/*
 * Follows pooled items through spawning, despawning, culling and destruction, first in single
 * pools and then in named groups that find a pool by template, by name or by item type. Items and
 * scripts append their callbacks to an event trace, so a test can compare the order of a whole
 * life at once. Waiting is done with step(), and the frame counts fit 0.02 seconds a frame. Groups
 * live in the shared PoolManager::groups(), which the fixture empties after a test.
 */
#include "foundation/pools/pool_group.h"
#include "stage/core/describe.h"
#include "stage/effects/start.h"
#include "stage/scene/scenes.h"
#include "stage/sound/start.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

namespace {

using namespace Quorip;
using testing::ElementsAre;
using testing::HasSubstr;

struct Bullet : IPoolItem {
    std::string& PName() override { return name; }
    void PDestruct() override {
        events += "destroyed ";
        if (onDestruct) onDestruct();
    }
    void POnSpawned(AbstractObjectPool&) override { events += "spawned "; }
    void POnDespawned(AbstractObjectPool&) override { events += "despawned "; }
    void PSetActive(bool active) override { events += active ? "on " : "off "; }
    void PSetArg(const PoolArguments& args) override { events += "args" + std::to_string(args.size()) + " "; }

    std::string name = "bullet", events;
    std::function<void()> onDestruct;
};
using Item = std::shared_ptr<Bullet>;

class Pools : public AppTest {
protected:
    // Runs before the base destructor, so the groups go while the app of AppTest still exists, and
    // "fight" is free for the next test.
    ~Pools() override { PoolManager::groups().DestroyAll(); }

    const std::shared_ptr<ObjectPool<Bullet>> pool = std::make_shared<ObjectPool<Bullet>>();
};

TEST_F(Pools, ReuseWhatHasBeenIdleForLongest) {
    const Item a = pool->SpawnInstance(), b = pool->SpawnInstance({1, 2});
    EXPECT_EQ(a->name, "bullet001");
    EXPECT_EQ(b->name, "bullet002");
    // The pool passes the arguments before it switches the item on. "spawned" is missing, since a
    // bare pool leaves that call to its group.
    EXPECT_EQ(b->events, "args2 on ");
    EXPECT_TRUE(pool->DespawnInstance(b));
    EXPECT_TRUE(pool->DespawnInstance(a));
    EXPECT_FALSE(pool->DespawnInstance(a));
    EXPECT_THAT(pool->ToString(), HasSubstr("Bullet: spawned=0, despawned=2, totalCount=2]"));
    // b went idle before a, so b returns first although a was given back last.
    EXPECT_EQ(pool->SpawnInstance({3}), b);
    EXPECT_EQ(b->events, "args2 on despawned off args1 on ");

    pool->SelfDestruct();
    EXPECT_EQ(a->events, "args0 on despawned off destroyed ");
    EXPECT_EQ(pool->totalCount(), 0);
}

TEST_F(Pools, DestroyWhatComesBackMeanwhile) {
    const Item a = pool->SpawnInstance(), b = pool->SpawnInstance(), owner = pool->SpawnInstance();
    // Destroying owner returns two items to a pool that is being torn down. Whether they were
    // still spawned or already destroyed at that moment, both must end destroyed and none may be
    // left in the count.
    owner->onDestruct = [&] {
        pool->DespawnInstance(a);
        pool->DespawnInstance(b);
    };
    pool->SelfDestruct();
    EXPECT_THAT(a->events, HasSubstr("destroyed"));
    EXPECT_THAT(b->events, HasSubstr("destroyed"));
    EXPECT_EQ(pool->totalCount(), 0);
}

TEST_F(Pools, KeepToTheirLimit) {
    pool->limitInstances = true;
    pool->limitAmount = 2;
    const Item a = pool->SpawnInstance(), b = pool->SpawnInstance();
    EXPECT_EQ(pool->SpawnInstance(), nullptr);
    EXPECT_THROW(pool->DespawnInstance(nullptr), stage::NullReference);
    EXPECT_THROW(pool->AddUnpooled(nullptr, true), stage::NullReference);
    EXPECT_EQ(pool->totalCount(), 2);
    pool->limitFIFO = true;
    // The item in use for longest, a, is recycled and moves to the end of the spawned list, which
    // leaves b, a.
    EXPECT_EQ(pool->SpawnInstance(), a);
    EXPECT_THAT(pool->spawned(), ElementsAre(b, a));
}

TEST_F(Pools, PreloadAtOnceOrOverFrames) {
    pool->preloadAmount = 200;
    pool->limitInstances = true;
    pool->limitAmount = 3;
    pool->PreloadInstances();
    pool->PreloadInstances(); // only logged
    ASSERT_EQ(pool->despawned().size(), 3);
    EXPECT_EQ(pool->despawned()[0]->events, "args0 off ");

    const auto slow = std::make_shared<ObjectPool<Bullet>>();
    slow->preloadAmount = 3;
    slow->preloadTime = true;
    slow->preloadDelay = 0.1f;
    slow->PreloadInstances();
    // At 0.02 seconds a frame the delay of 0.1 takes five frames: nothing after 4, the first item
    // after 6, and the other two within the next 10.
    step(4);
    EXPECT_EQ(slow->totalCount(), 0);
    step(2);
    EXPECT_EQ(slow->totalCount(), 1);
    step(10);
    EXPECT_EQ(slow->despawned().size(), 3);
}

TEST_F(Pools, DestroyWhatLiesIdle) {
    pool->cullDespawned = true;
    pool->cullAbove = 1;
    pool->cullDelay = 1;
    pool->cullMaxPerPass = 2;
    std::vector<Item> items;
    for (int i = 0; i < 5; ++i) items.push_back(pool->SpawnInstance());
    for (int i = 0; i < 4; ++i) pool->DespawnInstance(items[i]);
    const auto afterSecond = [&] {
        step(51);
        return pool->totalCount();
    };
    // cullAbove is held against the total, not the idle count: 5 items less 2 per pass leave 3,
    // then 1. The longest idle go first, here items 0 and 1.
    EXPECT_EQ(afterSecond(), 3);
    EXPECT_THAT(pool->despawned(), ElementsAre(items[2], items[3]));
    EXPECT_EQ(afterSecond(), 1);
    EXPECT_THAT(pool->spawned(), ElementsAre(items[4])); // what is in use stays
    // One item is left, which is not above cullAbove, so the next pass destroys nothing.
    pool->DespawnInstance(items[4]);
    EXPECT_EQ(afterSecond(), 1);
}

TEST_F(Pools, NumberDataObjects) {
    struct UnitData : stage::SharedAsset {
        std::string name = "unit";
    };
    const auto units = std::make_shared<ScriptableObjectPool<UnitData>>();
    const stage::Asset<UnitData> first = units->SpawnInstance(), second = units->SpawnInstance();
    EXPECT_EQ(second->name, "unit002");
    // The destroyed asset is then given back as if nothing had happened; a later spawn must still
    // yield a live one.
    first->destroy(); // behind the pool's back
    units->DespawnInstance(first);
    EXPECT_TRUE(units->SpawnInstance());
}

// Has no pool interface: its methods are reached as the operations that DESCRIBE lists, so leaving
// one out there would silence it.
struct Listener : stage::Script {
    void SetArg(const stage::Value& args) {
        events.push_back("args" + std::to_string(args.as<PoolArguments>().size()));
    }
    void OnSpawned(const std::shared_ptr<PrefabPool>& pool) { events.push_back("spawned from " + pool->parent->name); }
    void OnDespawned() { events.push_back("despawned"); }
    DESCRIBE(Listener, operation(SetArg), operation(OnSpawned), operation(OnDespawned))

    std::vector<std::string> events;
};

class PoolGroups : public Pools {
protected:
    PoolGroups() { spark->add<Listener>(); }

    const Transform spark = stage::newObject("Spark");
    const std::shared_ptr<PoolGroup> group = PoolManager::groups().Create("fight");
};

TEST_F(PoolGroups, HandOutCopiesOfTemplates) {
    const Transform first = group->Spawn(spark, {1, 2, 3}, {});
    EXPECT_EQ(first->name, "Spark001");
    EXPECT_EQ(first->parent()->name, "SparkPool");
    EXPECT_EQ(first->position(), (stage::Vector3{0, 0, 0}));
    // SetArg comes first without arguments, then with two, and OnSpawned last.
    EXPECT_THAT(first->component<Listener>()->events, ElementsAre("args0", "args2", "spawned from SparkPool"));
    EXPECT_EQ(group->GetPrefab(first), spark);

    const Transform parent = stage::newObject("hand");
    const Transform second = group->Spawn("Spark", parent);
    EXPECT_EQ(second->name, "Spark002");
    EXPECT_EQ(second->parent(), parent);
    EXPECT_THROW(group->Spawn("Smoke"), stage::KeyMissing);

    group->Despawn(first);
    group->Despawn(first);  // only logged
    group->Despawn(parent); // only logged
    EXPECT_FALSE(first->active());
    EXPECT_FALSE(group->IsSpawned(first));
    EXPECT_TRUE(group->IsSpawned(second));
    EXPECT_EQ(first->component<Listener>()->events.back(), "despawned");

    // The group takes its copies with it, even second, which hangs under parent; the parent and
    // the template outlive it.
    group->Destroy();
    EXPECT_FALSE(first || second);
    EXPECT_EQ(stage::findObject("SparkPool"), nullptr);
    EXPECT_TRUE(spark && parent);
}

TEST_F(PoolGroups, DoWithoutCopiesThatSomebodyDestroyed) {
    const auto spawn = [&] { return group->Spawn(spark, {}, {}); };
    // Two copies die outside the group, idle while it waits in the pool and gone while it is in
    // use. The next spawn must pass over the first and DespawnAll over the second.
    const auto idle = spawn(), gone = spawn(), kept = spawn();
    group->Despawn(idle);
    stage::destroy(idle);
    stage::destroy(gone);
    EXPECT_TRUE(spawn());
    group->DespawnAll();
    EXPECT_FALSE(kept->active());

    struct Last : stage::Script {
        std::function<void()> action;
        void onDestroy() override { action(); }
    };
    const auto late = spawn();
    // Runs while the closing app destroys its objects, when late may be gone already.
    stage::newObject("last")->add<Last>()->action = [=, this] { EXPECT_NO_THROW(group->Despawn(late, {})); };
    app.quit();
    step();
}

TEST_F(PoolGroups, DespawnAfterAWhile) {
    const Transform a = group->Spawn(spark), b = group->Spawn(spark), c = group->Spawn(spark);
    group->Despawn(a, 0.1f);
    group->Despawn(b, 0.1f);
    group->Despawn(c, 0.0f);
    EXPECT_FALSE(group->IsSpawned(c));
    step(2);
    EXPECT_TRUE(group->IsSpawned(a));
    // Seven frames in all make 0.14 seconds, past the delay of 0.1, but the timer gives up on a
    // copy that is inactive.
    b->setActive(false);
    step(5);
    EXPECT_FALSE(group->IsSpawned(a));
    EXPECT_TRUE(group->IsSpawned(b)); // it was switched off meanwhile
}

TEST_F(PoolGroups, TakeParticlesBackWhenTheLastIsGone) {
    stage::startEffects(app);
    const auto group = PoolManager::groups().common();
    const auto prefab = stage::newTemplate("Smoke");
    const auto system = prefab->add<stage::ParticleSystem>();
    // With emission off, the three particles from emit are the only ones, so their lifetime of 1
    // second decides the return: 45 frames are 0.9 seconds, 55 are 1.1.
    system->main.playOnAwake = system->emission.enabled = false;
    system->main.startLifeTime = 1;
    const auto smoke = group->Spawn(system, {}, {});
    ASSERT_TRUE(smoke);
    EXPECT_FALSE(smoke->isPlaying());
    smoke->emit(3);
    step(45);
    EXPECT_TRUE(group->IsSpawned(smoke->object()));
    step(10);
    EXPECT_FALSE(group->IsSpawned(smoke->object()));
    EXPECT_EQ(group->Spawn(system, {}, {}), smoke);
}

TEST_F(PoolGroups, TakeSoundsBackWhenTheyHaveEnded) {
    stage::startSound(app);
    stage::sceneSound().loadBank("Test", stage::asBytes(R"({"events": [{"path": "event:/Bang", "length": 500}]})"));
    const auto group = PoolManager::groups().common();
    const auto prefab = stage::newTemplate("Bang");
    const auto source = prefab->add<stage::AudioSource>();
    source->event = "event:/Bang";
    const auto bang = group->Spawn(source);
    ASSERT_TRUE(bang);
    EXPECT_TRUE(bang->isPlaying());
    // The sound lasts 500 milliseconds: 24 frames are 0.48 seconds, 27 are 0.54.
    step(24);
    EXPECT_TRUE(group->IsSpawned(bang->object()));
    step(3);
    EXPECT_FALSE(group->IsSpawned(bang->object()));
    EXPECT_EQ(group->Spawn(source), bang);
    EXPECT_TRUE(bang->isPlaying());
}

TEST_F(PoolGroups, HoldPlainClassesToo) {
    const Item bullet = group->Spawn<Bullet>();
    // A preloaded item shows "args0 off" too: the bullet is first made idle and then spawned, and
    // the group adds "spawned".
    EXPECT_EQ(bullet->events, "args0 off args0 on spawned ");
    group->Despawn<Bullet>(bullet, 0.1f);
    step(10);
    EXPECT_THAT(group->GetPool<Bullet>()->despawned(), ElementsAre(bullet));
    EXPECT_EQ(group->GetPool<int>(), nullptr);
    group->Destroy();
    EXPECT_THAT(bullet->events, HasSubstr("destroyed"));
}

TEST_F(PoolGroups, GoByTheirNames) {
    PoolGroupDict& groups = PoolManager::groups();
    const auto second = groups.Create("fight"); // stays out of the table
    second->Destroy();
    EXPECT_EQ(groups["fight"], group);

    const Transform other = stage::newObject("Spark");
    group->CreatePool(std::make_shared<PrefabPool>(spark));
    // Pool names come from the template, so a different object called "Spark" collides; GetPool
    // goes by the object and finds nothing.
    EXPECT_THROW(group->CreatePool(std::make_shared<PrefabPool>(other)), stage::KeyTaken);
    EXPECT_EQ(group->GetPool(other), nullptr);

    int created = 0;
    // Kept in a variable because removal has to find the same delegate again; a second removal
    // throws.
    const PoolGroupDict::OnCreatedDelegate count = [&](PoolGroup&) { ++created; };
    groups.AddOnCreatedDelegate("CommonPoolGroup", count);
    EXPECT_EQ(groups.common(), groups.common());
    EXPECT_EQ(created, 1);
    groups.RemoveOnCreatedDelegate("CommonPoolGroup", count);
    EXPECT_THROW(groups.RemoveOnCreatedDelegate("CommonPoolGroup", count), stage::KeyMissing);

    groups.war();
    EXPECT_EQ(groups.Count(), 3);
    groups.DestroyAll();
    EXPECT_EQ(groups.Count(), 0);
    EXPECT_THROW(groups["fight"], stage::KeyMissing);
}

} // namespace
