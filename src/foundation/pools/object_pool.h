// Pools of reusable instances: preloaded at once or over frames, limited in number, and thinned out when many lie idle.
// Usually they belong to a `PoolGroup`.
#pragma once
#include "stage/core/log.h"
#include "stage/core/value.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"
#include <algorithm>

namespace Quorip {

class AbstractObjectPool;
class PoolGroup;

// What a spawned instance is told; its meaning is between the caller and the instance.
using PoolArguments = std::vector<stage::Value>;

// A plain class whose instances want to hear what the pool does with them.
class IPoolItem {
public:
    virtual ~IPoolItem() = default;
    virtual std::string& PName() = 0;
    virtual void PDestruct() = 0;
    virtual void POnSpawned(AbstractObjectPool& pool) = 0;
    virtual void POnDespawned(AbstractObjectPool& pool) = 0;
    virtual void PSetActive(bool active) = 0;
    virtual void PSetArg(const PoolArguments& args) = 0;
};

// The settings. Whoever makes the pool, as a shared one, changes them before registering it.
class AbstractObjectPool : public std::enable_shared_from_this<AbstractObjectPool> {
public:
    virtual ~AbstractObjectPool() = default;
    // With every instance.
    virtual void SelfDestruct() = 0;

    std::weak_ptr<PoolGroup> poolGroup;
    std::string name;

    int preloadAmount = 1;
    bool preloadTime = false; // over frames
    int preloadFrames = 2;    // batches
    float preloadDelay = 0;   // seconds

    bool limitInstances = false;
    int limitAmount = 100;
    bool limitFIFO = false; // at the limit the one in use for longest is taken back

    bool cullDespawned = false;
    int cullAbove = 50;
    int cullDelay = 60; // seconds, before and between the passes
    int cullMaxPerPass = 5;

    bool logMessages = false;

    bool preloaded() const { return _preloaded; }

protected:
    // Runs it on the group or, without one, on the pool manager.
    virtual stage::Running StartCoroutine(stage::Routine<> routine);
    // "001" for the next instance.
    static std::string number(int total) { return stage::toText(total + 1, "#000"); }

