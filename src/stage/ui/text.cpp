/*
 * Lays text out in pixels and hands sizes and vertices back in units, with pixelsPerUnit as the
 * scale between the two.
 */
#include "stage/ui/text.h"

namespace stage {

float Text::pixelsPerUnit() const {
    const auto canvas = this->canvas();
    return canvas ? canvas->textPixelsPerUnit() : 1;
}

TextLayout Text::makeLayout() {
    // Best fit can show text even when the set size is 0.
    const bool shows = settings().font && (settings().size > 0 || settings().bestFit);
    return shows ? layOut(codePoints(text()), settings(), rect().rect(), pixelsPerUnit()) : TextLayout();
}

float Text::preferredWidth() const {
    if (!settings().font) return 0;
    return measure(codePoints(text()), settings(), 0, pixelsPerUnit()).x / pixelsPerUnit();
}

// Depends on the present width of the rectangle, so the width has to be settled first.
float Text::preferredHeight() const {
    if (!settings().font) return 0;
    return measure(codePoints(text()), settings(), rect().size().x, pixelsPerUnit()).y / pixelsPerUnit();
}

void Text::buildMesh(VertexBuilder& builder) { addLetters(builder, layout(), color(), 1 / pixelsPerUnit()); }

void addLetters(VertexBuilder& builder, const TextLayout& layout, const Color& color, float unitsPerPixel) {
    for (const TextPicture& picture : layout.pictures) {
        UiVertex vertex;
        Color own = picture.color.value_or(color);
        // A colour of its own still fades with the text: 0.5 in a text of 0.5 gives 0.25.
        if (picture.color) own.a *= color.a;
        // White leaves the picture's own colours as they are; only alpha is kept.
        if (picture.hasColors) own = {1, 1, 1, own.a};
        vertex.color = toBytes(own);
        const auto corner = [&](float right, float up) {
            vertex.position = {(picture.place.x + right * picture.place.width) * unitsPerPixel,
                               (picture.place.y + up * picture.place.height) * unitsPerPixel, 0};
            vertex.uv0 = {picture.uv.x + right * picture.uv.width, picture.uv.y + up * picture.uv.height, 0,
                          float(picture.hasColors)};
            return vertex;
        };
        // Clockwise from the upper left corner.
        builder.addQuad({corner(0, 1), corner(1, 1), corner(1, 0), corner(0, 0)});
    }
}

} // namespace stage
