// Keeps the texts of notices that were tapped: the latest shows, and closing it shows the one before.
#pragma once
#include "foundation/singleton.h"
#include "stage/ui/button.h"
#include "stage/ui/text.h"

namespace app {

// Shows one notice. What closing means is up to whoever fills it through SetData.
class ToastDialog : public stage::Script {
public:
    using Icon = stage::Asset<stage::Sprite>;
    using Action = std::function<void()>;

    stage::Ref<stage::Text> m_content;
    stage::Ref<stage::Image> m_iconImg;
    stage::Ref<stage::SceneObject> m_bg;
    stage::Ref<stage::Button> m_btnClose;

    void onWake() override;
    void SetContent(const std::string& text) { m_content->setText(text); }
    void SetIconImage(const Icon& icon);
    // Replaces text, icon and close action together, so a dialog on show can be filled again.
    void SetData(const std::string& text, const Icon& icon, Action close);
    void Show();
    void ClickClose();

private:
    // If empty, ClickClose destroys the dialog's object.
    Action m_closeCallback;

    DESCRIBE(ToastDialog, m_content, m_iconImg, m_bg, m_btnClose)
};

class ToastDialogManager : public foundation::BehaviourSingleton<ToastDialogManager> {
public:
    // Used both to register the template and to load it, so the two cannot drift apart.
    static constexpr const char* m_prefabPath = "Prefabs/Ui/ToastDialogPrefab";

    void AddToastDialogContent(const std::string& content, const ToastDialog::Icon& icon);
    void ClearAll();

protected:
    void OnInitialize() override;

private:
    void ShowLatest();

    struct Kept {
        std::string content;
        ToastDialog::Icon icon;
    };
    std::vector<Kept> m_contentList; // the latest is the last
    // Copied once in OnInitialize and then hidden instead of destroyed, for the next notice uses
    // it again.
    stage::Ref<ToastDialog> m_dialog;
};

void addToastDialog();

} // namespace app
