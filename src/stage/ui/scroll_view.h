// Shows a part of something large, which the player drags and flings.
#pragma once
#include "stage/ui/scroll_bar.h"

namespace stage {

enum class ScrollMovement : std::int32_t { unrestricted, elastic, clamped };
// The last one takes the bar's room from the viewport only while the bar is there, if both lie on the view.
enum class BarVisibility : std::int32_t { permanent, autoHide, autoHideAndExpandViewport };

struct ScrollViewValues {
    bool horizontal = true, vertical = true;
    ScrollMovement movement = ScrollMovement::elastic;
    float elasticity = 0.1f; // about how many seconds the way back takes
    bool inertia = true;
    float deceleration = 0.135f; // what is left of the speed after a second
    // Units for each notch of the wheel. With 1, which stands there where nobody has chosen, it goes as far as
    // elsewhere.
    float sensitivity = 1;

    float horizontalSpacing = 0, verticalSpacing = 0; // between the viewport and a bar

    DESCRIBE(ScrollViewValues, horizontal, vertical, movement, elasticity, inertia, deceleration, sensitivity,
             horizontalSpacing, verticalSpacing)
};

class ScrollView : public UiComponent,
                   public ScrollViewValues,
                   public BeforeDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler {
public:
    Event<Vector2> valueChanged;
    Ref<RectTransform> content;
    Ref<RectTransform> viewport; // none: the object's own rectangle
    bool endless = false;        // whoever owns the content brings it back before it ends

    // From the lower left end, (0, 0), to the upper right one.
    Vector2 position() const;
    void setPosition(Vector2 position);
    void setPosition(Axis axis, float position);
    // Moves the content, in its own units.
    void scrollBy(Axis axis, float by);
    // Moves the content under the player's hand, and tells nobody: for lists that repeat themselves.
    void shift(Axis axis, float by);
    // Of the content, in units a second; 0 once it rests.
    Vector2 velocity() const { return m_velocity; }
    void setVelocity(Vector2 velocity) { m_velocity = velocity; }
    void stop() { m_velocity = {}; }
    bool moves() const;    // so fast that nothing in it can be pressed
    bool dragging() const; // it or one of its bars
    bool inHand() const;   // so, or by the wheel, which may turn on
    // Than can be seen at once, and it may be scrolled to.
    bool hasMore(Axis axis) const { return content && scrolls(axis) && extent(axis).overflows(); }

    const Ref<ScrollBar>& bar(Axis axis) const { return axis == Axis::horizontal ? m_horizontalBar : m_verticalBar; }
    void setBar(Axis axis, const Ref<ScrollBar>& bar);
    BarVisibility barVisibility(Axis axis) const {
        return axis == Axis::horizontal ? m_horizontalVisibility : m_verticalVisibility;
    }
    // What the view no longer decides is again as it was before.
    void setBarVisibility(Axis axis, BarVisibility visibility);

    const RectTransform& view() const { return viewport ? *viewport : rect(); }

    // Moves on what was flung. A subclass may call it from elsewhere than its late update.
    void lateStep();

    void onLateUpdate() override { lateStep(); }
    void onBeforeDrag(PointerData& data) override;
    void onBeginDrag(PointerData& data) override;
    void onDrag(PointerData& data) override;
    void onEndDrag(PointerData& data) override;
    void onScroll(PointerData& data) override;
    void onEnable() override;
    void onDisable() override;

private:
    // Of the view and the content along one axis, in the view's space. Content that is smaller counts as just as large.
    struct Extent {
        float viewStart, viewLength, start, length;
        bool overflows() const { return length > viewLength + 0.01f; } // more than by rounding
    };
    Extent extent(Axis axis) const;
    bool scrolls(Axis axis) const { return axis == Axis::horizontal ? horizontal : vertical; }
    float wayBack(Axis axis) const; // to where the content may be
    float notch(Axis axis) const;   // how far one of the wheel goes
    void move(Axis axis, float by);
    void takeSpeed(); // from the finger
    void glide(Axis axis, float seconds);
    void announce();
    void onHorizontalBar(float value);
    void onVerticalBar(float value);
    void listen(Axis axis, bool on);

    void showBars();
    void chooseBars();
    void makeRoom(Axis axis);
    void giveBack(Axis axis);
    struct BarChoice {
        bool needed = false;
        // Before the view decided that: whether it was shown, and where the viewport's edge beside it was.
        std::optional<bool> shown;
        Ref<RectTransform> window;
        bool atStart = false; // the left or the lower one
        float edge = 0;
    };
    BarChoice& choice(Axis axis) { return m_choices[int(axis)]; }

    Ref<ScrollBar> m_horizontalBar, m_verticalBar;
    BarVisibility m_horizontalVisibility = BarVisibility::permanent, m_verticalVisibility = BarVisibility::permanent;
    BarChoice m_choices[2];                            // by axis
    std::optional<std::array<Vector2, 2>> m_chosenFor; // content and view of these sizes
    Vector2 m_velocity;
    bool m_dragging = false, m_showingBars = false;
    Vector2 m_pressed, m_contentAtPress, m_lastPlace;
    std::optional<Vector2> m_announced;
    double m_wheelRests = 0; // from this real time on

    DESCRIBE(ScrollView, base(ScrollViewValues), content, viewport, m_horizontalBar, m_verticalBar,
             m_horizontalVisibility, m_verticalVisibility)
};

} // namespace stage
