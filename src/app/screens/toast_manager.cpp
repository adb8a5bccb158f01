#include "app/screens/toast_manager.h"
#include "app/screens/look.h"
#include "app/screens/toast_dialog.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/tween.h"
#include "stage/ui/layout_group.h"

namespace app {

ToastData::ToastData(std::string iconPath, std::string text, std::string dialogText, float showTime)
    : iconPath(std::move(iconPath))
    , text(std::move(text))
    , dialogText(dialogText.empty() ? this->text : std::move(dialogText))
    , showTime(showTime) {}

stage::Ref<stage::SceneObject> CommonToast::CreateAndShowToast(const std::string& iconPath, const std::string& text,
                                                               const std::string& dialogText, float showTime) {
    return CreateAndShowToast(stage::loadAsset<stage::Sprite>(iconPath), text, dialogText, showTime);
}

stage::Ref<stage::SceneObject> CommonToast::CreateAndShowToast(const Icon& icon, const std::string& text,
                                                               const std::string& dialogText, float showTime) {
    const auto manager = ToastManager::Instance();
    const auto prefab = stage::loadAsset<stage::Template>(m_prefabPath);
    const auto object = stage::copy(prefab->root.get(), manager->RootTrans);
    object->component<CommonToast>()->ShowToast(icon, text, showTime, dialogText);
    object->component<stage::RectTransform>()->setAnchoredPosition({4, -manager->m_toastSpace});
    object->setLocalScale(stage::Vector3::one * 0.1f);
    stage::tweenScale(object, stage::Vector3::one, 0.1);
    return object;
}

void CommonToast::onWake() {
    m_btnClose->clicked.add({this, &CommonToast::ClickClose});
    m_btnDialog->clicked.add({this, &CommonToast::ClickShowDialog});
}

void CommonToast::onUpdate() {
    if (!m_neverClose) m_showTime -= stage::platform().clock.delta;
}

void CommonToast::ShowToast(const Icon& icon, const std::string& text, float showTime, const std::string& dialogText) {
    m_icon->setSprite(icon);
    m_icon->object()->setActive(bool(icon));
    m_text->setText(text);
    m_dialogText = dialogText;
    m_showTime = showTime;
    m_neverClose = showTime < 0.0001f;
}

void CommonToast::ClickShowDialog() {
    ToastDialogManager::Instance()->AddToastDialogContent(m_dialogText, m_icon->sprite());
    Close();
}

stage::Ref<ToastManager>& ToastManager::Instance() {
    struct Present {
        stage::Ref<ToastManager> manager;
    };
    return stage::ofApp<Present>().manager;
}

void ToastManager::onUpdate() {
    if (m_toast && m_toast->IsTimeOut()) CloseToast();
    if (m_toast || m_toatDatas.empty()) return;
    const ToastData next = std::move(m_toatDatas.front());
    m_toatDatas.pop_front();
    m_toast = CommonToast::CreateAndShowToast(next.iconPath, next.text, next.dialogText, next.showTime)
                  ->component<CommonToast>();
}

void ToastManager::CloseToast() {
    if (m_toast) m_toast->Close();
}
void ToastManager::ClearAll() {
    m_toatDatas.clear();
    CloseToast();
}

void addCommonToast() {
    look::addScreen(CommonToast::m_prefabPath, [](const auto& root) {
        const auto rect = root->template component<stage::RectTransform>();
        rect->setAnchor({0.5f, 1});
        constexpr float width = 656, offset = 4; // from the middle, where it is put
        rect->setPivot({0.5f + offset / width, 1});
        rect->setSizeDelta({width, 0});
        const auto toast = root->template add<CommonToast>();
        look::fillPlate(root, look::night, 28);
        toast->m_btnDialog = root->template add<stage::Button>();
        const auto row = look::arrange<stage::HorizontalLayout>(root, 24, 20);
        row->set(&stage::LineLayoutValues::childForceExpandWidth, false);
        toast->m_icon = look::picture("Icon", root, 64);
        toast->m_text =
            look::label("Text", root, 28, look::Weight::regular, look::paper, stage::TextAnchor::middleLeft);
        look::takeRest(toast->m_text);
        toast->m_btnClose = look::closeButton(root, look::paper);
    });
}

} // namespace app
