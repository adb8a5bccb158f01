#include "stage/ui/text.h"
#include "stage/ui/canvas.h"

namespace stage {

void Text::setText(std::string text) {
    if (m_text == text) return;
    m_text = std::move(text);
    changed();
    if (object()) markLayout(rect());
}

void Text::setSettings(const TextSettings& settings) {
    const bool shown = on();
    if (shown && m_settings.font) m_settings.font->users.erase(this);
    m_settings = settings;
    if (shown && m_settings.font) m_settings.font->users.insert(this);
    setMaterialDirty();
    changed();
    if (object()) markLayout(rect());
}

void Text::onEnable() {
    if (m_settings.font) m_settings.font->users.insert(this);
    changed(); // the font's texture may have changed meanwhile
}

void Text::onDisable() {
    if (m_settings.font) m_settings.font->users.erase(this);
}

void Text::onCanvasChanged() {
    changed();
    markLayout(rect());
}

void Text::changed() {
    m_layout.reset();
    setVerticesDirty();
}

float Text::pixelsPerUnit() const {
    const auto canvas = this->canvas();
    return canvas ? canvas->textPixelsPerUnit() : 1;
}

const TextLayout& Text::layout() {
    if (!m_layout) {
        const bool shows = m_settings.font && (m_settings.size > 0 || m_settings.bestFit);
        m_layout = shows ? layOut(codePoints(m_text), m_settings, rect().rect(), pixelsPerUnit()) : TextLayout();
    }
    return *m_layout;
}

float Text::preferredWidth() const {
    if (!m_settings.font) return 0;
    return measure(codePoints(m_text), m_settings, 0, pixelsPerUnit()).x / pixelsPerUnit();
}

float Text::preferredHeight() const {
    if (!m_settings.font) return 0;
    return measure(codePoints(m_text), m_settings, rect().size().x, pixelsPerUnit()).y / pixelsPerUnit();
}

LayoutWish Text::layoutWish(Axis axis) { return {0, axis == Axis::horizontal ? preferredWidth() : preferredHeight()}; }

Asset<Texture> Text::mainTexture() const { return m_settings.font ? m_settings.font->texture() : Texture::white(); }

void Text::buildMesh(VertexBuilder& builder) {
    const float unitsPerPixel = 1 / pixelsPerUnit();
    for (const TextPicture& picture : layout().pictures) {
        UiVertex vertex;
        Color color = picture.color.value_or(this->color());
        if (picture.color) color.a *= this->color().a;
        vertex.color = toBytes(color);
        const auto corner = [&](float right, float up) {
            vertex.position = {(picture.place.x + right * picture.place.width) * unitsPerPixel,
                               (picture.place.y + up * picture.place.height) * unitsPerPixel, 0};
            vertex.uv0 = {picture.uv.x + right * picture.uv.width, picture.uv.y + up * picture.uv.height, 0, 0};
            return vertex;
        };
        builder.addQuad({corner(0, 1), corner(1, 1), corner(1, 0), corner(0, 0)});
    }
}

} // namespace stage
