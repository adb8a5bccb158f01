// Shows text on a canvas.
#pragma once
#include "stage/ui/graphic.h"
#include "stage/ui/layout.h"
#include "stage/ui/text_layout.h"

namespace stage {

// Its mesh has a quad for each character, the corners clockwise from the upper left one. Without a font, or at size 0,
// it is empty.
class Text : public Graphic, public FontUser, public LayoutPart {
public:
    const std::string& text() const { return m_text; }
    void setText(std::string text);
    // How it is set, one by one: text->set(&TextSettings::size, 20).
    const TextSettings& settings() const { return m_settings; }
    template <class T> void set(T TextSettings::* setting, const std::type_identity_t<T>& value) {
        if (m_settings.*setting == value) return;
        TextSettings changed = m_settings;
        changed.*setting = value;
        setSettings(changed);
    }
    void setSettings(const TextSettings& settings);

    // Where everything stands, in pixels; divided by these, in the rectangle's own space.
    const TextLayout& layout();
    float pixelsPerUnit() const;

    // Of the whole text, in units: without wrapping, and at the present width.
    float preferredWidth() const;
    float preferredHeight() const;

    Asset<Texture> mainTexture() const override;
    bool keepsToPixels() const override { return true; }
    void onEnable() override;
    void onDisable() override;
    void onRectChanged() override { changed(); }
    void onCanvasChanged() override;
    void onGlyphsMoved() override { changed(); }
    LayoutPart* layoutPart() override { return this; }
    LayoutWish layoutWish(Axis axis) override;

protected:
    void buildMesh(VertexBuilder& builder) override;

private:
    void changed();

    std::string m_text;
    TextSettings m_settings;
    std::optional<TextLayout> m_layout; // none: to be made anew

    DESCRIBE(Text, base(Graphic), m_text, m_settings)
};

} // namespace stage
