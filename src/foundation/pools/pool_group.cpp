/*
 * Lends out copies of scene templates and takes them back for reuse. A group finds or makes the
 * pool for a template, gets an instance from it, and keeps its own list of what is in use beside
 * the pool's lists. On return, the group searches its pools for the one that holds the instance.
 * Returns after a delay, or when particles or sounds end, are coroutines on one host component,
 * recorded by the group so that it can stop them before destroying its pools. Groups are found by
 * name in one app-wide table.
 */
#include "foundation/pools/pool_group.h"
#include "stage/device/platform.h"
#include "stage/scene/app.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"

namespace Quorip {

using stage::Keep;

// Both ways end on the pool manager. Going through the group also records the routine, so the
// group's teardown stops it; a routine of a pool without a group is not stopped that way.
stage::Running AbstractObjectPool::StartCoroutine(stage::Routine<> routine) {
    if (const auto group = poolGroup.lock()) return group->StartCoroutine(std::move(routine));
    return PoolManager::Instance()->run(std::move(routine));
}

// Pools of template copies

void PrefabPool::setDontDestroyOnLoad(bool keep) {
    // Remembered even while there is no parent; `inspectorInstanceConstructor` applies it once the
    // parent exists. Passing false later does not take the mark off the parent again.
    _dontDestroyOnLoad = keep;
    if (keep && parent) parent->staysLoaded = true;
}

void PrefabPool::SelfDestruct() {
    ObjectPool::SelfDestruct();
    if (parent) stage::destroy(parent);
}

void PrefabPool::inspectorInstanceConstructor() {
    ObjectPool::inspectorInstanceConstructor();
    // A template called "Tree(Clone)" gets a parent called "TreePool". A parent that is already
    // there is kept.
    if (!parent) parent = stage::newObject(stage::replaced(prefab->name, "(Clone)", "") + "Pool");
    setDontDestroyOnLoad(_dontDestroyOnLoad);
}

void PrefabPool::send(const Transform& item, std::string_view message) {
    stage::broadcast(item, message, std::static_pointer_cast<PrefabPool>(shared_from_this()));
}

void PrefabPool::ItemSetArg(const Transform& item, const PoolArguments& args) {
    stage::broadcast(item, "SetArg", args);
}

void PrefabPool::nameInstance(const Transform& item) {
    // Called before the instance is listed, so the count is that of the others: with two in the
    // pool, "Tree(Clone)" becomes "Tree003". Culling lowers the count, so a number can come up
    // again.
    item->name = stage::replaced(item->name, "(Clone)", "") + number(totalCount());
}

Transform PrefabPool::Instantiate(const PoolArguments& args) {
    const Transform item = stage::copy(prefab, parent);
    ItemSetArg(item, args);
    return item;
}

// Groups

void PoolGroup::Start() {
    if (logMessages) stage::log("PoolGroup {0}: Initializing..", groupName);
    // Runs the creation callbacks for this name before it returns. If the name is taken, the group
    // stays out of the table.
    PoolManager::groups().Add(shared_from_this());
}

void PoolGroup::Destroy() {
    const auto self = shared_from_this(); // the table may be the last to hold it
    if (logMessages) stage::log("PoolGroup {0}: Destroying...", groupName);
    // Out of the table first, so nobody can look the group up while it comes down. Routines stop
    // next, since they hold instances that the pools are about to destroy.
    PoolManager::groups().Remove(*this);
    StopAllCoroutines();
    // The tables are emptied before the loops, so an instance that turns to the group while being
    // destroyed cannot disturb the iteration.
    for (const auto& [type, pool] : std::exchange(typePools, {})) pool->SelfDestruct();
    for (const auto& pool : std::exchange(_prefabPools, {})) pool->SelfDestruct();
    _spawned.clear();
}

void PoolGroup::CreatePool(const std::shared_ptr<PrefabPool>& pool) {
    const std::string& name = pool->prefab->name;
    if (!GetPool(pool->prefab)) {
        // Templates are also kept by name, so two different ones with the same name cannot share a
        // group. The throw comes before the pool is added.
        const auto [entry, added] = prefabs.try_emplace(name, pool->prefab);
        if (!added && entry->second != pool->prefab)
            throw stage::KeyTaken("the group " + groupName + " has another template named " + name);
        // Weak, because the group owns the pool and a strong link back would keep both alive.
        pool->poolGroup = weak_from_this();
        _prefabPools.push_back(pool);
    }
    prepare(*pool, "PoolGroup {0}: 预实例化对象中 preloadAmount={1} {2}", name);
}

std::shared_ptr<PrefabPool> PoolGroup::GetPool(const Transform& prefab) const {
    for (const auto& pool : _prefabPools) {
        // A pool whose template has gone is reported and passed over; the search goes on.
        if (!pool->prefab)
            stage::logError("SpawnPool {0}: PrefabPool.prefabGO is null", groupName);
        else if (pool->prefab == prefab)
            return pool;
    }
    return nullptr;
}

std::shared_ptr<PrefabPool> PoolGroup::poolOf(const Transform& instance) const {
    for (const auto& pool : _prefabPools)
        if (pool->Contains(instance)) return pool;
    return nullptr;
}

Transform PoolGroup::GetPrefab(const Transform& instance) const {
    const auto pool = poolOf(instance);
    return pool ? pool->prefab : Transform();
}

const Transform& PoolGroup::prefabNamed(const std::string& name) const {
    const auto found = prefabs.find(name);
    if (found == prefabs.end()) throw stage::KeyMissing("the group " + groupName + " has no template named " + name);
    return found->second;
}

Transform PoolGroup::Spawn(const Transform& prefab, const stage::Vector3& position, const stage::Quaternion& rotation,
                           const Transform& parent) {
    auto pool = GetPool(prefab);
    // A template seen for the first time gets a pool with the default settings.
    if (!pool) CreatePool(pool = std::make_shared<PrefabPool>(prefab));
    // Position and rotation travel as arguments of the "SetArg" message, the rotation as a plain
    // four-part vector.
    const Transform instance =
        pool->SpawnInstance({position, stage::Vector4{rotation.x, rotation.y, rotation.z, rotation.w}});
    // None when the pool is at its limit; nothing has been recorded by the group then.
    if (!instance) return {};
    instance->setParent(parent ? parent : pool->parent, Keep::worldPlacement);
    _spawned.push_back(instance);
    // The notice comes last, when the instance is active, has its parent and is on the group's
    // list.
    pool->ItemOnSpawned(instance);
    return instance;
}

stage::Ref<stage::ParticleSystem> PoolGroup::Spawn(const stage::Ref<stage::ParticleSystem>& prefab,
                                                   const stage::Vector3& position, const stage::Quaternion& rotation,
                                                   const Transform& parent) {
    const Transform instance = Spawn(prefab->object(), position, rotation, parent);
    if (!instance) return {};
    const auto emitter = instance->component<stage::ParticleSystem>();
    // The routine is static and takes the group as a shared pointer, so the group outlives the
    // wait even if everyone else lets go of it.
    StartCoroutine(ListenForEmitDespawn(shared_from_this(), emitter));
    return emitter;
}

stage::Routine<> PoolGroup::ListenForEmitDespawn(std::shared_ptr<PoolGroup> group,
                                                 stage::Ref<stage::ParticleSystem> emitter) {
    // A system that has not begun to emit is empty too and would be taken back at once. With a
    // start delay of 1 second the first look comes after 1.25 seconds.
    co_await stage::seconds(emitter->main.startDelay.at(0) + 0.25f);
    for (float waited = 0; emitter; co_await stage::nextFrame()) {
        const Transform instance = emitter->object();
        const auto systems = instance->componentsBelow<stage::ParticleSystem>(true);
        // Systems further down count as well: the instance goes back only when the last of them
        // has no particles.
        if (std::ranges::all_of(systems, [](const auto& system) { return system->empty(); }))
            co_return group->Despawn(instance);
        // Switched off by somebody else, so there is nothing to give back; leftover particles are
        // cleared and the watch ends.
        if (!instance->active()) co_return emitter->clear();
        waited += stage::platform().clock.delta;
        // Passing the limit brings only a warning. The instance is not taken back by force, and
        // the wait goes on.
        if (waited > group->maxParticleDespawnTime)
            stage::logWarning("SpawnPool {0}: Timed out while listening for all particles to die. Waited for {1}sec.",
                              group->groupName, group->maxParticleDespawnTime);
    }
}

stage::Ref<stage::AudioSource> PoolGroup::Spawn(const stage::Ref<stage::AudioSource>& prefab,
                                                const stage::Vector3& position, const stage::Quaternion& rotation,
                                                const Transform& parent) {
    const Transform instance = Spawn(prefab->object(), position, rotation, parent);
    if (!instance) return {};
    const auto source = instance->component<stage::AudioSource>();
    source->play();
    StartCoroutine(ListForAudioStop(shared_from_this(), source));
    return source;
}

stage::Routine<> PoolGroup::ListForAudioStop(std::shared_ptr<PoolGroup> group, stage::Ref<stage::AudioSource> source) {
    // The first look comes a frame after `play`. A source destroyed meanwhile ends the loop, and
    // nothing is given back.
    do co_await stage::nextFrame();
    while (source && source->isPlaying());
    if (source) group->Despawn(source->object());
}

void PoolGroup::Despawn(const Transform& instance) {
    if (stage::App::closing()) return; // everything goes anyway
    const auto pool = poolOf(instance);
    const std::string name = instance ? instance->name : "null";
    if (!pool)
        stage::logError("SpawnPool {0}: {1} not found in SpawnPool", groupName, name);
    else if (pool->DespawnInstance(instance))
        std::erase(_spawned, instance);
    else
        stage::logError("SpawnPool {0}: {1} has already been despawned. You cannot despawn something more than once!",
                        groupName, name);
}

void PoolGroup::Despawn(const Transform& instance, const Transform& parent) {
    if (stage::App::closing()) return;
    // Moved before the pool is asked, so the instance changes parent even if it then turns out not
    // to belong here. It must not be null.
    instance->setParent(parent, Keep::worldPlacement);
    Despawn(instance);
}

void PoolGroup::Despawn(const Transform& instance, float seconds, const Transform& parent) {
    if (stage::App::closing()) return;
    StartCoroutine(DoDespawnAfterSeconds(shared_from_this(), instance, seconds, parent));
}

stage::Routine<> PoolGroup::DoDespawnAfterSeconds(std::shared_ptr<PoolGroup> group, Transform instance, float seconds,
                                                  Transform parent) {
    // With 0.05 seconds left and frames of 0.02, it goes back after the third frame: 0.03, 0.01,
    // -0.01. Zero or less skips the wait.
    while (seconds > 0) {
        co_await stage::nextFrame();
        // Destroyed or switched off in the meantime, so the delayed return is dropped without an
        // error.
        if (!instance || !instance->active()) co_return;
        seconds -= stage::platform().clock.delta;
    }
    if (parent)
        group->Despawn(instance, parent);
    else
        group->Despawn(instance);
}

void PoolGroup::DespawnAll() {
    std::erase_if(_spawned, [](const Transform& instance) { return !instance; });
    // A copy, because `Despawn` erases from the list that is being walked.
    for (const Transform& instance : std::vector(_spawned))
        if (instance) Despawn(instance); // an earlier one may have taken it along
}

bool PoolGroup::IsSpawned(const Transform& instance) const {
    return std::find(_spawned.begin(), _spawned.end(), instance) != _spawned.end();
}

void PoolGroup::Add(const Transform& instance, std::string_view prefabName, bool despawn, bool parent) {
    for (const auto& pool : std::vector(_prefabPools)) {
        // Unlike in `GetPool`, a pool without its template ends the search here, even if a later
        // pool would match.
        if (!pool->prefab) return stage::logError("Unexpected Error: PrefabPool.prefab is null");
        if (pool->prefab->name != prefabName) continue;
        // This also appends the number to the instance's name, so the log line below shows the new
        // name. An instance added as in use is neither activated nor notified.
        pool->AddUnpooled(instance, despawn);
        if (logMessages)
            stage::log("PoolGroup {0}: Adding previously unpooled instance {1}", groupName, instance->name);
        if (parent) instance->setParent(pool->parent, Keep::worldPlacement);
        if (!despawn) _spawned.push_back(instance);
        return;
    }
    stage::logError("PoolGroup {0}: PrefabPool {1} not found.", groupName, prefabName);
}

stage::Running PoolGroup::StartCoroutine(stage::Routine<> routine) {
    // Finished routines are dropped at each start, so the list does not grow with every particle
    // or sound played.
    std::erase_if(corutineList, [](const stage::Running& running) { return !running; });
    return corutineList.emplace_back(PoolManager::Instance()->run(std::move(routine)));
}

void PoolGroup::StopAllCoroutines() {
    for (stage::Running& running : std::exchange(corutineList, {})) running.stop();
}

// The table of groups

std::shared_ptr<PoolGroup> PoolGroupDict::Create(const std::string& groupName) {
    const auto group = std::make_shared<PoolGroup>(groupName);
    group->Start();
    return group;
}

void PoolGroupDict::Add(const std::shared_ptr<PoolGroup>& group) {
    const std::string& name = group->groupName;
    // A group already in the table keeps its place, and the callbacks do not run for the refused
    // one.
    if (!_groups.try_emplace(name, group).second) {
        stage::logError("PoolManager.Add(PoolGroup group), 已经存在groupName={0}的PoolGroup", name);
        return;
    }
    // The callbacks stay registered, so they run again when a group of this name is created anew.
    if (const auto callbacks = onCreatedDelegates.find(name); callbacks != onCreatedDelegates.end())
        callbacks->second(*group);
}

bool PoolGroupDict::Remove(const PoolGroup& group) {
    const auto found = _groups.find(group.groupName);
    // Compared by identity, not just by name: a group that was refused for its name cannot push
    // out the one that holds it.
    if (found == _groups.end() || found->second.get() != &group) {
        stage::logError("PoolManager: Unable to remove '{0}'. GroupPool not in PoolManager", group.groupName);
        return false;
    }
    _groups.erase(found);
    return true;
}

bool PoolGroupDict::Destroy(const std::string& groupName) {
    const auto group = TryGetValue(groupName);
    if (group)
        group->Destroy();
    else
        stage::logError("PoolManager: Unable to destroy '{0}'. Not in PoolManager", groupName);
    return bool(group);
}

void PoolGroupDict::DestroyAll() {
    // Walks a copy, since each group removes itself from the table as it is destroyed.
    for (const auto& [name, group] : std::map(_groups)) group->Destroy();
    _groups.clear();
}

std::shared_ptr<PoolGroup> PoolGroupDict::TryGetValue(const std::string& groupName) const {
    const auto found = _groups.find(groupName);
    return found == _groups.end() ? nullptr : found->second;
}

std::shared_ptr<PoolGroup> PoolGroupDict::operator[](const std::string& groupName) const {
    if (auto group = TryGetValue(groupName)) return group;
    throw stage::KeyMissing(
        stage::format("A PoolGroup with the name '{0}' not found. \nPools=Quorip.PoolGroupDict", groupName));
}

std::shared_ptr<PoolGroup> PoolGroupDict::made(const std::string& groupName) {
    auto group = TryGetValue(groupName);
    return group ? group : Create(groupName);
}

void PoolGroupDict::AddOnCreatedDelegate(const std::string& groupName, OnCreatedDelegate callback) {
    // Only groups added from now on are reported; one that already exists is not.
    onCreatedDelegates[groupName].add(std::move(callback));
}

void PoolGroupDict::RemoveOnCreatedDelegate(const std::string& groupName, const OnCreatedDelegate& callback) {
    const auto found = onCreatedDelegates.find(groupName);
    if (found == onCreatedDelegates.end())
        throw stage::KeyMissing("No OnCreatedDelegates found for PoolGroup name '" + groupName + "'.");
    found->second.remove(callback);
    // An emptied chain is erased, so a further removal for this name throws as if none had ever
    // been added.
    if (found->second.empty()) onCreatedDelegates.erase(found);
}

// The host

stage::Ref<PoolManager> PoolManager::_instance;

PoolGroupDict& PoolManager::groups() { return stage::ofApp<PoolGroupDict>(); }

stage::Ref<PoolManager> PoolManager::Instance() {
    if (!_instance) {
        Transform host = stage::findObject("GameManager");
        if (!host) host = stage::newObject("PoolManager");
        // `onWake` is what sets `_instance`, so the new component has to wake before the return
        // below.
        host->add<PoolManager>();
    }
    return _instance;
}

void PoolManager::onWake() {
    if (_instance && _instance.get() != this) {
        // Only the surplus component goes; the object that carries it stays.
        stage::destroy(stage::Ref<stage::Component>(this));
    } else {
        _instance = this;
        // Applies to the whole host object, so a "GameManager" that was found also outlasts its
        // scene.
        object()->staysLoaded = true;
    }
}

} // namespace Quorip
