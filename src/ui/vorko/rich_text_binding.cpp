// Texts with outlines and textures.
#include "stage/ui/rich_text.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/font_manager.h"

namespace ui {
namespace {

// Has a material of its own from the start, so that its values never wait for the font. With another font, later, it
// takes over that one's material.
class VorkoUITMPText : public stage::RichText {
public:
    // Loads the font at once and marks it as newer, so that a first font still on its way can't
    // replace it when it arrives.
    void setFont(const std::string& name) {
        set(&stage::RichTextSettings::font, FontManager::GetTMPFont(name));
        // While the first font is still loading, the text keeps its own material and with it the
        // values that the binding wrote there. Once that font has arrived, a change of font drops
        // the material in favour of the new font's.
        if (!m_waits) setMaterial({});
        m_hasNewer = true;
    }
    void setFontLater(const std::string& name) {
        // Must come before the request: a font that is already loaded may call back within
        // GetTMPFontAsync, and setting the flag afterwards would leave it true for good.
        m_waits = true;
        // The text can be destroyed before its font arrives, so the callback holds a Ref and
        // checks it, not a bare pointer.
        FontManager::GetTMPFontAsync(name, [text = stage::Ref<VorkoUITMPText>(this)](const auto& font) {
            if (!text) return;
            text->m_waits = false;
            // If font A is requested here and setFont chooses B before A arrives, B stays and A is
            // dropped. A null font changes nothing either.
            if (font && !text->m_hasNewer) text->set(&stage::RichTextSettings::font, font);
        });
    }
    // A missing name and one without text both give the standard sprites, while an unknown name
    // gives none.
    void setSprites(const stage::OptText& name) {
        setSpriteAsset(FontManager::GetTMPFontSpriteAsset(stage::hasText(name) ? *name : FontManager::StandardSprites));
    }

    DESCRIBE(VorkoUITMPText, base(stage::RichText))

private:
    // m_waits is true from the request for the first font until its callback. m_hasNewer is set by
    // setFont and stays set.
    bool m_waits = false, m_hasNewer = false;
};

} // namespace

#define SETTING(name) SET(name, to.set(&stage::RichTextSettings::name, value))
#define LOOK(name, property) SET(name, to.material()->set(property, value))
// The property must be a string literal, because the axis is joined to it at compile time:
// "_FaceUVSpeed" becomes "_FaceUVSpeedX" and "_FaceUVSpeedY".
#define SPEED(name, property)                                                                                          \
    SET(name, to.material()->set(property "X", value.x); to.material()->set(property "Y", value.y))

BINDING(VorkoUITMPTextBinding, sVorkoUITMPTextComponent, VorkoUITMPText) {
    target = Target::madeOnce;
    // This comes before the steps for colours, textures and outlines, because they write through
    // to.material() and need a material that belongs to this text alone.
    create.push_back([](const From&, To& to) { to.setMaterial(stage::FieldFont::makeMaterial()); });
    SET(text, to.setText(value.value_or("")); to.rebuildNow());
    SETTING(isRightToLeftText);

    LOOK(faceColor, "_FaceColor");
    SET(faceTex, to.material()->set("_FaceTex", VorkoUITextureBinding::convert(value)));
    SET(faceTexScale, to.material()->setTextureScale("_FaceTex", value));
    SET(faceTexOffset, to.material()->setTextureOffset("_FaceTex", value));
    SPEED(faceUVSpeed, "_FaceUVSpeed");
    LOOK(faceDilate, "_FaceDilate");
    LOOK(outlineColor, "_OutlineColor");
    SET(outlineTex, to.material()->set("_OutlineTex", VorkoUITextureBinding::convert(value)));
    SET(outlineTexScale, to.material()->setTextureScale("_OutlineTex", value));
    SET(outlineTexOffset, to.material()->setTextureOffset("_OutlineTex", value));
    SPEED(outlineUVSpeed, "_OutlineUVSpeed");
    LOOK(outlineWidth, "_OutlineWidth");
    SET(spriteAsset, to.setSprites(value));
    // A font that becomes null is ignored, so the text keeps the one it has.
    CHANGE(font, if (value) to.setFont(*value));
    // When the element is made, the font is requested without blocking, unlike in a later change,
    // which loads it at once.
    create.push_back([](const From& from, To& to) { to.setFontLater(from.__font().value_or("")); });

    SET(fontStyles, to.set(&stage::RichTextSettings::fontStyles, stage::RichStyle(value)));
    SETTING(fontSize);
    SETTING(fontSizeMax);
    SETTING(fontSizeMin);
    SETTING(enableAutoSizing);
    SETTING(lineSpacingAdjustment);
    SETTING(characterWidthAdjustment);
    SET(color, to.setColor(value));
    SETTING(enableVertexGradient);
    SETTING(colorGradientTopLeft);
    SETTING(colorGradientTopRight);
    SETTING(colorGradientBottomLeft);
    SETTING(colorGradientBottomRight);
    SETTING(overrideColorTags);
    SETTING(characterSpacing);
    SETTING(wordSpacing);
    SETTING(lineSpacing);
    SETTING(paragraphSpacing);
    SETTING(alignment);
    SETTING(horizontalMapping);
    SETTING(verticalMapping);
    SETTING(mappingUvLineOffset);
    SETTING(enableWordWrapping);
    SETTING(wordWrappingRatios);
    SETTING(overflowMode);
    SETTING(pageToDisplay);
    SETTING(enableKerning);
    SETTING(extraPadding);
    SETTING(richText);
    SETTING(parseCtrlCharacters);
    SETTING(geometrySortingOrder);
    SETTING(margin);

    LINK(linkedText, to.setLinkedText(UIUtils::getComponent<stage::RichText>(value)));
    // Builds the text once more when the create steps are done, since the step for the text itself
    // comes before those for size, spacing and alignment.
    postCreate.push_back([](const From&, To& to) { to.rebuildNow(); });
}

} // namespace ui
