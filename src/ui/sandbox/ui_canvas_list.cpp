/*
 * Keeps the canvases in the order of adding; each update drops released ones, fits the active
 * screens to the size, and renumbers the bound ones if the dirty flag is set, as add does.
 */
#include "ui/sandbox/ui_canvas_list.h"
#include "ui/sandbox/ui_roots.h"

namespace ui {

void UiCanvasList::add(const stage::Ref<UiRoot>& root) {
    m_canvasList.push_back(root);
    m_isCanvasSortOrderDirty = true;
}

void UiCanvasList::update() {
    std::erase(m_canvasList, nullptr);
    for (const auto& root : m_canvasList)
        if (const auto screen = root.as<UiScreen>(); screen && screen->gameObject()->active())
            screen->updateScaleAndSize();
    if (std::exchange(m_isCanvasSortOrderDirty, false)) updateScreenCanvasSortingOrder();
}

void UiCanvasList::updateScreenCanvasSortingOrder() const {
    std::vector<std::pair<std::pair<int, int>, stage::Ref<stage::Canvas>>> sorted;
    for (const auto& root : m_canvasList)
        if (const auto screen = root.as<UiScreen>(); screen && screen->isBindingValid())
            sorted.emplace_back(screen->orders(), screen->gameObject()->component<stage::Canvas>());
    // Stable, so equal pairs keep their order of adding: screens with (0, 1), (0, 0) and (0, 1)
    // get the orders 2, 1 and 3.
    std::ranges::stable_sort(sorted, {}, [](const auto& each) { return each.first; });
    int order = 0;
    for (const auto& [orders, canvas] : sorted) canvas->setSortingOrder(++order);
}

} // namespace ui
