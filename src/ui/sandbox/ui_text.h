// A text of the engine, with outline, shadow and lines; in rows or in columns.
#pragma once
#include "stage/ui/fitters.h"
#include "stage/ui/text.h"
#include "ui/sandbox/text_mesh_modifier.h"
#include "ui/sandbox/ui_factory.h"
#include "ui/sandbox/vertical_text.h"

namespace ui {

class UiText : public UiBase {
public:
    // What the whole text would take.
    stage::Vector2 getPreferredSize() const;

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override;
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    void updateText();
    void updateTextColor();
    void updateBorderAndShadow();
    void updateFont();
    void updateTextMode();
    void updateMeshModifier();
    void updatePreferredSize(); // the engine hears of a new one; it comes last, as the engine may end the text for it
    stage::Color faded(const engine::sColor& color) const;

    stage::Vector2 m_preferredSize; // as the engine knows it
    stage::Ref<stage::Text> m_textComp;
    engine::sUiTextComponent m_sUiTextComp;
    stage::Ref<VerticalText> m_verticalTextComp;
    stage::Ref<stage::SizeFitter> m_contentSizeFitterComp;
    stage::Ref<stage::Shadow> m_border, m_shadow;
    stage::Ref<TextMeshModifier> m_meshModifier;
    bool m_borderAndShadowRefresh = false, m_textModeRefresh = false, m_preferredSizeRefresh = false,
         m_meshModifierRefresh = false;
};

struct cUiTextFactory : UiFactory<UiText, engine::kType_cUiTextObject> {
    cUiTextFactory() : UiFactory("Text") {}
    bool IsUseDefaultPool() const override { return false; }
};

} // namespace ui
