// A text that the player writes. The engine hears of each edit, once a frame and of all fields together.
#pragma once
#include "stage/ui/input_field.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiInputField : public UiBase {
public:
    void updateImage() override;
    void updateRaycastTarget() override;
    void onDestory() override;

    static void frameUpdate();

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override { m_textModeRefresh = m_colorModeRefresh = m_fillModeRefresh = false; }
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    void onInputTextChanged(bool begins, bool ends) const;
    void updateFont();
    void updateText();
    void updateSettings();
    void refreshTextMode();
    void refreshColorMode();
    stage::Asset<stage::Sprite> picture(int textureId, const engine::sVector4& rect) const;
    std::array<stage::Ref<stage::Text>, 2> texts() const; // what is written, and what stands there before

    stage::Ref<stage::InputField> m_inputField;
    stage::Ref<stage::Image> m_inputImage;
    engine::sUiInputFieldComponent m_inputFieldComp;
    bool m_textModeRefresh = false, m_colorModeRefresh = false, m_fillModeRefresh = false;
};

struct cUiInputFieldFactory : UiFactory<UiInputField, engine::kType_cUiInputFieldObject> {
    cUiInputFieldFactory() : UiFactory("InputField") {}
};

} // namespace ui
