/*
 * Small behaviours of UI objects: one holds the host's ignore-focus flag up while it is enabled,
 * one switches a camera and its background together, and one shows the count of a currency, first
 * from the stored data and then from events.
 */
#include "ui/app_scripts.h"
#include "app/screens/dialog_stack.h"
#include "host/runtime_value.h"
#include "host/sandbox_manager.h"
#include "host/setting.h"

namespace ui {

void UiIgnoreFocusHelper::onEnable() {
    // Remembers the earlier flag, so that onDisable can put it back instead of just clearing it.
    if (const auto host = host::SandboxManager::instance()) initialStatus = std::exchange(host->ignoreFocusFlag, true);
}
void UiIgnoreFocusHelper::onDisable() {
    if (const auto host = host::SandboxManager::instance()) host->ignoreFocusFlag = initialStatus;
}

void UiCameraController::onStart() {
    show(false);
    host::runtimeValue().OnRunningStateChanged.add({this, &UiCameraController::OnRunningStateChanged});
}
void UiCameraController::show(bool shown) {
    m_uiCamera->object()->setActive(shown);
    m_uiBg->object()->setActive(shown);
}

void UiCurrencyWidget::Initialize() { object()->setActive(host::setting().IsApproval()); }

void UiCurrencyWidget::onStart() {
    foundation::CurrencyDataInfo::CurrencyData data{};
    foundation::CurrencyDataInfo::Instance().TryGetCurrencyData(m_Type, data);
    RefreshCountWidget(data.Count);
}

void UiCurrencyWidget::OnEvent(EventType, Arguments arguments) {
    // The first argument is the currency's type as a number, the second its new count; other
    // currencies are ignored.
    if (arguments[0].as<int>() == int(m_Type)) RefreshCountWidget(arguments[1].as<int>());
}

void UiCurrencyWidget::OnAddBtnClick() { app::DialogStack::Instance().Push(app::DialogViewConst::PaymentDialog); }

} // namespace ui
