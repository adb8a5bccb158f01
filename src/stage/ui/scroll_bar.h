// Shows which part of something long can be seen, and lets the player move it.
#pragma once
#include "stage/ui/selectable.h"
#include "stage/ui/track.h"

namespace stage {

class ScrollBar : public Selectable, public DragHandler {
public:
    Event<float> valueChanged;

    // Where the part begins, as a share of the way that it has; and its length as a share of the whole.
    float value() const { return m_value; }
    float size() const { return m_size; }
    void setValue(float value);
    void setSize(float size);
    // With 2 or more, the value takes only so many different ones.
    int numberOfSteps() const { return m_numberOfSteps; }
    void setNumberOfSteps(int steps);

    Direction direction() const { return m_direction; }
    void setDirection(Direction direction);
    const Ref<RectTransform>& handleRect() const { return m_handleRect; }
    void setHandleRect(const Ref<RectTransform>& rect);

    void onPointerDown(PointerData& data) override;
    void onDrag(PointerData& data) override;
    void onEnable() override;
    void onRectChanged() override { showValue(); }

private:
    Ref<RectTransform> track() const;
    float handleSize() const; // on the track: never too small to be taken
    float handleStart() const { return m_value * (1 - handleSize()); }
    void showValue();

    float m_value = 0, m_size = 0.2f;
    std::int32_t m_numberOfSteps = 0;
    Direction m_direction = Direction::leftToRight;
    Ref<RectTransform> m_handleRect;
    float m_grip = 0; // from the finger to the handle's start

    DESCRIBE(ScrollBar, base(Selectable), m_value, m_size, m_numberOfSteps, m_direction, m_handleRect)
};

} // namespace stage
