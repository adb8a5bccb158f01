// App-level happenings, announced to whoever listens. Main thread only; a broadcast returns when all have heard.
#pragma once
#include "stage/core/event.h"
#include "stage/core/value.h"
#include <span>
#include <unordered_map>

namespace foundation {

// A chain of handlers for each key. A round walks the chain as it began, and a handler that throws ends it.
template <class Key, class Argument> class EventSender {
public:
    using EventCallback = stage::Callback<Argument>;

    void Add(Key key, EventCallback handler) { m_dict[key].add(std::move(handler)); }
    // However often it was added.
    void Remove(Key key, const EventCallback& handler) {
        auto found = m_dict.find(key);
        if (found == m_dict.end()) return;
        found->second.removeAll(handler);
        if (found->second.empty()) m_dict.erase(found);
    }
    bool Has(Key key) const { return m_dict.contains(key); }
    void Send(Key key, Argument argument) {
        if (auto found = m_dict.find(key); found != m_dict.end()) found->second(argument);
    }
    void Clear() { m_dict.clear(); }

private:
    std::unordered_map<Key, stage::Event<Argument>> m_dict;
};

namespace EventUtil {

// Behind each the arguments of its handlers, if any.
enum class EventType {
    kInviteErrors,         // localised text
    kLogoutConfirm,        //
    kLogoutCancel,         //
    kCheckSpeakerState,    //
    kCurrencyChange,       // ECurrencyType, count
    kAvatarItemChange,     // the item
    kServerConfigObtained, // text of the configuration
    kServerConfigSuccess,  //
    kServerConfigFailed,   // text of the error
    kLoginUiPage,          //
    kSetLoginFlowEnd,      //
    kOnJoinGame,           //
    kOnQuitGame,           //
    kOnNetWorkClose,       //
    kChangeTeleportImage,  // 1, texture id
    kRemoveTeleportImage,  //
};

// Valid during the call.
using Arguments = std::span<const stage::Value>;
using EventCallback = stage::Callback<Arguments>;

void Register(EventType eventType, EventCallback eventHandler);
void Remove(EventType eventType, const EventCallback& eventHandler);
bool Has(EventType eventType);
void Broadcast(EventType eventType, const std::vector<stage::Value>& eventArg = {});
void Clear();

} // namespace EventUtil
} // namespace foundation
