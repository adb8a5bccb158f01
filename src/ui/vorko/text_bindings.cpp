// What elements say.
#include "stage/ui/text.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/font_manager.h"

namespace ui {
namespace {

// The font that was asked for last counts, also when an earlier one takes longer to load.
class VorkoUIText : public stage::Text {
public:
    // Raising the number makes a load still under way from setFontLater fail its check, so it
    // can't replace this font.
    void setFont(const std::string& name) {
        ++m_request;
        set(&stage::TextSettings::font, FontManager::Get(name));
    }
    void setFontLater(const std::string& name) {
        // The number is raised and captured before GetAsync starts, so the check also holds if the
        // font arrives at once. Example: request 1 is loading, setFont raises the number to 2, and
        // the late font is dropped as 1 is not 2.
        FontManager::GetAsync(name, [text = stage::Ref<VorkoUIText>(this), request = ++m_request](const auto& font) {
            if (text && text->m_request == request) text->set(&stage::TextSettings::font, font);
        });
    }

    DESCRIBE(VorkoUIText, base(stage::Text))

private:
    int m_request = 0;
};

} // namespace

// The first name is the engine's property, the second the member of TextSettings, and they may
// differ.
#define SETTING(name, setting) SET(name, to.set(&stage::TextSettings::setting, value))

BINDING(VorkoUITextBinding, sVorkoUITextComponent, VorkoUIText) {
    SET(text, to.setText(value.value_or("")));
    SETTING(alignByGeometry, alignByGeometry);
    SETTING(alignment, anchor);
    SET(color, to.setColor(value));
    SETTING(fontSize, size);
    SETTING(fontStyle, style);
    SETTING(lineSpacing, lineSpacing);
    SETTING(resizeTextForBestFit, bestFit);
    SETTING(supportRichText, markup);
    CHANGE(font, to.setFont(value.value_or("")));
    // The first font is fetched without waiting for it; a later change goes through setFont above.
    create.push_back([](const From& from, To& to) { to.setFontLater(from.__font().value_or("")); });
    SETTING(horizontalOverflow, horizontal);
    SETTING(verticalOverflow, vertical);
    SETTING(resizeTextMinSize, minSize);
    SETTING(resizeTextMaxSize, maxSize);
}

} // namespace ui
