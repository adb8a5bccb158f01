// A number that the player sets by moving a handle.
#pragma once
#include "stage/ui/selectable.h"
#include "stage/ui/track.h"

namespace stage {

class Slider : public Selectable, public DragHandler {
public:
    Event<float> valueChanged;

    float value() const { return m_value; }
    void setValue(float value);
    float minValue() const { return m_minValue; }
    float maxValue() const { return m_maxValue; }
    // The value follows. While the ends are the wrong way round it stays as it is.
    void setMinValue(float value);
    void setMaxValue(float value);
    bool wholeNumbers() const { return m_wholeNumbers; }
    void setWholeNumbers(bool whole);
    float normalizedValue() const; // 0 to 1
    void setNormalizedValue(float value);

    Direction direction() const { return m_direction; }
    void setDirection(Direction direction);
    // What reaches from the start to the value, and what stands at the value. An image that is filled shows it that
    // way.
    const Ref<RectTransform>& fillRect() const { return m_fillRect; }
    const Ref<RectTransform>& handleRect() const { return m_handleRect; }
    void setFillRect(const Ref<RectTransform>& rect);
    void setHandleRect(const Ref<RectTransform>& rect);

    void onPointerDown(PointerData& data) override;
    void onDrag(PointerData& data) override;
    void onEnable() override;

private:
    Ref<RectTransform> track() const;
    void showValue();

    float m_value = 0, m_minValue = 0, m_maxValue = 1;
    bool m_wholeNumbers = false;
    Direction m_direction = Direction::leftToRight;
    Ref<RectTransform> m_fillRect, m_handleRect;
    float m_grip = 0; // from the finger to the value, so that a handle does not jump when it is taken

    DESCRIBE(Slider, base(Selectable), m_value, m_minValue, m_maxValue, m_wholeNumbers, m_direction, m_fillRect,
             m_handleRect)
};

} // namespace stage
