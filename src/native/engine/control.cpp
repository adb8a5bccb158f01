#include "native/engine/control.h"
#include "native/engine/figures.h"
#include "native/engine/object.h"
#include "native/engine/play.h"
#include <array>
#include <atomic>
#include <deque>
#include <mutex>
#include <set>
#include <unordered_map>

extern "C" void quitPlayerSandbox();

namespace standin {

// Indexed by eSandboxType. Entries start out null before any dynamic initialisation, and one left
// null makes create() answer null.
sBindingBase* (*makers[kType_maxValue])();

namespace {

std::string toText(const Value& value) {
    struct {
        std::string operator()(std::monostate) { return "none"; }
        std::string operator()(std::int64_t number) { return std::to_string(number); }
        std::string operator()(double number) {
            char text[32];
            // At most six significant digits: 0.5 becomes "0.5", 1234567.0 becomes "1.23457e+06".
            std::snprintf(text, sizeof text, "%g", number);
            return text;
        }
        std::string operator()(const std::string& text) { return text; }
        std::string operator()(const Bytes&) { return "record"; }
        std::string operator()(void*) { return "address"; }
        std::string operator()(const std::shared_ptr<const Function>&) { return "function"; }
    } write;
    return std::visit(write, value.content());
}

// create() indexes this by eSandboxType, so types.def must keep the order of that enum. Only class
// types whose name begins with a small c get true, and with it a guid.
constexpr bool isEntity[] = {
#define ENGINE_TYPE(Name) false,
#define ENGINE_CLASS_TYPE(Name) #Name[0] == 'c',
#include "engine_api/types.def"
};

class Engine final : public Control {
public:
    void* create(eSandboxType type, void* owner) override {
        const auto make = type >= 0 && type < kType_maxValue ? makers[type] : nullptr;
        if (!make) return nullptr;
        void* const object = make();
        // The maker has already run without guard, because operator new takes it. The owner must
        // be a live object of this engine, as operator[] would otherwise add a block for it.
        if (owner) {
            std::lock_guard lock(guard);
            blocks[object].owner = owner;
            blocks[owner].parts.insert(object);
        }
        // The first entity after a start gets {1, 0, 0, 1}, the second {2, 0, 0, 1}. set() also
        // enters it in entities, where findObject looks.
        if (isEntity[type]) set(object, "guid", sGuid{++guids, 0, 0, 1});
        if (type == kType_sMeshResource && !get(nullptr, "keepsMeshes").none())
            set(object, "_isPlatformReadable", true);
        if (type == kType_sSandbox)
            set(object, "findObject", [this](const Arguments& arguments) { return entityOf(arguments[0]); });
        return object;
    }

    // Not inlined, so that the deletion goes through the table that the object holds now.
    __attribute__((noinline)) void destroy(void* object) override {
        // Each part removes itself from this object's parts when it is destroyed, so the loop sees
        // a new first part every time and ends with an empty set.
        for (void* part; (part = partOf(object));) destroy(part);
        {
            std::lock_guard lock(guard);
            // Needs the object's values, so it comes before the deletion.
            forgetGuid(object);
            // With the block taken out first, forgetNames() skips names that the object holds
            // itself.
            const auto block = blocks.extract(object);
            forgetNames(object, block.mapped());
            if (const auto owner = blocks.find(block.mapped().owner); owner != blocks.end())
                owner->second.parts.erase(object);
        }
        delete static_cast<sBindingBase*>(object);
        std::free(object);
    }

    void set(void* object, std::string name, Value value) override {
        std::lock_guard lock(guard);
        auto& values = object ? *static_cast<sBindingBase*>(object)->m_sandboxObject : statics;
        // Once true it stays true for these values; until then find() need not build the name with
        // the class.
        values.anyWithClass |= name.find('.') != name.npos;
        if (object && name == "guid") {
            // Must run before the new value is stored: it reads the old guid from the values to
            // drop the old entry.
            forgetGuid(object);
            entities[value.as<Guid>()] = object;
        }
        // Remembers who answers this object, so that destroy() can blank the member instead of
        // leaving a dangling address.
        if (const auto named = blocks.find(value.as<void*>()); named != blocks.end())
            named->second.names.emplace(object, name);
        values.byName.insert_or_assign(std::move(name), std::move(value));
    }

