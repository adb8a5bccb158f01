/*
 * Switches between panels by toggle and keeps the chosen index in one app-wide Chosen, which the
 * toggle handlers write and onEnable reads. That is how a choice made in one view carries over to
 * the next one enabled.
 */
#include "diagnostics/monitor/detail_panel_view.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"

namespace diagnostics {
namespace {

struct Chosen {
    std::size_t m_CurrentVisibleIdx = 0;
};

} // namespace

void DetailPanelView::onWake() {
    for (std::size_t i = 0; i < DetailItemList.size(); ++i)
        DetailItemList[i].Toggle->valueChanged.add([i, panel = DetailItemList[i].Panel](bool on) {
            if (on) stage::ofApp<Chosen>().m_CurrentVisibleIdx = i;
            panel->setActive(on);
        });
}

void DetailPanelView::onEnable() {
    // With index 4 stored, a view of three items shows item 0; the fallback is a local value.
    const std::size_t chosen = stage::ofApp<Chosen>().m_CurrentVisibleIdx,
                      shown = chosen < DetailItemList.size() ? chosen : 0;
    for (std::size_t i = 0; i < DetailItemList.size(); ++i) {
        DetailItemList[i].Toggle->setSilently(i == shown);
        DetailItemList[i].Panel->setActive(i == shown);
    }
}

} // namespace diagnostics
