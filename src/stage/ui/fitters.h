// Give their own object its size.
#pragma once
#include "stage/ui/layout.h"

namespace stage {

enum class FitMode : std::int32_t { off, minimum, preferred };

// To what its content asks for: a text, a picture or a layout on the same object.
class SizeFitter : public UiComponent, public LayoutPart {
public:
    FitMode horizontal() const { return m_horizontal; }
    FitMode vertical() const { return m_vertical; }
    void setHorizontal(FitMode mode);
    void setVertical(FitMode mode);

    LayoutPart* layoutPart() override { return this; }
    Arranges arranges() const override {
        const bool off = m_horizontal == FitMode::off && m_vertical == FitMode::off;
        return off ? Arranges::nothing : Arranges::itself;
    }
    void arrange(Axis axis) override;

private:
    FitMode m_horizontal = FitMode::off, m_vertical = FitMode::off;

    DESCRIBE(SizeFitter, m_horizontal, m_vertical)
};

enum class AspectMode : std::int32_t { off, widthControlsHeight, heightControlsWidth, fitInParent, envelopeParent };

// To a ratio of width to height.
class AspectFitter : public UiComponent, public LayoutPart {
public:
    AspectMode mode() const { return m_mode; }
    float ratio() const { return m_ratio; }
    void setMode(AspectMode mode);
    void setRatio(float ratio);

    LayoutPart* layoutPart() override { return this; }
    Arranges arranges() const override { return m_mode == AspectMode::off ? Arranges::nothing : Arranges::itself; }
    void arrange(Axis axis) override;

private:
    AspectMode m_mode = AspectMode::off;
    float m_ratio = 1;

    DESCRIBE(AspectFitter, m_mode, m_ratio)
};

} // namespace stage
