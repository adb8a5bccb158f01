// A long list of equal items. Only what can be seen has an item of the engine, which fills it anew as the list moves.
#pragma once
#include "stage/ui/recycling_list.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiScroller;

// The place of an item in the list.
class ItemCellView : public stage::RecyclingCell {
public:
    stage::Ref<UiScroller> m_uiScroller;
    Object m_instanceObject;              // the item's, once it is shown
    engine::sGuid m_instanceObjectGuid{}; // the item; none until the engine has made it

    // The item fills it.
    void setInstanceObject(const Object& object);
    void refresh() override;

    DESCRIBE(ItemCellView)
};

namespace UiScrollerDragEvent {

// Who else hears of drags on an object: the list that shows it, if one does. An item may take a drag for itself, as a
// list within it does; its own list moves all the same.
Object scroller(const stage::SceneObject& dragged);

} // namespace UiScrollerDragEvent

class UiScroller : public UiBase {
public:
    void updateImage() override;
    void onDestory() override;
    void addToItemCellViewList(const stage::Ref<ItemCellView>& cell) { addOnce(m_itemCellViews, cell); }

    // From 0 on; the type is one of the toolkit's, in the same order.
    void jumpToDataIndex(int index, int tweenType, float tweenTime);
    void setLinearVelocity(float velocity);
    // -1 for what is in no cell that can be seen.
    int getDataIndexByObject(const engine::cGameEntity& item) const;
    // Counted from 1: the data of the first that can be seen, and the place in the list of the first that has an item.
    int getDataIndex() const { return std::max(0, m_recyclingList->firstIndex()) + 1; }
    int getItemViewIndex() const {
        const auto cells = m_recyclingList->activeCells();
        return cells.empty() ? 1 : cells.front()->cellIndex + 1;
    }

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override { m_scrollbarRefresh = false; }
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    using Cells = std::vector<stage::Ref<ItemCellView>>;
    // Games move the list whenever they hear of a cell, and that moves all of them.
    static void addOnce(Cells& cells, const stage::Ref<ItemCellView>& cell) {
        if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
    }

    bool isShown() const { return !retired() && m_scrollerComp && m_gameObject; }
    void frameUpdate();
    bool isLoaded() const; // with as many items as the engine has, and as large
    void reload();
    void fillCells();
    void tellVisibility();
    void tellPlace();
    void adoptInstanceObjects();
    void updateScrollerComp();
    void updateScrollDirection();
    void updateColors();
    void updateScrollbar();
    void onScrollbarValue(float) { m_isScrollbarValueDirty = true; }

    engine::sUiScrollerComponent m_scrollerComp;
    stage::Ref<stage::RecyclingList> m_recyclingList;
    stage::Ref<stage::ScrollView> m_scrollRect;
    stage::Ref<stage::ScrollBar> m_scrollbar;
    float m_scrollerItemSize = 100;
    int m_numOfCellViews = 0;

    // What the engine hears of with the next frame.
    Cells m_itemCellViews, m_visibilityChangedItemCellViews;
    bool m_isScrollbarValueDirty = false;
    std::pair<int, int> m_first;  // item view and data, as it has heard last
    Cells m_waiting;              // for their item to be shown
    bool m_isDataDirty = false;   // the engine wants it loaded anew
    std::function<void()> m_jump; // the game's last one, until the next frame: its items may still move before that
    bool m_scrollbarRefresh = false;
};

struct cUiScrollerObjectFactory : UiFactory<UiScroller, engine::kType_cUiScrollerObject> {
    cUiScrollerObjectFactory() : UiFactory("Scroller") {}
};

} // namespace ui
