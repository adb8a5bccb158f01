// The login that the host shell performs.
#pragma once
#include "app/backend/login_manager.h"

namespace app {

class NativeLogin : public LoginBase {
public:
    // Asks the host shell. The player stays signed in until it answers.
    void StartLogout(const OptText& uiStack) override;
    void OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) override;
};

} // namespace app
