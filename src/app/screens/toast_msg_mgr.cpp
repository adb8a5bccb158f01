#include "app/screens/toast_msg_mgr.h"
#include "app/screens/look.h"
#include "app/screens/toast_manager.h"
#include "app/texts/localization_manager.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/tween.h"
#include "stage/ui/fitters.h"
#include "stage/ui/layout_group.h"

namespace app {

using stage::RectTransform;

void ToastView::invoke(float seconds, const std::function<void()>& action) {
    m_InvokeCo.stop();
    if (!action) return;
    if (seconds > 0)
        m_InvokeCo = after(seconds, action);
    else
        action();
}
void ToastView::Show(ToastDataPointer data) {
    m_Data = std::move(data);
    OnToastDataChange(*m_Data);
    invoke(OnViewEnter(), OnEnterComplete);
}
void ToastView::Hide() { invoke(OnViewExit(), OnExitComplete); }

void ToastTextTipView::OnToastDataChange(const ToastBaseData& data) {
    constexpr float widest = 580;
    const auto& tip = static_cast<const ToastTextTipData&>(data);
    m_TipText->setText(tip.TipText);
    m_TipText->object()->component<stage::LayoutElement>()->set(
        &stage::LayoutElementValues::preferredWidth, std::min(std::ceil(m_TipText->preferredWidth()) + 1, widest));
    m_TipImageEnum->setIdx(int(tip.TipLevel));
    m_TipImageEnum->object()->setActive(tip.TipLevel != EToastTipLevel::None);
}

float ToastTextTipView::OnViewEnter() {
    constexpr float way = 150, gap = 12, seconds = 0.5f;
    const auto rect = object()->component<RectTransform>();
    stage::rebuildLayout(rect);
    const float height = rect->size().y, top = -height;
    m_goal = top - way;
    const auto others = object()->parent()->componentsBelow<ToastTextTipView>();
    const auto isInTheWay = [&](const auto& other) {
        return other.get() != this &&
               m_goal < other->m_goal + other->object()->template component<RectTransform>()->size().y &&
               other->m_goal < m_goal + height;
    };
    while (std::ranges::any_of(others, isInTheWay)) m_goal -= height + gap;
    const auto moveTo = [=](float y) { rect->setAnchoredPosition({0, y}); };
    moveTo(top);
    stage::tweenNumber(object(), top, m_goal, seconds, moveTo);
    after(std::max(data()->Duration, 0.0f), [this] { Hide(); });
    return seconds;
}

void ToastBoxView::onWake() {
    m_ConfirmBtn->clicked.add({this, &ToastBoxView::ClickConfirmBtn});
    m_CanelBtn->clicked.add({this, &ToastBoxView::ClickCanelBtn});
}

void ToastBoxView::OnToastDataChange(const ToastBaseData& data) {
    m_BoxData = static_cast<const ToastBoxData&>(data);
    const auto orUsual = [](const std::string& text, const char* key) { return text.empty() ? localized(key) : text; };
    m_ContentTxt->setText(m_BoxData->Msg);
    m_TitleTxt->setText(orUsual(m_BoxData->Title, "key_toast_box_title"));
    m_CanelBtnTxt->setText(orUsual(m_BoxData->CanelText, "key_toast_box_canel"));
    m_ConfirmBtnTxt->setText(orUsual(m_BoxData->ConfirmText, "key_toast_box_confirm"));
}

float ToastBoxView::fade(float from, float to) {
    m_CanvasGroup->setAlpha(from);
    stage::tweenNumber(object(), from, to, m_FadeDuration,
                       [group = m_CanvasGroup](float alpha) { group->setAlpha(alpha); });
    return m_FadeDuration;
}

void ToastBoxView::answer(ToastBoxData::Action ToastBoxData::* action) {
    const auto answered = std::exchange(m_BoxData, {});
    if (!answered) return;
    Hide();
    if (const auto& chosen = (*answered).*action) chosen();
}

void ToastCtrl::AddMsgData(ToastDataPointer data) {
    m_DataList.push_back(std::move(data));
    OnMsgDataAddEvent();
}
ToastDataPointer ToastCtrl::PopData() {
    if (m_DataList.empty()) return {};
    const ToastDataPointer oldest = std::move(m_DataList.front());
    m_DataList.pop_front();
    return oldest;
}

stage::Ref<ToastView> ToastCtrl::ShowToasView(const ToastDataPointer& data) {
    if (!data) return {};
    std::erase(m_Unsed, nullptr); // they went with their scene
    stage::Ref<ToastView> view;
    if (m_Unsed.empty()) {
        const auto prefab = stage::loadAsset<stage::Template>(ViewPath());
        view = stage::copy(prefab->root.get(), ToastManager::Instance()->RootTrans)->component<ToastView>();
    } else {
        view = m_Unsed.front();
        m_Unsed.erase(m_Unsed.begin());
    }
    const auto& object = view->object();
    object->setActive(true);
    object->setSiblingIndex(object->parent()->childCount() - 1);
    view->OnExitComplete = [this, view] {
        DestoryToastView(view);
        OnExitViewComplete();
    };
    view->Show(data);
    return view;
}

void ToastCtrl::DestoryToastView(const stage::Ref<ToastView>& view) {
    view->stopAll();
    view->object()->setActive(false);
    m_Unsed.push_back(view);
}

void ToastMsgMgr::OnInitialize() {
    Register<ToastTextTipData, ToastTextTipCtrl>();
    Register<ToastBoxData, ToastBoxCtrl>();
}

void addToastViews() {
    look::addScreen("Prefabs/Ui/ToastTextTip", [](const auto& root) {
        const auto rect = root->template component<RectTransform>();
        rect->setAnchor({0.5f, 1});
        rect->setPivot({0.5f, 0});
        const auto view = root->template add<ToastTextTipView>();
        look::fillPlate(root, look::night, 28)->setRaycastTarget(false);
        look::arrange<stage::HorizontalLayout>(root, 24, 16);
        root->template component<stage::SizeFitter>()->setHorizontal(stage::FitMode::preferred);
        const auto icon = look::picture("Level", root, 36);
        icon->setRaycastTarget(false);
        view->m_TipImageEnum = icon->object()->template add<ui::ImageEnum>();
        for (const char* sprite : {"Ui/Circle", "builtin_images/Checkmark", "Ui/Warning"})
            view->m_TipImageEnum->m_Sprites.push_back(
                stage::loadAsset<stage::Sprite>(std::string("Textures/") + sprite));
        view->m_TipText = look::label("Text", root, 28, look::Weight::regular, look::paper);
        view->m_TipText->object()->template add<stage::LayoutElement>();
    });
    look::addScreen("Prefabs/Ui/ToastBox", [](const auto& root) {
        const auto card = look::dialogCard(root);
        const auto view = root->template add<ToastBoxView>();
        view->m_CanvasGroup = root->template add<stage::CanvasGroup>();
        view->m_TitleTxt = look::label("Title", card, 36, look::Weight::semiBold);
        view->m_ContentTxt = look::label("Content", card, 30, look::Weight::regular, look::quietInk);
        constexpr float titleHeight = 100; // two lines
        look::limitHeight(view->m_TitleTxt, titleHeight);
        look::limitHeight(view->m_ContentTxt, look::messageHeight - titleHeight - 36);
        const auto row = look::buttonRow(card);
        view->m_CanelBtn = look::button("Cancel", row, look::Emphasis::low);
        view->m_ConfirmBtn = look::button("Confirm", row, look::Emphasis::high);
        view->m_CanelBtnTxt = look::labelOf(view->m_CanelBtn);
        view->m_ConfirmBtnTxt = look::labelOf(view->m_ConfirmBtn);
    });
}

} // namespace app
