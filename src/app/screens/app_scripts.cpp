/*
 * Keeps parts of the app's own interface in step with state held elsewhere: a flag of the sandbox
 * host, whether a game runs, and the amount of a currency. The camera script hides its background
 * first and then waits for the running state to change. The currency widget reads its count once
 * from the stored data and after that follows events. It needs its currency and its text field set
 * before it starts, which the builder at the end sees to.
 */
#include "app/screens/app_scripts.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/resources.h"
#include "stage/ui/fitters.h"

namespace app {

void UiIgnoreFocusHelper::onEnable() {
    // The old value is kept rather than taken to be false, so helpers can be nested if they are
    // disabled in reverse order. The first saves false and the second true; the second then gives
    // back true, and the first false.
    if (const auto host = host::SandboxManager::instance()) initialStatus = std::exchange(host->ignoreFocusFlag, true);
}
void UiIgnoreFocusHelper::onDisable() {
    if (const auto host = host::SandboxManager::instance()) host->ignoreFocusFlag = initialStatus;
}

void UiCameraController::onStart() {
    show(false);
    settings::runtimeValue().OnRunningStateChanged.add({this, &UiCameraController::OnRunningStateChanged});
}
void UiCameraController::OnRunningStateChanged(bool running) {
    // Without OnlyPlayer nothing here shows the two again once onStart has hidden them.
    if (settings::setting().OnlyPlayer) show(!running); // an editor sees his world between games, too
}
void UiCameraController::show(bool shown) {
    m_uiCamera->object()->setActive(shown);
    m_uiBg->object()->setActive(shown);
}

void UiCurrencyWidget::Initialize() { object()->setActive(settings::setting().IsApproval()); }

void UiCurrencyWidget::onStart() {
    foundation::CurrencyDataInfo::CurrencyData data{};
    // The result is not looked at: when the lookup leaves data as it was, its initial count is
    // shown.
    foundation::CurrencyDataInfo::Instance().TryGetCurrencyData(m_Type, data);
    RefreshCountWidget(data.Count);
}

void UiCurrencyWidget::OnEvent(EventType, Arguments arguments) {
    Initialize(); // the stage may have become another
    // The event carries the currency first and its new count second. Changes of other currencies
    // are passed over.
    if (arguments[0].as<int>() == int(m_Type)) RefreshCountWidget(arguments[1].as<int>());
}

void UiCurrencyWidget::OnAddBtnClick() { app::DialogStack::Instance().Push(app::DialogViewConst::PaymentDialog); }

void addCurrencyWidget(const stage::Ref<stage::SceneObject>& canvas) {
    namespace look = app::look;
    constexpr float height = 64;
    const auto safe = look::safe(canvas);
    const auto ground = look::plate("Gold", safe, look::night, height / 2);
    const auto& object = ground->object();
    // Both anchors are the same point in the middle of the upper edge. The offsets give a height
    // from -88 to -24 but no width; that comes from the size fitter below.
    look::place(ground->rect(), {0.5f, 1}, {0, -24 - height}, {0.5f, 1}, {0, -24});
    const auto line = object->add<stage::HorizontalLayout>();
    line->setPadding({.left = 14, .right = 10});
    line->setChildAlignment(stage::TextAnchor::middleCenter);
    line->set(&stage::LineLayoutValues::spacing, 12);
    line->set(&stage::LineLayoutValues::childForceExpandWidth, false);
    line->set(&stage::LineLayoutValues::childForceExpandHeight, false);
    object->add<stage::SizeFitter>()->setHorizontal(stage::FitMode::preferred);

    look::coin(object, 36);
    const auto count = look::label("Count", object, 30, look::Weight::semiBold, look::paper);
    const auto disc = look::picture("Add", object, 44);
    disc->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Circle"));
    disc->setColor(look::accent);
    const auto add = disc->object()->add<stage::Button>();
    const auto plus = look::label("Plus", add->object(), 34, look::Weight::semiBold, look::paper);
    plus->setText("+");
    plus->rect().stretch();

    const auto widget = object->add<UiCurrencyWidget>();
    widget->m_Type = foundation::ECurrencyType::Glod;
    widget->m_CountText = count;
    add->clicked.add({widget, &UiCurrencyWidget::OnAddBtnClick});
}

} // namespace app
