/*
 * Keeps listeners by name and kind, and calls those of the one kind that a name has at the time.
 * m_listeners holds the listeners, CustomEventFuncTypeDict the present kind of a name. Adding and
 * removing have to keep the two in step, because FireEvent takes the kind from the second and
 * relies on finding its listeners in the first.
 */
#include "audio/controller/bgm_custom_event_handler.h"

namespace audio {

void BGMCustomEventHandler::AddCustomEventListener(const std::string& name, Listener listener, Kind kind) {
    if (name.empty() || !listener) return;
    const auto [event, isNew] = m_listeners.try_emplace({name, kind});
    event->second.add(std::move(listener));
    // A kind that is new for the name takes it over; otherwise the present kind stays.
    if (isNew)
        CustomEventFuncTypeDict.insert_or_assign(name, kind);
    else
        CustomEventFuncTypeDict.try_emplace(name, kind);
}

void BGMCustomEventHandler::RemoveCustomEventListener(const std::string& name, const Listener& listener, Kind kind) {
    const auto event = m_listeners.find({name, kind});
    if (event == m_listeners.end()) return;
    event->second.remove(listener);
    if (!event->second.empty()) return;
    m_listeners.erase(event);
    CustomEventFuncTypeDict.erase(name);
}

void BGMCustomEventHandler::RemoveCustomEventListener(const std::string& name) {
    std::erase_if(m_listeners, [&](const auto& event) { return event.first.first == name; });
    CustomEventFuncTypeDict.erase(name);
}

Value BGMCustomEventHandler::FireEvent(const EventArguments& arguments) {
    if (arguments.empty()) return {};
    const std::string name = arguments[0].as<stage::OptText>().value_or("");
    const auto kind = CustomEventFuncTypeDict.find(name);
    if (kind == CustomEventFuncTypeDict.end()) return {};

    Value answer;
    auto& event = m_listeners.at({name, kind->second});
    if (kind->second == Kind::CustomEventReturnHandler) {
        event(arguments, answer);
        return answer;
    }
    // The kind's number less one counts the name too: CustomEventReturnHandler1arg is 3, so 2
    // values are wanted, and {name, a, b} reaches the listeners as {name, a}.
    const auto wanted = std::ptrdiff_t(kind->second) - 1;
    if (std::ssize(arguments) < wanted) throw stage::IndexError(name + " was fired without all its arguments");
    event(EventArguments(arguments.begin(), arguments.begin() + wanted), answer);
    return answer;
}

std::size_t BGMCustomEventHandler::listeners() const {
    std::size_t count = 0;
    for (const auto& [name, event] : m_listeners) count += event.listeners().size();
    return count;
}

} // namespace audio
