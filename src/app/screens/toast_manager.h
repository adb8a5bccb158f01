// Short notices near the upper edge, one at a time. A tap keeps a notice's text in the toast dialog.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/button.h"
#include "stage/ui/text.h"
#include <deque>

namespace app {

using Icon = stage::Asset<stage::Sprite>;

struct ToastData {
    // Without a text of its own, the dialog shows that of the notice.
    ToastData(std::string iconPath, std::string text, std::string dialogText, float showTime);

    std::string iconPath, text, dialogText;
    float showTime; // in seconds; 0: until it is tapped
};

class CommonToast : public stage::Script {
public:
    static constexpr const char* m_prefabPath = "Prefabs/Ui/CommonToast";

    stage::Ref<stage::Text> m_text;
    stage::Ref<stage::Image> m_icon;
    stage::Ref<stage::Button> m_btnClose, m_btnDialog;

    static stage::Ref<stage::SceneObject> CreateAndShowToast(const Icon& icon, const std::string& text,
                                                             const std::string& dialogText, float showTime);
    static stage::Ref<stage::SceneObject> CreateAndShowToast(const Icon& icon, const std::string& text,
                                                             float showTime) {
        return CreateAndShowToast(icon, text, text, showTime);
    }
    static stage::Ref<stage::SceneObject> CreateAndShowToast(const std::string& iconPath, const std::string& text,
                                                             const std::string& dialogText, float showTime);
    static stage::Ref<stage::SceneObject> CreateAndShowToast(const std::string& iconPath, const std::string& text,
                                                             float showTime) {
        return CreateAndShowToast(iconPath, text, text, showTime);
    }

    void onWake() override;
    void onUpdate() override;

    void ShowToast(const Icon& icon, const std::string& text, float showTime, const std::string& dialogText);
    void ShowToast(const Icon& icon, const std::string& text, float showTime) { ShowToast(icon, text, showTime, text); }
    bool IsTimeOut() const { return !m_neverClose && m_showTime <= 0; }

    void ClickShowDialog();
    void ClickClose() { Close(); }
    void Close() { stage::destroy(object()); }

private:
    float m_showTime = 0; // what is left of it
    bool m_neverClose = false;
    std::string m_dialogText;

    DESCRIBE(CommonToast, m_text, m_icon, m_btnClose, m_btnDialog)
};

class ToastManager : public stage::Script {
public:
    // Of the running scene. None before it is there.
    static stage::Ref<ToastManager>& Instance();

    // The scene fills these in.
    stage::Ref<stage::SceneObject> RootTrans; // all toasts stand below it
    float m_toastSpace = 0;                   // from its upper edge

    void onWake() override { Instance() = this; }
    void onUpdate() override;

    void AddToast(ToastData data) { m_toatDatas.push_back(std::move(data)); }
    void CloseToast();
    void ClearAll();

private:
    stage::Ref<CommonToast> m_toast;
    std::deque<ToastData> m_toatDatas;

    DESCRIBE(ToastManager, RootTrans, m_toastSpace)
};

void addCommonToast();

} // namespace app
