/*
 * Forwards each call to a single sender kept by the app, so all callers share the same handlers.
 */
#include "foundation/event_bus.h"
#include "stage/scene/of_app.h"

namespace foundation::EventUtil {
namespace {

EventSender<EventType, Arguments>& m_sender() { return stage::ofApp<EventSender<EventType, Arguments>>(); }

} // namespace

void Register(EventType eventType, EventCallback eventHandler) { m_sender().Add(eventType, std::move(eventHandler)); }
void Remove(EventType eventType, const EventCallback& eventHandler) { m_sender().Remove(eventType, eventHandler); }
bool Has(EventType eventType) { return m_sender().Has(eventType); }
// The vector is passed on as a view, not copied: a handler that needs the values later must copy
// them.
void Broadcast(EventType eventType, const std::vector<stage::Value>& eventArg) { m_sender().Send(eventType, eventArg); }
void Clear() { m_sender().Clear(); }

} // namespace foundation::EventUtil
