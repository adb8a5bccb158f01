// The stand-in's objects: the 24 bytes that our side sees, and named values behind them.
#pragma once
#include "native/engine/control.h"
#include <map>

#define EXPORT __attribute__((used, visibility("default")))

namespace standin {
struct Values {
    std::map<std::string, Value, std::less<>> byName;
    bool anyWithClass = false;
};
} // namespace standin

namespace kestrevan::sandbox::binding {
class sBindingBase {
public:
    sBindingBase();
    sBindingBase(const sBindingBase&) = delete;
    virtual ~sBindingBase(); // the only virtual function: slots 0 and 1
    EXPORT eSandboxType getType() { return m_type; }

    // The block is freed by Control::destroy: an object that our side has hooked never comes here.
    static void* operator new(std::size_t size);
    static void operator delete(void*) {}

    standin::Values* m_sandboxObject;
    eSandboxType m_type = kType_sBindingBase;
};
static_assert(sizeof(sBindingBase) == 24);
} // namespace kestrevan::sandbox::binding

namespace standin {

struct Member {
    Member(const char* plainEntry) : owner(nullptr), name(plainEntry) {}
    Member(const char* owner, const char* name) : owner(owner), name(name) {}

    const char *owner, *name;
};

enum class Note { no, yes, told }; // told: nothing is asked, so it counts as sent
// Notes the call and gives what is stored for the member, or what the function stored there makes of the arguments.
Value ask(const sBindingBase* object, Member member, std::initializer_list<Value> arguments, Note note);
// Keeps the text until the next call on this thread.
const char* keep(Value text);

template <class T, class... A> T answer(const sBindingBase* object, Member member, A... arguments) {
    constexpr Note note = std::is_void_v<T> ? Note::told : sizeof...(A) ? Note::yes : Note::no;
    Value value = ask(object, member, {Value(arguments)...}, note);
    if constexpr (std::is_same_v<T, Text>)
        return keep(std::move(value));
    else if constexpr (!std::is_void_v<T>)
        return value.as<T>();
}
// Engine objects of all classes share one instance of the above.
template <class T, class... A>
    requires std::is_class_v<std::remove_pointer_t<T>>
T answer(const sBindingBase* object, Member member, A... arguments) {
    return static_cast<T>(answer<void*>(object, member, arguments...));
}

template <class T, class... A> void fill(const sBindingBase* object, Member member, T& record, A... arguments) {
    const Value value = ask(object, member, {Value(arguments)...}, sizeof...(A) ? Note::yes : Note::no);
    if (!value.none()) record = value.as<T>();
}

// Notes the call of an entry that the engine serves itself.
template <class... A> void note(Member member, A... arguments) {
    ask(nullptr, member, {Value(arguments)...}, Note::told);
}

void destroyed(eSandboxType type);
// Those that there are, one after the other. Call nobody meanwhile.
void eachObject(const std::function<void(const sBindingBase& object)>& see);
void destroyAll();

void* hostApi(); // null while the engine is not initialised
int steps();     // since it was initialised
// For the next step.
void postCall(std::function<void()> call);
void postMessage(Bytes message);
void postPlayEvent(PlayEvent event);
void tellShell(const Bytes& message);
void log(const char* level, Text channel, Text message);
void logScript(int terminal, int level, std::string line);
void forgetScriptLogs();

// How to make an object of each class.
extern sBindingBase* (*makers[kType_maxValue])();

Callbacks& callbacks();
#define ENGINE_CLASS(Name, Base)                                                                                       \
    inline Name##Callbacks& callbacksOf(native::Name*) { return callbacks().Name; }
#include "engine_api/with_callbacks.def"

} // namespace standin

extern "C" EXPORT standin::Control* standinControl();
