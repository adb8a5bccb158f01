/*
 * Takes a new player from the name he types to his account, with a backend told to fail at chosen
 * requests. The dialog has to recover both from a refused name and from an account that cannot be
 * read yet.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/set_user_nickname.h"
#include "app/shell/session.h"
#include "screens_test.h"

using namespace app;

TEST_F(ScreensTest, ANewPlayerChoosesHisNameAndWaitsForHisAccount) {
    client::Backend& backend = stage::ofApp<client::Backend>();
    const auto dialog = DialogStack::Instance().Push<SetUserNickname>(DialogViewConst::SetUserNickname);
    std::string heard;
    dialog->onUserInfoEvent.add([&](const records::DisplayUserInfo& user) { heard += user.name.value_or("") + ";"; });
    step();
    EXPECT_TRUE(dialog->m_name->text().starts_with("Player"));
    dialog->m_name->setText("  ");
    EXPECT_FALSE(dialog->m_confirm->interactable());
    // The outer spaces are cut off, while the quotes have to survive the request.
    dialog->m_name->setText(R"( Ann "the Goat" )");

    backend.treat("setUserNickname", {.error = 1003});
    click(dialog->m_confirm);
    EXPECT_TRUE(dialog->m_loading->object()->active());
    step(3);
    EXPECT_FALSE(dialog->m_loading->object()->active()) << "he may try another one";
    EXPECT_NE(backend.people.all.front().name, R"(Ann "the Goat")");

    // Each entry spoils one request. The dialog asks again by itself: three requests by 2.9
    // seconds, a fourth within about the next half second, and only then the event, once.
    for (int i = 0; i < 3; ++i) backend.treat("queryMyself", {.cutOff = i == 1, .error = 1003});
    dialog->m_name->beginEdit();
    platform.input.type("\n");
    step();
    wait(2.9);
    EXPECT_EQ(std::ranges::count(backend.requests, "queryMyself"), 3);
    EXPECT_EQ(heard, "");
    wait(0.5);
    EXPECT_EQ(std::ranges::count(backend.requests, "queryMyself"), 4);
    EXPECT_EQ(heard, R"(Ann "the Goat";)");
    EXPECT_EQ(session().userInfo()->name, R"(Ann "the Goat")");
    EXPECT_FALSE(dialog);
}
