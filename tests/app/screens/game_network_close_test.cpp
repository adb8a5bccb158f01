/*
 * Goes through the reasons for a lost connection and checks what the host shell is told, what the
 * dialog says, which buttons it has and which callback a click reaches. A recording SDK takes the
 * shell's place; the dialog is then found below the dialog canvas, clicked and expected to be
 * gone.
 */
#include "app/screens/game_network_close.h"
#include "app/screens/global_gameobject.h"
#include "app/shell/sandbox_sdk.h"
#include "screens_test.h"

using namespace app;
using app::GlobalGameobject;
using host::eNetworkCloseReason;

namespace {

// In the host shell's place: writes down what it is told.
struct Told : IPlatformSandboxSDK {
    // A reference, because the SDK takes ownership of this object and the test still has to read
    // the list.
    std::vector<std::string>& told;

    explicit Told(std::vector<std::string>& told) : told(told) {}
    void init(const std::string&) override {}
    void send(const std::string&, const OptText&) override {}
    // Only this overload records. It keeps the message and its first parameter, as in "msg_error
    // kSvrKicked", and an empty text if there is none.
    void send(eEngineMessage msg, const Parameters& parameters) override {
        told.push_back(stage::format("{0} {1}", msg, parameters.empty() ? "" : parameters[0]));
    }
};

} // namespace

TEST_F(ScreensTest, ALostConnectionIsExplained) {
    using enum eNetworkCloseReason;
    std::vector<std::string> told;
    SandboxSDK::Instance()->PlatformSandboxSDK = std::make_unique<Told>(told);
    const auto close = GlobalGameobject::UIRoot()->add<GameNetworkClose>();
    struct Case {
        eNetworkCloseReason reason;
        const char *name, *message;
        // Chooses between two forms of the dialog: "Connect again" beside a cancel button, or a
        // single "OK".
        bool mayReconnect;
    };
    // Shared by the reasons without a text of their own, and by values outside the enum such as
    // -1, which is also reported as its bare number.
    constexpr const char* unknown = "The connection was lost.";
    for (const Case& c :
         {Case{kNone, "kNone", unknown, false},
          {kSvrKicked, "kSvrKicked", "You were removed from the game.", false},
          {kClientCloseByPeer, "kClientCloseByPeer", unknown, false},
          {kClientHeartbeat, "kClientHeartbeat", "The server is not heard any more.", true},
          {kClientPlayerSpawnFailed, "kClientPlayerSpawnFailed", "Your character could not enter the game.", true},
          {kClientUDPNetworkErr, "kClientUDPNetworkErr", unknown, false},
          {eNetworkCloseReason(-1), "-1", unknown, false}}) {
        // New for every case, so an answer from the round before cannot satisfy the check.
        std::string answer;
        close->showDialog(c.reason, [&] { answer = "confirmed"; }, [&] { answer = "cancelled"; });
        const auto dialog = GlobalGameobject::DialogCanvas()->object()->componentBelow<PopUpDialog>();
        EXPECT_EQ(told.back(), std::string("msg_error ") + c.name);
        EXPECT_EQ(dialog->m_message->text(), c.message);
        EXPECT_EQ(dialog->m_cancel->object()->active(), c.mayReconnect);
        EXPECT_EQ((c.mayReconnect ? dialog->m_sureText : dialog->m_oneSureText)->text(),
                  c.mayReconnect ? "Connect again" : "OK");
        // Each form has a different button clicked, so both callbacks are covered: cancel leads to
        // "cancelled", the single button to "confirmed".
        click(c.mayReconnect ? dialog->m_cancel : dialog->m_oneSureButton);
        // The dialog needs a moment to close before its reference turns empty.
        wait(0.2);
        EXPECT_EQ(answer, c.mayReconnect ? "cancelled" : "confirmed");
        EXPECT_FALSE(dialog);
    }
    // Without callbacks and without a click, DestroyDialog() alone must leave the canvas empty.
    close->showDialog(kSvrStop, {}, {});
    close->DestroyDialog();
    EXPECT_EQ(GlobalGameobject::DialogCanvas()->object()->childCount(), 0);
}
