// Gives a new player a name, and waits until the backend has his account.
#pragma once
#include "app/backend/graph_query.h"
#include "stage/ui/button.h"
#include "stage/ui/input_field.h"

namespace app {

class SetUserNickname : public stage::Script {
public:
    stage::Ref<stage::InputField> m_name;
    stage::Ref<stage::Button> m_random, m_confirm;
    stage::Ref<stage::RectTransform> m_loading; // in the place of the button, while the backend is asked

    stage::Event<const records::DisplayUserInfo&> onUserInfoEvent;

    static std::string randomName();
    // Asks for the account until it is there. Closes the dialog then.
    void StartSetUserInfo();

    void onWake() override;
    void onStart() override;

private:
    stage::Routine<> SendName(std::string name);
    stage::Routine<> SetNickname();
    void OnConfirmClicked();
    void OnNameChanged(const std::string& name);
    void OnAccountArrived(const records::MyAccountInfo& account);
    void OnLogoutFinish();
    void setLoading(bool loading);

    DESCRIBE(SetUserNickname, m_name, m_random, m_confirm, m_loading)
};

void addSetUserNickname();

} // namespace app