    Value get(void* object, const std::string& name) override {
        std::unique_lock lock(guard);
        const auto& values = (object ? *static_cast<sBindingBase*>(object)->m_sandboxObject : statics).byName;
        const auto found = values.find(name);
        if (found == values.end()) return {};
        return called(found->second, {}, lock);
    }

    Callbacks& callbacks() override { return registered; }

    void post(Bytes message) override { postMessage(std::move(message)); }
    void post(PlayEvent event) override { postPlayEvent(std::move(event)); }
    void answer(std::string request, std::vector<PlayEvent> events) override {
        chooseAnswer(std::move(request), std::move(events));
    }
    void askToLeave() override {
        // QuitGame is looked up when the posted call runs, not now, so a function registered in
        // between counts.
        postCall([this] { registered.ssMirelApi.QuitGame(hostApi()); });
    }
    void leaveGamesIn(int steps) override { standin::leaveGamesIn(steps); }
    void leaveWorldsEmpty() override { standin::leaveWorldsEmpty(); }
    void logScript(int terminal, int level, std::string line) override {
        standin::logScript(terminal, level, std::move(line));
    }
    void shell(std::function<void(const Bytes&)> receiver) override {
        std::lock_guard lock(guard);
        hostShell = std::move(receiver);
    }
    void tellShell(const Bytes& message) {
        std::unique_lock lock(guard);
        // Called from a copy with guard released, so the receiver may use the engine or replace
        // itself.
        const auto receiver = hostShell;
        lock.unlock();
        if (receiver) receiver(message);
    }

    std::vector<Call> calls() override {
        std::lock_guard lock(guard);
        std::vector<Call> all(noted.begin(), noted.end());
        for (auto& call : all) {
            // The text is put together here, on the copies, which keeps noting a call cheap.
            call.text = call.name;
            for (const auto& argument : call.arguments) call.text += ' ' + toText(argument);
        }
        return all;
    }
    void forgetCalls() override {
        std::lock_guard lock(guard);
        noted.clear();
    }

    void restart() override {
        // Comes before the lock, since quitting may call into the engine. Blocks are not touched
        // below: objects still alive go on counting in liveBlocks().
        quitPlayerSandbox();
        std::lock_guard lock(guard);
        statics = {};
        registered = {};
        hostShell = nullptr;
        noted.clear();
        guids = 0;
        for (auto& count : ended) count = 0;
    }
    void destroyAll() {
        // destroy() takes guard itself and may remove many blocks at once, so no iterator is kept:
        // each round locks again and starts from the beginning.
        for (std::unique_lock lock(guard); !blocks.empty(); lock.lock()) {
            void* const object = blocks.begin()->first;
            lock.unlock();
            destroy(object);
        }
    }

    int liveBlocks() override {
        std::lock_guard lock(guard);
        return int(blocks.size());
    }
    int destructions(eSandboxType type) override { return ended[type]; }

    Value ask(const sBindingBase* object, Member member, std::initializer_list<Value> arguments, Note note) {
        std::unique_lock lock(guard);
        if (note != Note::no) {
            // Call 10001 pushes out the oldest one.
            if (noted.size() == 10000) noted.pop_front();
            // Only a static member is noted with its class, as "sBindingApi.instance"; one asked
            // of an object is noted by its bare name.
            noted.push_back({object || !member.owner ? member.name : withClass(member),
                             const_cast<sBindingBase*>(object),
                             arguments,
                             {}});
            if (note == Note::told) countCall(noted.back());
        }
        const Value* found = find(object ? *object->m_sandboxObject : statics, member);
        if (!found) return {};
        return called(*found, arguments, lock);
    }

    struct Block {
        void* owner = nullptr;
        std::set<void*> parts;
        std::set<std::pair<void*, std::string>> names; // members that answer this object
    };
    std::mutex guard; // never held while our side or a test is called
    std::unordered_map<void*, Block> blocks;
    // Atomic because destroyed() counts without guard.
    std::atomic<int> ended[kType_maxValue] = {};

private:
    using Guid = std::array<std::uint32_t, 4>;

