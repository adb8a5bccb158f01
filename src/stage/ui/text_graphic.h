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
    void onGlyphsMoved() override { relaid(); }
    void requestGlyphs() override {
        relaid();
        layout();
    }
    LayoutPart* layoutPart() override { return this; }
    // A layout asks all of its texts whenever one of them has changed.
    LayoutWish layoutWish(Axis axis) override {
        std::optional<float>& preferred = m_preferred[int(axis)];
        if (!preferred) preferred = axis == Axis::horizontal ? preferredWidth() : preferredHeight();
        return {0, *preferred};
    }

protected:
    virtual Layout makeLayout() = 0;
    void changed() {
        m_preferred.fill({});
        relaid();
    }

private:
    void relaid() {
        m_layout.reset();
        setVerticesDirty();
    }
    void resized() {
        changed();
        if (object()) markLayout(rect());
    }

    std::string m_text;
    Settings m_settings;
    // None: to be made anew.
    std::optional<Layout> m_layout;
    std::array<std::optional<float>, 2> m_preferred; // by axis

    DESCRIBE(TextGraphic, base(Graphic), m_text, m_settings)
};

} // namespace stage
