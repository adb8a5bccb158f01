// Holds other widgets, and scrolls them along one axis where the game wants it.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "ui/sandbox/control_looks.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiPanel;

// Tells the engine of drags and of what comes after them. Switched off while the panel does not scroll.
class UiPanelImpl : public foundation::SandboxBehaviour,
                    public stage::BeginDragHandler,
                    public stage::DragHandler,
                    public stage::EndDragHandler,
                    public stage::ScrollHandler {
public:
    // Whose panel it is from now on.
    void setControl(const stage::Ref<UiPanel>& control);

    void onBeginDrag(stage::PointerData& data) override;
    void onDrag(stage::PointerData& data) override;
    void onEndDrag(stage::PointerData& data) override;
    void onScroll(stage::PointerData&) override { tellPlace(); }
    void letGo();           // what the finger holds is hidden
    void tellPlace() const; // where the player has left it
    void SandboxUpdate() override;
    void SandboxOnDisable() override;

private:
    void updateContentsRaycastTarget(bool scrolling);

    bool canTell() const; // the widget and its component are still there

    stage::Ref<UiPanel> m_control;
    bool m_isDragging = false;
    stage::Vector2 m_finger;  // as the last step had it
    stage::Vector2 m_dragged; // from the drag's beginning
    double m_preDragTime = 0;
    float lastSpeed = 0; // squared, as the last frame had it
    bool m_wasScrolling = false;
};

// Makes a drag on a scroll bar one on its panel. A bar that was let go does not stay selected.
class ScrollBarDragEvent : public stage::Script,
                           public stage::BeginDragHandler,
                           public stage::DragHandler,
                           public stage::EndDragHandler,
                           public stage::PointerUpHandler {
public:
    void onBeginDrag(stage::PointerData& data) override;
    void onDrag(stage::PointerData& data) override;
    void onEndDrag(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;
};

class UiPanel : public UiBase {
public:
    // Within what scrolls, and as large as the panel.
    Object rootObject() const override { return m_panelObject; }
    void stopScroll();
    void updateImage() override { refreshScrollImg(); }
    void updateRaycastTarget() override;
    void onDestory() override;

    // The scroll positions of all panels, once a frame.
    static void frameUpdate();

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override { m_refresh = false; }
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    friend class UiPanelImpl;

    std::optional<stage::Axis> axis() const; // along which it scrolls
    bool shows(engine::eScrollBarShowType type) const { return m_panelComp.api_getShowScrollBar() == type; }
    float hidden(stage::Axis axis) const;   // how far the content goes beyond the panel
    float scrolled(stage::Axis axis) const; // 0 at its beginning, 1 at its end
    void updateScrollValue();
    void showBar(bool shown) const;
    void updatePlace();
    void refreshScrollBar();
    void refreshScrollImg();
    void updateMovement() { m_scrollRect->movement = toMovement(m_panelComp._movementType()); }
    void updateCutting();

    Object m_panelObject;
    stage::Ref<UiPanelImpl> m_panelImpl;
    stage::Ref<stage::ScrollView> m_scrollRect;
    std::array<stage::Ref<stage::ScrollBar>, 2> m_bars; // by axis
    engine::sUiPanelComponent m_panelComp;
    bool m_refresh = false;
};

struct cUiPanelFactory : UiFactory<UiPanel, engine::kType_cUiPanelObject> {
    cUiPanelFactory() : UiFactory("Panel") {}
};

} // namespace ui