    // Takes the value as a copy, made while the lock is still held, so the stored one may be
    // replaced or erased while the function runs. The caller must hold the lock and finds it
    // released afterwards.
    static Value called(Value value, const Arguments& arguments, std::unique_lock<std::mutex>& lock) {
        lock.unlock();
        return value.function() ? (*value.function())(arguments) : value;
    }

    void* entityOf(const Value& guid) {
        std::lock_guard lock(guard);
        const auto found = entities.find(guid.as<Guid>());
        return found == entities.end() ? nullptr : found->second;
    }
    // The caller holds guard. The entry goes only if it still leads to this object, as another may
    // have been set to the same guid since.
    void forgetGuid(void* object) {
        const auto& values = static_cast<sBindingBase*>(object)->m_sandboxObject->byName;
        const auto guid = values.find("guid");
        if (guid == values.end()) return;
        const auto found = entities.find(guid->second.as<Guid>());
        if (found != entities.end() && found->second == object) entities.erase(found);
    }

    // Members that answer the object answer none from now on.
    void forgetNames(void* object, const Block& block) {
        for (const auto& [holder, name] : block.names) {
            // A null holder stands for the statics. Other holders may have been destroyed since,
            // and their values must not be touched.
            if (holder && !blocks.contains(holder)) continue;
            auto& values = (holder ? *static_cast<sBindingBase*>(holder)->m_sandboxObject : statics).byName;
            const auto found = values.find(name);
            // The name may have been given another value in the meantime, which has to stay.
            if (found != values.end() && found->second.as<void*>() == object) found->second = {};
        }
    }
    void* partOf(void* object) {
        std::lock_guard lock(guard);
        const auto& parts = blocks[object].parts;
        return parts.empty() ? nullptr : *parts.begin();
    }

    static std::string withClass(Member member) { return std::string(member.owner) + '.' + member.name; }

    // A value for the class wins: "sTransform._worldScale" is tried before "_worldScale". The
    // pointer leads into the map and holds only while guard is held.
    static const Value* find(const Values& values, Member member) {
        auto found = values.byName.end();
        if (member.owner && values.anyWithClass) found = values.byName.find(withClass(member));
        if (found == values.byName.end()) found = values.byName.find(member.name);
        return found == values.byName.end() ? nullptr : &found->second;
    }

    Values statics;
    std::map<Guid, void*> entities; // those that the sandbox finds
    std::atomic<std::uint32_t> guids = 0;
    Callbacks registered;
    std::function<void(const Bytes&)> hostShell;
    std::deque<Call> noted;
};

Engine& engine() {
    static auto* const all = new Engine; // outlives every object
    return *all;
}

} // namespace

Callbacks& callbacks() { return engine().callbacks(); }
void destroyed(eSandboxType type) { ++engine().ended[type]; }
void eachObject(const std::function<void(const sBindingBase&)>& see) {
    // Guard stays held during the whole walk, so the function given must not create, destroy, set
    // or ask.
    std::lock_guard lock(engine().guard);
    for (const auto& [object, block] : engine().blocks) see(*static_cast<const sBindingBase*>(object));
}
void destroyAll() { engine().destroyAll(); }
void tellShell(const Bytes& message) { engine().tellShell(message); }

Value ask(const sBindingBase* object, Member member, std::initializer_list<Value> arguments, Note note) {
    return engine().ask(object, member, arguments, note);
}

// The pointer is good until the next call on the same thread. Anything but a string gives null.
const char* keep(Value text) {
    static thread_local Value kept;
    kept = std::move(text);
    const auto content = std::get_if<std::string>(&kept.content());
    return content ? content->c_str() : nullptr;
}

} // namespace standin

namespace kestrevan::sandbox::binding {
sBindingBase::sBindingBase() : m_sandboxObject(new standin::Values) {}
sBindingBase::~sBindingBase() { delete m_sandboxObject; }
void* sBindingBase::operator new(std::size_t size) {
    void* const block = std::malloc(size);
    std::lock_guard lock(standin::engine().guard);
    // The block is entered before the constructor runs, so create() finds it when it sets the
    // owner.
    standin::engine().blocks.try_emplace(block);
    return block;
}
} // namespace kestrevan::sandbox::binding

standin::Control* standinControl() { return &standin::engine(); }
