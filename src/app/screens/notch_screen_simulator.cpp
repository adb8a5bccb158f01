/*
 * Turns the configured inset by the configured rotation and sends it to the engine as a message.
 * `Apply` does so at once if the hub monitor is ready, and otherwise leaves it to the monitor's
 * ready event. The object switches itself off when it starts.
 */
#include "app/screens/notch_screen_simulator.h"
#include "app/shell/native_player_hub_monitor.h"
#include "protocol/messages.h"
#include "stage/scene/scene_object.h"

namespace app {

void NotchScreenSimulator::onStart() { object()->setActive(false); }

void NotchScreenSimulator::Apply() {
    if (!ui::NotchScreenManager::HasInstance()) return;
    const auto monitor = NativePlayerHubMonitor::Instance();
    if (monitor->isReady)
        SendNotchSafeArea();
    else
        monitor->onReadyEvent.add({this, &NotchScreenSimulator::SendNotchSafeArea});
}

void NotchScreenSimulator::SendNotchSafeArea() {
    const auto [left, top, right, bottom] = ui::NotchScreenManager::turned(m_notchSafeInset, m_rotation);
    protocol::FlatBufferBuilder builder;
    protocol::sendToEngine(builder, protocol::CreatesNotchSafeArea(builder, left, top, right, bottom));
}

} // namespace app
