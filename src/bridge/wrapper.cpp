#include "bridge/wrapper.h"
#include "stage/core/error.h"
#include "stage/core/log.h"
#include <array>
#include <mutex>
#include <unordered_map>

// The engine's root class as a giver of names; see bindings/declare.h.
namespace kestrevan::sandbox::binding {
class __attribute__((visibility("hidden"))) sBindingBase {
public:
    static auto getType() {
        struct Entry {};
        return Entry{};
    }
};
} // namespace kestrevan::sandbox::binding

namespace engine {
namespace {

// A virtual table as the engine's compiler lays it out: offset to top and type information stand before the address
// that an object holds, its complete destructor and its deleting one at that address.
using Table = void**;
Table& tableOf(void* object) { return *static_cast<Table*>(object); }
void onDelete(void* address) noexcept;
bool isHooked(void* object) { return tableOf(object)[1] == reinterpret_cast<void*>(&onDelete); }

struct Registry {
    std::mutex guard;
    std::unordered_map<void*, std::shared_ptr<EngineObject>> NativeToManagedMap;
    // The engine's own table, and our copy of it: one for each table met, never for a wrapper class.
    std::unordered_map<Table, std::array<void*, 4>> hookedTables;

    // After a large world the map is too large as well.
    void shrink() noexcept {
        if (NativeToManagedMap.bucket_count() < 1024 + 16 * NativeToManagedMap.size()) return;
        try {
            NativeToManagedMap.rehash(0);
        } catch (const std::bad_alloc&) {} // it stays as it is
    }
};
// Outlives every engine object.
Registry& registry() {
    static auto* const all = new Registry;
    return *all;
}

// Ends the record of an object and gives the object its own table back, which is the result: null for an unknown one.
Table release(void* address) noexcept {
    auto& all = registry();
    std::lock_guard lock(all.guard);
    const auto node = all.NativeToManagedMap.extract(address);
    if (!node) return nullptr;
    node.mapped()->address = nullptr;
    all.shrink();
    return tableOf(address) = node.mapped()->ownTable;
}

// Stands in the deleting slot of the hooked tables. The object's own destructor runs here; the engine frees the block.
void onDelete(void* address) noexcept {
    const Table own = release(address);
    if (!own) return;
    reinterpret_cast<void (*)(void*)>(own[0])(address);
    release(address); // bound anew by a callback that the destructor called
}

} // namespace

sBindingBase::sBindingBase(void* address) {
    if (!address) return;
    auto& all = registry();
    std::lock_guard lock(all.guard);
    auto& object = all.NativeToManagedMap[address];
    if (object && !isHooked(address)) { // a new object in the block of one that ended unheard
        object->address = nullptr;
        object = nullptr;
    }
    if (!object) {
        const Table own = tableOf(address);
        const std::array copy{own[-2], own[-1], own[0], reinterpret_cast<void*>(&onDelete)};
        auto& hooked = all.hookedTables.try_emplace(own, copy).first->second;
        object = std::make_shared<EngineObject>(address, own);
        tableOf(address) = &hooked[2];
    }
    m_object = object;
}

eSandboxType sBindingBase::type() const {
    static constinit bridge::Entry entry{typeid(decltype(native::sBindingBase::getType()))};
    return entry.call<eSandboxType>(self());
}

std::size_t boundObjects() {
    std::lock_guard lock(registry().guard);
    return registry().NativeToManagedMap.size();
}

void bindCaller(void* address) {
    if (address && !isHooked(address)) sBindingBase{address};
}

Text textFrom(const char* text) {
    if (!text) return std::nullopt;
    if (stage::isUtf8(text)) return text;
    stage::logWarning("The engine gave a text that is no UTF-8.");
    return "";
}

void throwNoObject(bool deleted) {
    throw stage::NullReference(deleted ? "The engine has deleted this object." : "There is no engine object.");
}

} // namespace engine
