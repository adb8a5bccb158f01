// What all texts have in common: characters, settings with a font, and a layout that is made when somebody needs it.
#pragma once
#include "stage/ui/canvas.h"
#include "stage/ui/font.h"
#include "stage/ui/graphic.h"
#include "stage/ui/layout.h"
#include <optional>

namespace stage {

template <class Settings, class Layout> class TextGraphic : public Graphic, public FontUser, public LayoutPart {
public:
    const std::string& text() const { return m_text; }
    void setText(std::string text) {
        if (m_text == text) return;
        m_text = std::move(text);
        resized();
    }
    // How it is set, one by one: text->set(&TextSettings::size, 20).
    const Settings& settings() const { return m_settings; }
    template <class T> void set(T Settings::* setting, const std::type_identity_t<T>& value) {
        if (m_settings.*setting == value) return;
        Settings changed = m_settings;
        changed.*setting = value;
        setSettings(changed);
    }
    void setSettings(const Settings& settings) {
        const bool shown = on();
        if (shown && m_settings.font) m_settings.font->users.erase(this);
        m_settings = settings;
        if (shown && m_settings.font) m_settings.font->users.insert(this);
        setMaterialDirty();
        resized();
    }

    const Layout& layout() {
        if (!m_layout) m_layout = makeLayout();
        return *m_layout;
    }
    // Of the whole text, in units: without wrapping, and at the present width.
    virtual float preferredWidth() const = 0;
    virtual float preferredHeight() const = 0;

    Asset<Texture> mainTexture() const override {
        return m_settings.font ? m_settings.font->texture() : Texture::white();
    }
    void onEnable() override {
        if (m_settings.font) m_settings.font->users.insert(this);
        changed(); // the font's texture may have changed meanwhile
    }
    void onDisable() override {
        if (m_settings.font) m_settings.font->users.erase(this);
    }
    void onRectChanged() override { changed(); }
    void onCanvasChanged() override { resized(); }
    void onGlyphsMoved() override { changed(); }
    LayoutPart* layoutPart() override { return this; }
    LayoutWish layoutWish(Axis axis) override {
        return {0, axis == Axis::horizontal ? preferredWidth() : preferredHeight()};
    }

protected:
    virtual Layout makeLayout() = 0;
    void changed() {
        m_layout.reset();
        setVerticesDirty();
    }

private:
    void resized() {
        changed();
        if (object()) markLayout(rect());
    }

    std::string m_text;
    Settings m_settings;
    std::optional<Layout> m_layout; // none: to be made anew

    DESCRIBE(TextGraphic, base(Graphic), m_text, m_settings)
};

} // namespace stage
