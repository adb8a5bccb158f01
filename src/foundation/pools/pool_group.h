// Named groups of pools. A group hands out copies of template objects and instances of plain classes, takes them back,
// also after a while, and goes with all that its pools hold.
#pragma once
#include "foundation/pools/object_pool.h"
#include "stage/core/event.h"
#include "stage/effects/particle_system.h"
#include "stage/sound/sound_components.h"
#include <map>
#include <typeindex>

namespace Quorip {

// A scene object is its own transform.
using Transform = stage::Ref<stage::SceneObject>;

// Copies of one template, kept below one parent and numbered by name. The scripts on a copy and below it hear "SetArg"
// with the arguments, and "OnSpawned" and "OnDespawned" with the pool.
class PrefabPool : public ObjectPool<stage::SceneObject> {
public:
    explicit PrefabPool(Transform prefab) : prefab(std::move(prefab)), m_held(stage::hold(this->prefab)) {}

    const Transform prefab;
    Transform parent; // made on registration when there is none

    bool dontDestroyOnLoad() const { return _dontDestroyOnLoad; }
    // Keeps the parent when scenes change. Clearing it undoes nothing.
    void setDontDestroyOnLoad(bool keep);

    void SelfDestruct() override;
    void inspectorInstanceConstructor() override;
    void ItemDestruct(const Transform& item) override { stage::destroy(item); }
    void ItemOnSpawned(const Transform& item) override { send(item, "OnSpawned"); }
    void ItemOnDespawned(const Transform& item) override { send(item, "OnDespawned"); }
    void ItemSetActive(const Transform& item, bool active) override { item->setActive(active); }
    void ItemSetArg(const Transform& item, const PoolArguments& args) override;
    void nameInstance(const Transform& item) override;
    Transform Instantiate(const PoolArguments& args) override;

protected:
    std::string textOf(const Transform& item) const override { return item->name; }

private:
    void send(const Transform& item, std::string_view message);

    bool _dontDestroyOnLoad = false;
    // A template outside the scenes lives as long as somebody holds it.
    const std::shared_ptr<stage::SceneObject> m_held;
};

class PoolGroup final : public std::enable_shared_from_this<PoolGroup> {
public:
    // `PoolGroupDict::Create` makes and starts one.
    explicit PoolGroup(std::string groupName) : groupName(std::move(groupName)) {}

    const std::string groupName;
    bool logMessages = true;
    float maxParticleDespawnTime = 300; // seconds, after which particles that still live are warned of

    // Registers the group in `PoolManager::groups`.
    void Start();
    void Destroy();

    // Registers the pool, unless there is one of its template or class, and preloads it. A second template of the same
    // name is a taken key.
    void CreatePool(const std::shared_ptr<PrefabPool>& pool);
    template <class T> void CreatePool(const std::shared_ptr<ObjectPool<T>>& pool) {
        if (typePools.try_emplace(typeid(T), pool).second) pool->poolGroup = weak_from_this();
        prepare(*pool, "PoolGroup {0}: 预实例化对象中 preloadAmount={1},  {2}", pool->name);
    }

    // None on a miss.
    std::shared_ptr<PrefabPool> GetPool(const Transform& prefab) const;
    template <class T> std::shared_ptr<ObjectPool<T>> GetPool() const {
        const auto found = typePools.find(typeid(T));
        return found == typePools.end() ? nullptr : std::static_pointer_cast<ObjectPool<T>>(found->second);
    }
    // The template of a copy.
    Transform GetPrefab(const Transform& instance) const;

    // A copy of the template, or none at the limit of its pool, which is made when there is none. The copy is not
    // placed: its scripts hear position and rotation with "SetArg".
    Transform Spawn(const Transform& prefab, const stage::Vector3& position, const stage::Quaternion& rotation,
                    const Transform& parent = {});
    Transform Spawn(const Transform& prefab, const Transform& parent = {}) { return Spawn(prefab, {}, {}, parent); }
    // By the name of a template that has a pool.
    template <class... Arguments> Transform Spawn(const std::string& prefabName, const Arguments&... arguments) {
        return Spawn(prefabNamed(prefabName), arguments...);
    }
    // A copy of the system's object, which goes back by itself when its last particle is gone. Whoever spawns it plays
    // it.
    stage::Ref<stage::ParticleSystem> Spawn(const stage::Ref<stage::ParticleSystem>& prefab,
                                            const stage::Vector3& position, const stage::Quaternion& rotation,
                                            const Transform& parent = {});
    // A copy of the source's object, which plays, and goes back by itself when it has ended.
    stage::Ref<stage::AudioSource> Spawn(const stage::Ref<stage::AudioSource>& prefab, const stage::Vector3& position,
                                         const stage::Quaternion& rotation, const Transform& parent = {});
    stage::Ref<stage::AudioSource> Spawn(const stage::Ref<stage::AudioSource>& prefab, const Transform& parent = {}) {
        return Spawn(prefab, {}, {}, parent);
    }
    // An instance of a plain class.
    template <class T> Pooled<T> Spawn(const PoolArguments& args = {}) {
        auto pool = GetPool<T>();
        if (!pool) CreatePool(pool = std::make_shared<ObjectPool<T>>());
        const Pooled<T> item = pool->SpawnInstance(args);
        if (item) pool->ItemOnSpawned(item);
        return item;
    }

