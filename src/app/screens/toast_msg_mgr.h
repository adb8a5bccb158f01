// Messages by the class of their data: short tips, and boxes that ask one question after the other.
#pragma once
#include "foundation/singleton.h"
#include "stage/ui/button.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/text.h"
#include "ui/small_scripts.h"
#include <deque>
#include <typeindex>

namespace app {

enum class EToastTipLevel : std::int32_t { None, Susscess, Warning };

struct ToastBaseData {
    float Duration = -1; // of a tip: in seconds

    virtual ~ToastBaseData() = default;
};
struct ToastTextTipData : ToastBaseData {
    std::string TipText;
    EToastTipLevel TipLevel;

    ToastTextTipData(std::string text, EToastTipLevel level) : TipText(std::move(text)), TipLevel(level) {
        Duration = 1;
    }
};
struct ToastBoxData : ToastBaseData {
    using Action = std::function<void()>;
    std::string Title, Msg, ConfirmText, CanelText; // empty: the usual words
    Action ConfirmAction, CanelAction;

    ToastBoxData() = default;
    ToastBoxData(std::string message, Action confirm, Action cancel)
        : Msg(std::move(message))
        , ConfirmAction(std::move(confirm))
        , CanelAction(std::move(cancel)) {}
};
using ToastDataPointer = std::shared_ptr<const ToastBaseData>;

class ToastView : public stage::Script {
public:
    std::function<void()> OnEnterComplete, OnExitComplete;

    void Show(ToastDataPointer data);
    void Hide();
    const ToastDataPointer& data() const { return m_Data; }

protected:
    virtual void OnToastDataChange(const ToastBaseData& /*data*/) {}
    // Both answer how many seconds it takes.
    virtual float OnViewEnter() { return -1; }
    virtual float OnViewExit() { return -1; }

private:
    void invoke(float seconds, const std::function<void()>& action);

    ToastDataPointer m_Data;
    stage::Running m_InvokeCo;
};

// Slides in from above, to the first place that the others leave free, and goes when its time is up.
class ToastTextTipView : public ToastView {
public:
    stage::Ref<stage::Text> m_TipText;
    stage::Ref<ui::ImageEnum> m_TipImageEnum;

protected:
    void OnToastDataChange(const ToastBaseData& data) override;
    float OnViewEnter() override;

private:
    float m_goal = 0;

    DESCRIBE(ToastTextTipView, m_TipText, m_TipImageEnum)
};

class ToastBoxView : public ToastView {
public:
    stage::Ref<stage::Text> m_TitleTxt, m_ContentTxt, m_CanelBtnTxt, m_ConfirmBtnTxt;
    stage::Ref<stage::Button> m_CanelBtn, m_ConfirmBtn;
    stage::Ref<stage::CanvasGroup> m_CanvasGroup;
    float m_FadeDuration = 0.25f;

    void onWake() override;
    void ClickConfirmBtn() { answer(&ToastBoxData::ConfirmAction); }
    void ClickCanelBtn() { answer(&ToastBoxData::CanelAction); }

protected:
    void OnToastDataChange(const ToastBaseData& data) override;
    float OnViewEnter() override { return fade(0, 1); }
    float OnViewExit() override { return fade(1, 0); }

private:
    float fade(float from, float to);
    void answer(ToastBoxData::Action ToastBoxData::* action);

    std::optional<ToastBoxData> m_BoxData; // none once it is answered

    DESCRIBE(ToastBoxView, m_TitleTxt, m_ContentTxt, m_CanelBtnTxt, m_ConfirmBtnTxt, m_CanelBtn, m_ConfirmBtn,
             m_CanvasGroup, m_FadeDuration)
};

// Decides when the data of one class show, on views that it uses again.
class ToastCtrl {
public:
    virtual ~ToastCtrl() = default;
    void AddMsgData(ToastDataPointer data);

protected:
    virtual const char* ViewPath() const = 0;
    virtual void OnMsgDataAddEvent() = 0;
    virtual void OnExitViewComplete() {}

    ToastDataPointer PopData(); // the oldest, or none
    stage::Ref<ToastView> ShowToasView(const ToastDataPointer& data);

private:
    void DestoryToastView(const stage::Ref<ToastView>& view);

    std::deque<ToastDataPointer> m_DataList;
    std::vector<stage::Ref<ToastView>> m_Unsed;
};

class ToastTextTipCtrl : public ToastCtrl {
    const char* ViewPath() const override { return "Prefabs/Ui/ToastTextTip"; }
    void OnMsgDataAddEvent() override { ShowToasView(PopData()); }
};

class ToastBoxCtrl : public ToastCtrl {
    const char* ViewPath() const override { return "Prefabs/Ui/ToastBox"; }
    void OnMsgDataAddEvent() override {
        if (!m_CurrentView) m_CurrentView = ShowToasView(PopData());
    }
    void OnExitViewComplete() override { m_CurrentView = ShowToasView(PopData()); }

    stage::Ref<ToastView> m_CurrentView;
};

class ToastMsgMgr : public foundation::BehaviourSingleton<ToastMsgMgr> {
public:
    template <class Data, class Ctrl> void Register() {
        m_MsgHandlers.try_emplace(typeid(Data), std::make_unique<Ctrl>());
    }
    // By the class named in the call. Nothing happens for one that is not registered.
    template <class Data> void ShowMsg(const Data& data) {
        if (const auto found = m_MsgHandlers.find(typeid(Data)); found != m_MsgHandlers.end())
            found->second->AddMsgData(std::make_shared<Data>(data));
    }

protected:
    void OnInitialize() override;

private:
    std::map<std::type_index, std::unique_ptr<ToastCtrl>> m_MsgHandlers;
};

void addToastViews();

} // namespace app
