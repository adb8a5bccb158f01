// The last chat lines, over the running game.
#pragma once
#include "stage/ui/button.h"
#include "stage/ui/scroll_view.h"
#include "stage/ui/text.h"

namespace app {

class MessageItem : public stage::Script {
public:
    stage::Ref<stage::Text> m_text;

    void Initialize() { object()->setActive(true); }
    void RearrangeSize(float widest); // longer ones are wrapped
    float getHeight() const { return object()->component<stage::RectTransform>()->size().y; }

private:
    DESCRIBE(MessageItem, m_text)
};

// It can be read back for some seconds after a touch; else touches go to the game.
class MessagePreview : public stage::Script {
public:
    static constexpr int mostMessages = 50;
    static constexpr double secondsSelected = 5;

    // The one of the scene, or none.
    static stage::Ref<MessagePreview> instance();

    stage::Ref<MessageItem> m_messagePrefab;
    stage::Ref<stage::SceneObject> m_content, m_previewArea, m_background, m_screenMaskButton;
    stage::Ref<stage::ScrollView> m_scrollView;
    stage::Ref<stage::Image> m_handle;

    void AddNewMessage(const std::string& sender, const std::string& content, int channel, bool voice);
    void ShowPreviewArea(bool shown);
    void ClearMessages();

    void OnAreaClicked();
    void OnHideButtonClicked();
    void OnScreenMaskButtonClicked() { SetSelected(false); }

    void onWake() override;
    void onStart() override;
    void onDisable() override; // a game's lines go with it
    void onUpdate() override;

private:
    void SetSelected(bool selected);
    void fitContent();

    bool m_isActive = false; // a message has come
    bool m_isTiming = false;
    double m_lastClickTime = 0;
    int m_currentMessages = 0;
    float m_currentHeight = 0;

    DESCRIBE(MessagePreview, m_messagePrefab, m_content, m_previewArea, m_background, m_screenMaskButton, m_scrollView,
             m_handle)
};

// Below the button of the game's menu, whose script places it.
stage::Ref<stage::SceneObject> addMessagePreview(const stage::Ref<stage::SceneObject>& parent);

} // namespace app
