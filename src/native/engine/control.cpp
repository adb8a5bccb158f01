#include "native/engine/control.h"
#include "native/engine/object.h"
#include <array>
#include <atomic>
#include <deque>
#include <mutex>
#include <set>

extern "C" void quitPlayerSandbox();

namespace standin {

sBindingBase* (*makers[kType_maxValue])();

namespace {

std::string toText(const Value& value) {
    struct {
        std::string operator()(std::monostate) { return "none"; }
        std::string operator()(std::int64_t number) { return std::to_string(number); }
        std::string operator()(double number) {
            char text[32];
            std::snprintf(text, sizeof text, "%g", number);
            return text;
        }
        std::string operator()(const std::string& text) { return text; }
        std::string operator()(const Bytes&) { return "record"; }
        std::string operator()(void*) { return "address"; }
        std::string operator()(const Function&) { return "function"; }
    } write;
    return std::visit(write, value.content());
}

constexpr bool isEntity[] = {
#define ENGINE_TYPE(Name) false,
#define ENGINE_CLASS_TYPE(Name) #Name[0] == 'c',
#include "engine_api/types.def"
};

class World final : public Control {
public:
    void* create(eSandboxType type) override {
        const auto make = type >= 0 && type < kType_maxValue ? makers[type] : nullptr;
        if (!make) return nullptr;
        void* const object = make();
        if (isEntity[type]) set(object, "guid", sGuid{++guids, 0, 0, 1});
        if (type == kType_sSandbox)
            set(object, "findObject", [this](const Arguments& arguments) { return entityOf(arguments[0]); });
        return object;
    }

    // Not inlined, so that the deletion goes through the table that the object holds now.
    __attribute__((noinline)) void destroy(void* object) override {
        {
            std::lock_guard lock(guard);
            forgetGuid(object);
        }
        delete static_cast<sBindingBase*>(object);
        {
            std::lock_guard lock(guard);
            blocks.erase(object);
        }
        std::free(object);
    }

    void set(void* object, std::string name, Value value) override {
        std::lock_guard lock(guard);
        auto& values = object ? *static_cast<sBindingBase*>(object)->m_sandboxObject : statics;
        values.anyWithClass |= name.find('.') != name.npos;
        if (object && name == "guid") {
            forgetGuid(object);
            entities[value.as<Guid>()] = object;
        }
        values.byName.insert_or_assign(std::move(name), std::move(value));
    }

    Callbacks& callbacks() override { return registered; }

    void post(Bytes message) override { postMessage(std::move(message)); }
    void post(PlayEvent event) override { postPlayEvent(std::move(event)); }

    std::vector<Call> calls() override {
        std::lock_guard lock(guard);
        std::vector<Call> all(noted.begin(), noted.end());
        for (auto& call : all) {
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
        quitPlayerSandbox();
        std::lock_guard lock(guard);
        statics = {};
        registered = {};
        noted.clear();
        guids = 0;
        for (auto& count : ended) count = 0;
    }
    void destroyAll() {
        for (std::unique_lock lock(guard); !blocks.empty(); lock.lock()) {
            void* const object = *blocks.begin();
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
        if (note == Note::yes) {
            if (noted.size() == 10000) noted.pop_front();
            noted.push_back({object || !member.owner ? member.name : withClass(member),
                             const_cast<sBindingBase*>(object),
                             arguments,
                             {}});
        }
        const Value* found = find(object ? *object->m_sandboxObject : statics, member);
        if (!found) return {};
        Value value = *found;
        lock.unlock();
        return value.function() ? (*value.function())(arguments) : value;
    }

    std::mutex guard; // never held while our side or a test is called
    std::set<void*> blocks;
    std::atomic<int> ended[kType_maxValue] = {};

private:
    using Guid = std::array<std::uint32_t, 4>;

    void* entityOf(const Value& guid) {
        std::lock_guard lock(guard);
        const auto found = entities.find(guid.as<Guid>());
        return found == entities.end() ? nullptr : found->second;
    }
    void forgetGuid(void* object) {
        const auto& values = static_cast<sBindingBase*>(object)->m_sandboxObject->byName;
        const auto guid = values.find("guid");
        if (guid == values.end()) return;
        const auto found = entities.find(guid->second.as<Guid>());
        if (found != entities.end() && found->second == object) entities.erase(found);
    }

    static std::string withClass(Member member) { return std::string(member.owner) + '.' + member.name; }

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
    std::deque<Call> noted;
};

World& world() {
    static auto* const all = new World; // outlives every object
    return *all;
}

} // namespace

Callbacks& callbacks() { return world().callbacks(); }
void destroyed(eSandboxType type) { ++world().ended[type]; }
void destroyAll() { world().destroyAll(); }

Value ask(const sBindingBase* object, Member member, std::initializer_list<Value> arguments, Note note) {
    return world().ask(object, member, arguments, note);
}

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
    std::lock_guard lock(standin::world().guard);
    standin::world().blocks.insert(block);
    return block;
}
} // namespace kestrevan::sandbox::binding

standin::Control* standinControl() { return &standin::world(); }