    bool _preloaded = false;
};

// How a pool holds its instances. Scene objects are the scene's, all else is shared with those who borrow it.
template <class T>
using Pooled = std::conditional_t<
    std::is_base_of_v<stage::Referable, T>, stage::Ref<T>,
    std::conditional_t<std::is_base_of_v<stage::SharedAsset, T>, stage::Asset<T>, std::shared_ptr<T>>>;

template <class T> class ObjectPool : public AbstractObjectPool {
public:
    using Item = Pooled<T>;

    ObjectPool() { name = "[ObjectPool]" + stage::typeName(typeid(T)); }

    static constexpr bool IsImplementIPoolItem() { return std::is_base_of_v<IPoolItem, T>; }

    // Copies
    std::vector<Item> spawned() const { return _spawned; }
    std::vector<Item> despawned() const { return _despawned; }
    int totalCount() const { return int(_spawned.size() + _despawned.size()); }
    bool Contains(const Item& item) const { return holds(_spawned, item) || holds(_despawned, item); }

    // An active instance: the one idle for longest, or a new one. None at the limit. The notice of spawning is the
    // group's.
    Item SpawnInstance(const PoolArguments& args = {}) {
        if (limitInstances && totalCount() >= limitAmount) ForgetDead();
        if (limitInstances && limitFIFO && int(_spawned.size()) >= limitAmount && !_spawned.empty()) {
            const Item first = _spawned.front();
            inform("[对象池] {0} : 限制数量达到上限! FIFO=True. 将第一个被使用对象设置为闲置状态 {1}...", first);
            DespawnInstance(first);
        }
        while (!_despawned.empty() && !_despawned.front()) _despawned.erase(_despawned.begin());
        Item item;
        if (_despawned.empty()) {
            item = SpawnNew(args);
        } else {
            item = _despawned.front();
            _despawned.erase(_despawned.begin());
            _spawned.push_back(item);
            inform("[对象池] {0} : 从闲置列表取出了一个对象 '{1}'.", item);
            ItemSetArg(item, args);
        }
        if (item) ItemSetActive(item, true);
        return item;
    }

    Item SpawnNew(const PoolArguments& args) {
        if (limitInstances && totalCount() >= limitAmount) {
            inform("[对象池] {0} : 实例对象数量达到上限，不能创建新实例。(Returning null)");
            return {};
        }
        Item item = Instantiate(args);
        nameInstance(item);
        _spawned.push_back(item);
        inform("[对象池] {0} : 创建了一个新对象{1}", item);
        return item;
    }

    // Takes in instances from elsewhere too. False when it was idle already. None at all is a null reference.
    bool DespawnInstance(const Item& instance, bool sendEventMessage = true) {
        refuseNone(instance);
        const Item item = instance; // the caller's may lie in one of the lists
        if (holds(_despawned, item)) {
            if (logMessages)
                stage::logWarning("[对象池] {0} : 设置闲置对象时,对象已经在闲置列表 {1}", name, shown(item));
            return false;
        }
        inform("[对象池] {0} : 设置闲置对象 {1}", item);
        if (auto found = std::find(_spawned.begin(), _spawned.end(), item); found != _spawned.end())
            _spawned.erase(found);
        _despawned.push_back(item);
        if (sendEventMessage) ItemOnDespawned(item);
        ItemSetActive(item, false);
        if (!cullingActive && cullDespawned && totalCount() > cullAbove)
            cullingActive = StartCoroutine(CullDespawned());
        return true;
    }

    // An instance made elsewhere. Neither the limit nor culling looks at it now.
    void AddUnpooled(const Item& item, bool despawn) {
        refuseNone(item);
        nameInstance(item);
        if (despawn) ItemSetActive(item, false);
        (despawn ? _despawned : _spawned).push_back(item);
    }

    void PreloadInstances() {
        if (_preloaded) {
            stage::log("[对象池] {0} : 已经预实例化过，你不能预实例化两次.", name);
            return;
        }
        _preloaded = true;
        if (limitInstances && preloadAmount > limitAmount) {
            stage::logWarning("[对象池] {0} : 你配置的预实例对象数量超过限制数量。强制预实例数量等于限制数量", name);
            preloadAmount = limitAmount;
        }
        if (cullDespawned && preloadAmount > cullAbove)
            stage::logWarning("[对象池] {0} : 你配置的预实例对象数量超过自动清理保留数量，这样很浪费! "
                              "preloadAmount={1}, cullAbove={2}",
                              name, preloadAmount, cullAbove);
        if (!preloadTime) {
            while (totalCount() < preloadAmount) DespawnInstance(SpawnNew({}), false);
            return;
        }
        if (preloadFrames > preloadAmount) {
            stage::logWarning("[对象池] {0} : 每帧预实例数量大于总预实例数量，不合理！ "
                              "preloadFrames={1}, preloadAmount={2}",
                              name, preloadFrames, preloadAmount);
            preloadFrames = preloadAmount;
        }
        StartCoroutine(PreloadOverTime());
    }

    // Those that somebody else destroyed, or that went with their scene.
    void ForgetDead() {
        for (std::vector<Item>* items : {&_spawned, &_despawned})
            std::erase_if(*items, [](const Item& item) { return !item; });
    }

    // Empty lists. What was in them is dropped, not destroyed.
    virtual void inspectorInstanceConstructor() {
        _spawned.clear();
        _despawned.clear();
    }

    void SelfDestruct() override {
        std::vector<Item> all = _spawned; // instances may turn to the pool even now
        all.insert(all.end(), _despawned.begin(), _despawned.end());
        for (; !all.empty(); all.pop_back()) ItemDestruct(all.back());
        _spawned.clear();
        _despawned.clear();
    }

    virtual std::string ToString() const {
        return stage::format("[{3}: spawned={0}, despawned={1}, totalCount={2}]", _spawned.size(), _despawned.size(),
                             totalCount(), name);
    }

    // What becomes of an instance. These are for plain classes, which hear of it when they are an `IPoolItem`.
    virtual void ItemDestruct(const Item& item) { tell(item, &IPoolItem::PDestruct); }
    virtual void ItemOnSpawned(const Item& item) { tell(item, &IPoolItem::POnSpawned, *this); }
    virtual void ItemOnDespawned(const Item& item) { tell(item, &IPoolItem::POnDespawned, *this); }
    virtual void ItemSetActive(const Item& item, bool active) { tell(item, &IPoolItem::PSetActive, active); }
    virtual void ItemSetArg(const Item& item, const PoolArguments& args) { tell(item, &IPoolItem::PSetArg, args); }
    virtual void nameInstance(const Item& item) {
        if constexpr (IsImplementIPoolItem()) item->PName() += number(totalCount());
    }
    virtual Item Instantiate(const PoolArguments& args) {
        if constexpr (std::is_default_constructible_v<T>) {
            const Item item(std::make_shared<T>());
            ItemSetArg(item, args);
            return item;
        } else {
            throw stage::NotSupported("the pool cannot make its instances");
        }
    }

protected:
    // For the log.
    virtual std::string textOf(const Item& item) const {
        if constexpr (IsImplementIPoolItem()) return item->PName();
        return stage::typeName(typeid(T));
    }

private:
    // What `SpawnInstance` gives at the limit, and somebody may hand back.
    static void refuseNone(const Item& item) {
        if (item == Item()) throw stage::NullReference("there is no instance to take into the pool");
    }
    static bool holds(const std::vector<Item>& items, const Item& item) {
        return std::find(items.begin(), items.end(), item) != items.end();
    }
    template <class... Parameters, class... Arguments>
    static void tell(const Item& item, void (IPoolItem::*hook)(Parameters...), Arguments&&... arguments) {
        if constexpr (IsImplementIPoolItem()) ((*item).*hook)(arguments...);
    }
    template <class... Arguments> void inform(std::string_view pattern, const Arguments&... arguments) const {
        if (logMessages) stage::log(pattern, name, shown(arguments)...);
    }
    std::string shown(const Item& item) const { return item ? textOf(item) : "null"; }
    static int shown(int number) { return number; }

    // One instance a frame.
    stage::Routine<> PreloadOverTime() {
        const auto self = shared_from_this();
        co_await stage::seconds(preloadDelay);
        const int amount = preloadAmount - totalCount();
        for (int batch = 0; amount > 0 && batch < preloadFrames && totalCount() <= preloadAmount; ++batch) {
            int size = amount / preloadFrames;
            if (batch == preloadFrames - 1) size += amount % preloadFrames;
            for (; size > 0; --size) {
                if (const Item item = SpawnNew({})) DespawnInstance(item, false);
                co_await stage::nextFrame();
            }
        }
    }

    // Destroys what has been idle for longest. What is in use counts, but stays: the routine waits for it.
    stage::Routine<> CullDespawned() {
        const auto self = shared_from_this();
        inform("[对象池] {0} :  触发清理闲置对象,等待{1}秒开始检测despawns...", cullDelay);
        co_await stage::seconds(cullDelay);
        while (totalCount() > cullAbove) {
            for (int i = 0; i < cullMaxPerPass && totalCount() > cullAbove; ++i) {
                if (_despawned.empty()) {
                    inform("[对象池] {0} : 等待闲置对象，目前闲置对象数量为0。 等待{1}秒再次次检测", cullDelay);
                    break;
                }
                const Item item = _despawned.front();
                _despawned.erase(_despawned.begin());
                ItemDestruct(item);
                inform("[对象池] {0} : 清理数量至{1}个，目前实例对象数量{2}个", cullAbove, totalCount());
            }
            co_await stage::seconds(cullDelay);
        }
        inform("[对象池] {0} : 清理闲置对象完成!停止该协程!");
    }

    std::vector<Item> _spawned;   // in the order of handing out
    std::vector<Item> _despawned; // the one idle for longest first
    stage::Running cullingActive;
};

// For data objects, which bear a number in their own name.
template <class T> class ScriptableObjectPool : public ObjectPool<T> {
public:
    void nameInstance(const Pooled<T>& item) override {
        ObjectPool<T>::nameInstance(item);
        item->name += this->number(this->totalCount());
    }
};

} // namespace Quorip
