// Where the host of a private room says who may enter it, and what it is called.
#pragma once
#include "app/backend/graphql_result.h"
#include "app/screens/dialog.h"
#include "records/play_records.h"
#include "stage/ui/input_field.h"

namespace app {

// Over the settings of a room. The back key takes it away, and what the player has written stays.
class PrivateRoomQuestion : public BackDialog {
public:
    bool OnBackEvent() override;
};

class PrivateRoomSettingDialog : public BackDialog {
public:
    std::vector<stage::Ref<stage::Button>> m_buttons;   // friends only, invitation only, password
    stage::Ref<stage::RectTransform> m_buttonIndicator; // slides below the chosen one
    stage::Ref<stage::InputField> m_roomNameInput, m_passwordInput;
    stage::Ref<stage::SceneObject> m_passwordRow;
    stage::Ref<stage::Button> m_backButton, m_doneButton, m_normalButton;

    stage::Ref<stage::SceneObject> m_alertDialog; // asks whether he means it
    stage::Ref<stage::Button> m_alertDialogConfirmBtn, m_alertDialogCancelBtn;

    // Asks first when something has changed.
    bool OnBackEvent() override;
    void OnBackButtonClicked() { OnBackEvent(); }
    void OnFriendOnlyClicked() { choose(records::PrivacyType::ONLY_FRIEND); }
    void OnInviteOnlyClicked() { choose(records::PrivacyType::ONLY_INVITE); }
    void OnPasswordClicked() { choose(records::PrivacyType::PASSWORD); }
    void OnSetToNormalClicked(); // anybody may enter then
    void OnConfirmClicked();
    void OnCancelClicked() { Close(); }
    void TakeBack(); // he goes on with his changes

    void onWake() override;
    void onEnable() override;

private:
    static void Close();
    void choose(records::PrivacyType type);
    void MoveIndicator(records::PrivacyType type);
    template <class Payload> GraphQLCallback<Payload> told(const char* done, std::function<void()> success) const;

    records::PrivacyInfoWithEnum m_currentSelectedPrivacyInfo; // with the name that the room had
    bool isTypeChanged = false;
    // What is sent once he has confirmed it.
    std::optional<records::ConvertPrivacyRoomInput> convertTpyeInput;
    std::optional<records::PrivacyRoomSetNameInput> setNameInput;

    DESCRIBE(PrivateRoomSettingDialog, m_buttons, m_buttonIndicator, m_roomNameInput, m_passwordInput, m_passwordRow,
             m_backButton, m_doneButton, m_normalButton, m_alertDialog, m_alertDialogConfirmBtn, m_alertDialogCancelBtn)
};

void addPrivateRoomSettingDialog();

} // namespace app
