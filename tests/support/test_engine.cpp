/*
 * Gives each test the same engine control, restarted. The constructor then initialises the binding
 * and registers the callbacks, unless the test wants an engine that is not started. The destructor
 * restarts the engine again and empties the callbacks.
 */
#include "support/test_engine.h"
#include "bindings/binding_delegates_container.h"
#include "bindings/gizmo_api/classes.h"
#include "bindings/host_api/classes.h"
#include "bindings/render_api/classes.h"
#include "bindings/vorko_ui/classes.h"
#include "bridge/sandbox_dll.h"

namespace {

standin::Control& control() { return *bridge::Entry("standinControl").call<standin::Control*>(); }

// The included list expands each callback row into two statements, which drop its function and its
// missed calls. Both are in static members, so they would outlast the test.
void serveNothing() {
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        using Served [[maybe_unused]] = engine::Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    Served::name.function = nullptr;                                                                                   \
    Served::name.missed.clear();
#include "engine_api/with_callbacks.def"
}

} // namespace

TestEngine::TestEngine(Start start) : m_control(control()) {
    m_control.restart();
    if (start == notStarted) return;
    engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
    engine::BindingDelegatesContainer::initBindingDelegates();
    // Drops the calls that the start itself made, so that lastCall() tells only of the test's own.
    m_control.forgetCalls();
}

TestEngine::~TestEngine() {
    m_control.restart();
    serveNothing();
}

std::string TestEngine::lastCall() const {
    const auto calls = m_control.calls();
    return calls.empty() ? "" : calls.back().text;
}
