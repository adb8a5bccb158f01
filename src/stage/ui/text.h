// Shows text on a canvas.
#pragma once
#include "stage/ui/text_graphic.h"
#include "stage/ui/text_layout.h"

namespace stage {

// Its mesh has a quad for each character, the corners clockwise from the upper left one. Without a font, or at size 0,
// it is empty. Its layout is in pixels; divided by these, it is in the rectangle's own space.
class Text : public TextGraphic<TextSettings, TextLayout> {
public:
    float pixelsPerUnit() const;

    float preferredWidth() const override;
    float preferredHeight() const override;
    bool keepsToPixels() const override { return true; }

protected:
    TextLayout makeLayout() override;
    void buildMesh(VertexBuilder& builder) override;

    DESCRIBE(Text, base(TextGraphic))
};

// A quad for each character of a layout. Markup has colours of its own.
void addLetters(VertexBuilder& builder, const TextLayout& layout, const Color& color, float unitsPerPixel = 1);

} // namespace stage
