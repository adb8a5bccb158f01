/*
 * Shows a game's list through a recycling list whose cells are filled with items that the engine
 * creates. The list's callbacks just queue cells; frameUpdate then works through the queues,
 * reloading changed data, asking for items, reporting visibility and place, and moving items that
 * have appeared below the list into the cells that wait for them. A call to the engine may end the
 * widget, so isShown is asked again between such calls. Property changes take a separate way,
 * through onUpdate or the handlers, to the looks, the scroll settings and the bar.
 */
#include "ui/sandbox/ui_scroller.h"
#include "foundation/sandbox_behaviour.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/control_looks.h"
#include "ui/sandbox/ui_runtime.h"

namespace ui {

using engine::convert;
using foundation::SandboxBehaviourManager;
using stage::Axis;
using stage::Ref;
using stage::Vector2;
using List = stage::RecyclingListValues;

constexpr int mostUnits = 1'000'000; // beside a list

// Items

void ItemCellView::refresh() {
    // Joins the queue that cells also enter when the list hands them out, so a refreshed cell that
    // has an item is announced to the engine again with its present data index.
    if (m_uiScroller) m_uiScroller->addToItemCellViewList(this);
}

void ItemCellView::setInstanceObject(const Object& item) {
    m_instanceObject = item;
    // The item keeps the local placement it had below the list just for a moment: stretching and
    // the unit scale then make it fill the cell.
    item->setParent(object(), stage::Keep::localPlacement);
    item->component<stage::RectTransform>()->stretch();
    item->setLocalScale(stage::Vector3::one);
}

Object UiScrollerDragEvent::scroller(const stage::SceneObject& dragged) {
    // A drag is passed on to a list just from inside a cell that holds an item and still has its
    // list; otherwise the result is empty.
    const auto cell = dragged.componentAbove<ItemCellView>();
    return cell && cell->m_instanceObject && cell->m_uiScroller ? cell->m_uiScroller->gameObject() : Object();
}

// The widget

void UiScroller::onInit() {
    m_scrollerComp = m_bindingObject._sUiScrollerComponent();
    m_graphic = m_gameObject->component<stage::Image>();
    m_scrollRect = m_gameObject->component<stage::ScrollView>();
    m_scrollbar = m_gameObject->componentBelow<stage::ScrollBar>(true);
    m_scrollbar->valueChanged.add({this, &UiScroller::onScrollbarValue});

    m_recyclingList = m_gameObject->component<stage::RecyclingList>();
    const Ref<UiScroller> self = this;
    // Free cells are known by their template: it must not be made anew while the list has any.
    const auto model = stage::loadAsset<stage::Template>("Prefabs/Ui/ItemCellView/ItemCellView");
    // Count and size come from the cached members, not from the engine. The list therefore sees
    // new numbers just when reload copies them, together with the rebuild that they need.
    m_recyclingList->setSource({.count = [self] { return self->m_numOfCellViews; },
                                .size = [self](int) { return self->m_scrollerItemSize; },
                                .cell = [self, model](int, int) -> Ref<stage::RecyclingCell> {
                                    const auto cell =
                                        self->m_recyclingList->reuse(model->root.get()).as<ItemCellView>();
                                    cell->m_uiScroller = self;
                                    self->addToItemCellViewList(cell);
                                    return cell;
                                },
                                .equal = true});
    m_recyclingList->visibilityChanged.clear();
    // The cell is noted here and reported later by tellVisibility, outside the list's own work. A
    // cell that changes twice before that is reported once, with its last state.
    m_recyclingList->visibilityChanged.add([self](const Ref<stage::RecyclingCell>& cell) {
        if (self) addOnce(self->m_visibilityChangedItemCellViews, cell.as<ItemCellView>());
    });
    constexpr float lookAhead = 500;
    m_recyclingList->set(&List::lookAheadBefore, lookAhead);
    m_recyclingList->set(&List::lookAheadAfter, lookAhead);
    m_recyclingList->set(&List::direction, Axis::vertical);
    m_scrollRect->setBar(Axis::horizontal, {});
    m_scrollRect->setBar(Axis::vertical, m_scrollbar);
    m_recyclingList->setPosition(0);

    const auto show = [](const stage::SceneObject& part, const char* picture) {
        part.component<stage::Image>()->setSprite(
            picture ? stage::loadAsset<stage::Sprite>(std::string("Textures/builtin_images/") + picture) : nullptr);
    };
    show(*m_gameObject, nullptr);
    show(*m_scrollbar->object(), "Background");
    show(*m_scrollbar->targetGraphic()->object(), "UISprite");
    SandboxBehaviourManager::Instance().RegisterUpdate({this, &UiScroller::frameUpdate});
}

void UiScroller::onDestory() {
    // Has to name the same object and method as the registration in onInit, and comes before the
    // early return so that it also happens when the scene object is gone.
    SandboxBehaviourManager::Instance().UnregisterUpdate({this, &UiScroller::frameUpdate});
    if (!m_gameObject) return;
    m_scrollbar->valueChanged.removeAll({this, &UiScroller::onScrollbarValue});
    m_recyclingList->setSource({});
    // When UiRuntime::forget calls this, it has already moved the item widgets out of the cells to
    // NoParent, so destroying the cells does not take them along. The source was emptied first, so
    // the list has nothing left to ask for cells with.
    for (const auto& cell : m_recyclingList->container()->object()->children()) stage::destroy(cell);
}

void UiScroller::jumpToDataIndex(int index, int tweenType, float tweenTime) {
    if (!isShown()) return;
    // The game may have added the item just before, as a chat does.
    m_isDataDirty |= !isLoaded();
    reload();
    m_jump = [=, list = m_recyclingList] {
        list->jumpTo(index, {.ease = stage::Ease(tweenType), .seconds = tweenTime});
    };
    // The jump is made at once but also stays in m_jump, so the next reload repeats it after
    // refreshing or rebuilding the list. That reload takes it out, which limits the repetition to
    // one.
    m_jump();
}

void UiScroller::setLinearVelocity(float velocity) {
    m_jump = {}; // which would stop it
    m_recyclingList->setSpeed(velocity);
}

int UiScroller::getDataIndexByObject(const engine::cGameEntity& item) const {
    if (!item) return -1;
    // Looks through active cells alone, so an item whose cell is not in use at the moment gives
    // -1, as an empty entity does.
    for (const auto& cell : m_recyclingList->activeCells())
        if (cell.as<ItemCellView>()->m_instanceObjectGuid == item.guid()) return cell->dataIndex;
    return -1;
}

// In each frame

void UiScroller::frameUpdate() {
    // Whatever the engine is told, it may end the list for it.
    for (const auto step : {&UiScroller::reload, &UiScroller::fillCells, &UiScroller::tellVisibility,
                            &UiScroller::tellPlace, &UiScroller::adoptInstanceObjects})
        if (isShown()) (this->*step)();
}

void UiScroller::tellVisibility() {
    for (const auto& cell : std::exchange(m_visibilityChangedItemCellViews, {}))
        if (cell && isShown())
            m_scrollerComp.notifyItemViewVisibilityChanged(cell->m_instanceObjectGuid, cell->dataIndex, cell->active);
}

void UiScroller::tellPlace() {
    // The engine counts from the other end of the bar: a value of 0.75 is told as 0.25. Clamping
    // turns an overshoot such as 1.1 into 0 instead of -0.1.
    if (std::exchange(m_isScrollbarValueDirty, false))
        m_scrollerComp.api_updateScrollbarValue(stage::clamp(1 - m_scrollbar->value(), 0, 1));
    if (!isShown()) return;
    const float velocity = m_recyclingList->speed();
    // Compared with what the engine has, so a list at rest does not send the same velocity in each
    // frame.
    if (!stage::approximately(m_scrollerComp.api_getLinearVelocity(), velocity))
        m_scrollerComp.notifyLinearVelocityChanged(velocity);
    if (!isShown() || m_numOfCellViews == 0) return;
    const std::pair now{getItemViewIndex(), getDataIndex()};
    // The exchange stores the new pair and yields the old one, so the engine hears of the first
    // item just when one of the two indices has changed. An empty list returns before this and
    // leaves m_first alone.
    if (std::exchange(m_first, now) == now) return;
    m_scrollerComp.api_setItemViewIndex(now.first);
    if (isShown()) m_scrollerComp.api_setDataIndex(now.second);
}

bool UiScroller::isLoaded() const {
    // Compares the numbers that the list was last built with to those the engine has now. It
    // decides in reload between a refresh and a rebuild.
    return m_scrollerComp.api_getNumberOfItems() == m_numOfCellViews &&
           m_scrollerComp.api_getItemSize() == m_scrollerItemSize;
}

void UiScroller::reload() {
    // Both are taken out before any work is done, so a jump or a dirty mark set in the course of
    // it is kept for the next reload.
    const auto jump = std::exchange(m_jump, {});
    const bool dirty = std::exchange(m_isDataDirty, false);
    // With the same count and item size the cells can stay and are just refreshed. If the count
    // goes from 20 to 21, the cached numbers are replaced, the queues of old cells are dropped and
    // the list is built anew at its present position.
    if (dirty && isLoaded()) {
        m_recyclingList->refresh();
    } else if (dirty) {
        m_numOfCellViews = m_scrollerComp.api_getNumberOfItems();
        m_scrollerItemSize = m_scrollerComp.api_getItemSize();
        m_itemCellViews.clear();
        m_visibilityChangedItemCellViews.clear();
        // An empty list never loops, whatever the game has set; updateScrollerComp keeps to the
        // same rule by leaving the loop alone at zero items.
        m_recyclingList->set(&List::loop, m_numOfCellViews > 0 && m_scrollerComp.api_getEnableLoop());
        m_recyclingList->reload(m_recyclingList->position());
    }
    // Comes last because the index may exist only after the rebuild.
    if (jump) jump();
}

// A new cell gets its item from the engine; one that is used again keeps it, for other data.
void UiScroller::fillCells() {
    // The queue is taken away as a whole, so cells that the list hands out while the engine is
    // being called wait for the next frame instead of changing what is iterated.
    for (const auto& cell : std::exchange(m_itemCellViews, {})) {
        if (!cell || !isShown()) continue;
        if (cell->m_instanceObjectGuid != engine::sGuid{}) {
            // The last argument tells the two cases apart: true for a cell that had its item
            // already, false in adoptInstanceObjects, where the item has just come.
            m_scrollerComp.notifyGetCellView(cell->m_instanceObjectGuid, cell->dataIndex, true);
            continue;
        }
        const engine::sGuid item = m_scrollerComp.createInstanceObject();
        // Creating the item may have led to the end of the cell, so the reference is tested again
        // before it is written to.
        if (!cell) continue;
        cell->m_instanceObjectGuid = item;
        // The guid alone is known so far. The cell waits here until adoptInstanceObjects finds a
        // child of the list that shows this guid, which may take several frames.
        addOnce(m_waiting, cell);
    }
}

// The engine shows an item as a child of the list.
void UiScroller::adoptInstanceObjects() {
    if (m_waiting.empty()) return;
    for (const auto& child : m_gameObject->children()) {
        const auto control = UiRuntime::getControlFromGameObject(child);
        if (!control || !control->hasBinding() || !isShown()) continue;
        const engine::sGuid guid = control->bindingObject().guid();
        const auto found = std::ranges::find_if(
            m_waiting, [&](const auto& cell) { return cell && cell->m_instanceObjectGuid == guid; });
        if (found == m_waiting.end()) continue;
        // Copied before the erase, which makes the iterator invalid.
        const auto cell = *found;
        m_waiting.erase(found);
        cell->setInstanceObject(child);
        m_scrollerComp.notifyGetCellView(guid, cell->dataIndex, false);
    }
    // Cells that were destroyed while they waited would otherwise stay here and keep the early
    // return above from working.
    std::erase_if(m_waiting, [](const auto& cell) { return !cell; });
}

// As the engine wants it

void UiScroller::onUpdate() {
    updateUiTransform();
    updateRaycastTarget();
    if (!m_scrollerComp) return;
    updateScrollDirection();
    // The direction may have set the bar's position in the engine, a call after which the list may
    // be gone.
    if (!isShown()) return;
    updateScrollerComp();
    updateImage();
    updateColors();
    updateScrollbar();
}

void UiScroller::updateScrollDirection() {
    const bool across = m_scrollerComp.api_getScrollDirection() == engine::eScrollDirection::Horizontal;
    const Axis axis = across ? Axis::horizontal : Axis::vertical;
    // An unchanged direction ends here, which keeps a bar position chosen by the game. A real
    // change moves the bar to the usual edge, bottom or right, and writes that back to the engine.
    if (m_recyclingList->values().direction == axis) return;
    m_recyclingList->set(&List::direction, axis);
    m_scrollRect->setBar(Axis::horizontal, across ? m_scrollbar : nullptr);
    m_scrollRect->setBar(Axis::vertical, across ? nullptr : m_scrollbar);
    m_scrollerComp.api_setScrollbarPosition(across ? engine::eScrollbarPosition::Bottom
                                                   : engine::eScrollbarPosition::Right);
}

void UiScroller::updateScrollerComp() {
    const auto set = [this](auto value, const auto& to) {
        if (!(m_recyclingList->values().*value == to)) m_recyclingList->set(value, to);
    };
    set(&List::spacing, m_scrollerComp.api_getContentSpacing());
    if (m_scrollerComp.api_getNumberOfItems() > 0) set(&List::loop, m_scrollerComp.api_getEnableLoop());
    // Just the switch is compared, since the speed set here does not vary.
    if (m_recyclingList->values().snapping.on != m_scrollerComp.api_getEnableSnapping())
        m_recyclingList->set(&List::snapping, {.on = m_scrollerComp.api_getEnableSnapping(), .speed = 10});
    m_scrollRect->sensitivity = m_scrollerComp.api_getScrollSensitivity();
    m_scrollRect->inertia = m_scrollerComp.api_getScrollInertia();
    m_scrollRect->movement = toMovement(m_scrollerComp.api_getScrollMovementType());
    m_scrollbar->setInteractable(m_scrollerComp.api_getScrollbarInteractable());
}

void UiScroller::updateImage() {
    // If no sprite is found, the picture that is there stays, such as the built-in ones that
    // onInit gives the bar and its handle.
    const auto show = [](const Ref<stage::Graphic>& graphic, int textureId, const engine::sVector4& rect) {
        if (const auto sprite = getSprite({textureId, {}, {rect.x, rect.y, rect.z, rect.w}}))
            graphic.as<stage::Image>()->setSprite(sprite);
    };
    show(m_graphic, m_scrollerComp.api_getBackgroundImageId(), m_scrollerComp.api_getBackgroundImageRect());
    show(m_scrollbar->object()->component<stage::Image>(), m_scrollerComp.api_getScrollbarImageId(),
         m_scrollerComp.api_getScrollbarImageRect());
    show(m_scrollbar->targetGraphic(), m_scrollerComp.api_getScrollHandleImageId(),
         m_scrollerComp.api_getScrollHandleImageRect());
}

void UiScroller::updateColors() {
    const auto show = [](const Ref<stage::Image>& image, const engine::sColor& color, engine::eImageType type) {
        image->setColor(convert(color));
        image->setType(stage::ImageType(type));
    };
    show(m_graphic.as<stage::Image>(), m_scrollerComp.api_getBackgroundColor(),
         m_scrollerComp.api_getBackgroundImageType());
    show(m_scrollbar->object()->component<stage::Image>(), m_scrollerComp.api_getScrollbarColor(),
         m_scrollerComp.api_getScrollbarImageType());
    show(m_scrollbar->targetGraphic().as<stage::Image>(), m_scrollerComp.api_getScrollHandleColor(),
         m_scrollerComp.api_getScrollHandleImageType());
}

// The bar lies along an edge, and the items keep out of its way.
void UiScroller::updateScrollbar() {
    using engine::eScrollbarPosition;
    using engine::eScrollbarVisibility;
    const auto visibility = m_scrollerComp.api_getScrollbarVisibility();
    const auto needed = visibility == eScrollbarVisibility::Always  ? stage::BarNeeded::always
                        : visibility == eScrollbarVisibility::Never ? stage::BarNeeded::never
                                                                    : stage::BarNeeded::ifNeeded;
    if (m_recyclingList->values().bar != needed) m_recyclingList->set(&List::bar, needed);

    const float width = needed == stage::BarNeeded::never ? 0 : m_scrollerComp.api_getScrollbarWidth();
    // Each length is limited before the sum, so padding plus room stays within two million either
    // way and the integer addition cannot overflow.
    const auto units = [](float length) { return std::clamp(stage::toInt(length), -mostUnits, mostUnits); };
    // With a width of 20, a spacing of 5 and a bar on the right, room is 25, and a right padding
    // of 10 becomes 35.
    const int room = units(width + m_scrollerComp.api_getScrollbarSpacing());
    const engine::sVector4 wanted = m_scrollerComp.api_getContentPadding();
    stage::LayoutPadding padding{units(wanted.x), units(wanted.y), units(wanted.z), units(wanted.w)};

    Vector2 edge{0.5f, 0.5f}; // its middle, as a part of the list
    switch (m_scrollerComp.api_getScrollbarPosition()) {
    case eScrollbarPosition::Top:
        edge = {0.5f, 1};
        padding.top += room;
        break;
    case eScrollbarPosition::Bottom:
        edge = {0.5f, 0};
        padding.bottom += room;
        break;
    case eScrollbarPosition::Left:
        edge = {0, 0.5f};
        padding.left += room;
        break;
    case eScrollbarPosition::Right:
        edge = {1, 0.5f};
        padding.right += room;
        break;
    }
    stage::RectTransform& bar = m_scrollbar->rect();
    // Top and Bottom leave x at 0.5, while Left and Right set it to 0 or 1, so x alone tells a
    // lying bar from a standing one. The comparison is exact because 0.5 has an exact float form.
    const bool across = edge.x == 0.5f;
    m_scrollbar->setDirection(across ? stage::Direction::leftToRight : stage::Direction::bottomToTop);
    // The anchors span the whole edge and the pivot lies on it, so the bar grows inwards. For
    // Right they are (1, 0) and (1, 1) with pivot (1, 0.5), and a size of (width, 0) gives a strip
    // of full height.
    bar.setAnchorMin(across ? Vector2{0, edge.y} : Vector2{edge.x, 0});
    bar.setAnchorMax(across ? Vector2{1, edge.y} : Vector2{edge.x, 1});
    bar.setPivot(edge);
    bar.setAnchoredPosition({});
    bar.setSizeDelta(across ? Vector2{0, width} : Vector2{width, 0});
    if (m_recyclingList->values().padding != padding) m_recyclingList->set(&List::padding, padding);
}

void UiScroller::onPostIncUpdate() {
    // The handlers for padding, position, width, visibility and spacing just set the flag, so a
    // batch that changes several of them lays the bar out once.
    if (m_scrollbarRefresh) updateScrollbar();
}

const PropertyHandlers& UiScroller::handlers() const {
    // The number and size of items have an empty handler on purpose: reload reads them once
    // m_isDataDirty is set, so the list is not rebuilt halfway through a change of its data.
    static const auto all = UiBase::handlers().with<UiScroller>({
        {{"m_contentPadding", "m_scrollbarPosition", "m_scrollbarWidth"}, &UiScroller::m_scrollbarRefresh},
        {{"m_scrollbarVisibility", "m_scrollbarSpacing"}, &UiScroller::m_scrollbarRefresh},
        {{"m_backgroundColor", "m_scrollbarColor", "m_scrollHandleColor"}, &UiScroller::updateColors},
        {{"m_backgroundImageType", "m_scrollbarImageType", "m_scrollHandleImageType"}, &UiScroller::updateColors},
        {{"m_backgroundImage", "m_scrollbarImage", "m_scrollHandleImage"}, &UiScroller::updateImage},
        {{"m_scrollDirection"}, &UiScroller::updateScrollDirection},
        {{"m_scrollSensitivity", "m_contentSpacing", "m_scrollInertia"}, &UiScroller::updateScrollerComp},
        {{"m_scrollMovementType", "m_enableLoop", "m_enableSnapping"}, &UiScroller::updateScrollerComp},
        {{"m_scrollbarInteractable"}, &UiScroller::updateScrollerComp},
        {{"m_isDataDirty"}, &UiScroller::m_isDataDirty},
        {{"m_scrollerItem", "m_itemSize", "m_scrollbarValue", "m_numberOfItems"}, [](UiScroller&) {}},
        {{"m_itemViewIndex", "m_dataIndex", "m_linearVelocity"}, [](UiScroller&) {}},
    });
    return all;
}

} // namespace ui
