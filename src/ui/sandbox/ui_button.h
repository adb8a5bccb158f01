// A picture that can be pressed, with a label. The engine hears of presses from the event proxy; the toolkit's button
// only shows them.
#pragma once
#include "stage/ui/button.h"
#include "stage/ui/text.h"
#include "ui/sandbox/ui_image.h"

namespace ui {

class UiButton : public UiImage {
public:
    void updateImage() override;
    void updateRaycastTarget() override;
    void onDestory() override;

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override;
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    void updateText();
    void refreshTextColor();
    void refreshBtnImage();
    void refreshShowArea();
    void showIn(const stage::Ref<stage::Image>& image); // the picture, and the label on it

    stage::Ref<stage::Button> m_button;
    stage::Ref<stage::Text> m_text;
    engine::sUiButtonComponent m_btnComp;
    stage::Ref<stage::Image> m_showArea; // the picture, while it has margins
    bool m_btnImageRefresh = false, m_showAreaRefresh = false;
};

struct cUiButtonObjectFactory : UiFactory<UiButton, engine::kType_cUiButtonObject> {
    cUiButtonObjectFactory() : UiFactory("Button") {}
};

} // namespace ui
