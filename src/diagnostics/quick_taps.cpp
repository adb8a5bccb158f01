/*
 * Counts taps on a button and opens the tool at the third, and puts such buttons in a row that
 * they share. The first tap starts a second of unscaled time in onUpdate, whose end takes back
 * taps that were too few.
 */
#include "diagnostics/quick_taps.h"
#include "diagnostics/look.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/ui_runtime.h"

namespace diagnostics {

// The button must be set by now; offerTrigger does so right after it adds the script.
void QuickTaps::onStart() { button->clicked.add({this, &QuickTaps::OnButtonClicked}); }

void QuickTaps::OnButtonClicked() {
    constexpr int enough = 3;
    m_startCalc = true;
    if (++m_counter < enough) return;
    // The second runs on, so three more taps within it open again.
    m_counter = 0;
    Open();
}

// Counted from the first tap, however many follow.
void QuickTaps::onUpdate() {
    if (!m_startCalc) return;
    m_accTime += stage::platform().clock.unscaledDelta;
    if (m_accTime < 1) return;
    m_startCalc = false;
    m_counter = 0;
    m_accTime = 0;
}

stage::Ref<stage::Button> addTriggerButton(const char* label) {
    const auto& parent = ui::UiRuntime::Instance()->UiRoot;
    auto canvas = parent->find("DebugTriggers");
    if (!canvas) {
        look::addWindow("DebugTriggers", [](const auto& root) {
            const auto row = look::row("Row", root);
            look::place(*row->template component<stage::RectTransform>(), {0.5f, 1}, {-300, -52}, {0.5f, 1}, {300, -8});
            row->template component<stage::HorizontalLayout>()->setChildAlignment(stage::TextAnchor::middleCenter);
        });
        canvas = stage::copy(stage::loadAsset<stage::Template>("DebugTriggers")->root.get(), parent);
        // The next call finds the shared canvas by this name.
        canvas->name = "DebugTriggers";
        canvas->component<stage::Canvas>()->setSortingOrder(ui::UiCanvasImpl::Top); // below the tools
    }
    const auto button = look::button(label, canvas->find("Row"), label);
    look::wish(button->object(), 150, look::controlHeight);
    return button;
}

} // namespace diagnostics