    void Despawn(const Transform& instance);
    void Despawn(const Transform& instance, const Transform& parent);
    // After scaled seconds, unless it is switched off meanwhile.
    void Despawn(const Transform& instance, float seconds, const Transform& parent = {});
    template <class T> void Despawn(const Pooled<T>& item) {
        if (const auto pool = GetPool<T>()) pool->DespawnInstance(item);
    }
    template <class T> void Despawn(const Pooled<T>& item, float seconds) {
        StartCoroutine(despawnLater<T>(shared_from_this(), item, seconds));
    }
    // All that `Spawn` handed out as copies of templates.
    void DespawnAll();
    bool IsSpawned(const Transform& instance) const;

    // Takes in an object made elsewhere, as a copy of the template of that name.
    void Add(const Transform& instance, std::string_view prefabName, bool despawn, bool parent);
    template <class T> void Add(const Pooled<T>& item, bool despawn) {
        if (const auto pool = GetPool<T>())
            pool->AddUnpooled(item, despawn);
        else
            stage::logError("PoolGroup {0}: 添加实例对象时，没找到对应类型的对象池 {1} ", groupName,
                            stage::typeName(typeid(T)));
    }

    // On the pool manager, until it ends or the group does.
    virtual stage::Running StartCoroutine(stage::Routine<> routine);
    virtual void StopAllCoroutines();

private:
    template <class Pool> void prepare(Pool& pool, std::string_view message, const std::string& name) {
        pool.inspectorInstanceConstructor();
        if (pool.preloaded()) return;
        if (logMessages) stage::log(message, groupName, pool.preloadAmount, name);
        pool.PreloadInstances();
    }
    const Transform& prefabNamed(const std::string& name) const;
    std::shared_ptr<PrefabPool> poolOf(const Transform& instance) const;
    static stage::Routine<> DoDespawnAfterSeconds(std::shared_ptr<PoolGroup> group, Transform instance, float seconds,
                                                  Transform parent);
    static stage::Routine<> ListenForEmitDespawn(std::shared_ptr<PoolGroup> group,
                                                 stage::Ref<stage::ParticleSystem> emitter);
    static stage::Routine<> ListForAudioStop(std::shared_ptr<PoolGroup> group, stage::Ref<stage::AudioSource> source);
    template <class T>
    static stage::Routine<> despawnLater(std::shared_ptr<PoolGroup> group, Pooled<T> item, float seconds) {
        co_await stage::seconds(seconds);
        group->Despawn<T>(item);
    }

    std::map<std::type_index, std::shared_ptr<AbstractObjectPool>> typePools;
    std::vector<std::shared_ptr<PrefabPool>> _prefabPools;
    std::map<std::string, Transform> prefabs; // by the template's name
    std::vector<Transform> _spawned;
    std::vector<stage::Running> corutineList;
};

// The live groups by name.
class PoolGroupDict {
public:
    using OnCreatedDelegate = stage::Callback<PoolGroup&>;

    // A new group. When the name is taken, the new one stays out of the table.
    std::shared_ptr<PoolGroup> Create(const std::string& groupName);
    void Add(const std::shared_ptr<PoolGroup>& group);
    bool Remove(const PoolGroup& group);
    bool Destroy(const std::string& groupName);
    void DestroyAll();

    int Count() const { return int(_groups.size()); }
    bool ContainsKey(const std::string& groupName) const { return _groups.contains(groupName); }
    // None on a miss.
    std::shared_ptr<PoolGroup> TryGetValue(const std::string& groupName) const;
    // A miss is a missing key.
    std::shared_ptr<PoolGroup> operator[](const std::string& groupName) const;
    // Made on first use.
    std::shared_ptr<PoolGroup> common() { return made("CommonPoolGroup"); }
    std::shared_ptr<PoolGroup> war() { return made("WarPoolGroup"); }

    // Called whenever a group of that name is registered.
    void AddOnCreatedDelegate(const std::string& groupName, OnCreatedDelegate callback);
    // A missing key when there is none for the name.
    void RemoveOnCreatedDelegate(const std::string& groupName, const OnCreatedDelegate& callback);

private:
    std::shared_ptr<PoolGroup> made(const std::string& groupName);

    std::map<std::string, stage::Event<PoolGroup&>> onCreatedDelegates;
    std::map<std::string, std::shared_ptr<PoolGroup>> _groups;
};

// The script on which the routines of all pools run.
class PoolManager : public stage::Script {
public:
    static PoolGroupDict& groups();
    // Made on first use, on the object "GameManager" if there is one.
    static stage::Ref<PoolManager> Instance();

    void onWake() override;

private:
    static stage::Ref<PoolManager> _instance;
};

} // namespace Quorip
