// Voice buttons, and what somebody says for a while.
#include "app/play/player_hub_manager.h"
#include "app/screens/global_gameobject.h"
#include "app/social/function_button_controller.h"
#include "social_test.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

using namespace app;

TEST_F(SocialTest, VoiceButtonsFollowGameAndLanguage) {
    FunctionButtonController& voice = *FunctionButtonController::Instance();
    voice.IsGame = false;
    // The fixture has already chosen English, so the detour through zh_CN makes the second call a
    // real change of language.
    LocalizationManager::Instance()->OnNativeSetLanguage("zh_CN");
    LocalizationManager::Instance()->OnNativeSetLanguage("en");
    EXPECT_EQ(voice.SwitchText->text(), "Group");
    voice.SetToastText();
    EXPECT_EQ(voice.ToastText->text(), "You now talk to: Group");
    // While the toast is up the channel cannot be switched. After 3.2 seconds, counted in frames,
    // the lock and the toast are both gone.
    voice.ShowToast();
    EXPECT_FALSE(voice.canSwitch);
    step(int(3.2 / frame));
    EXPECT_TRUE(voice.canSwitch);
    EXPECT_FALSE(voice.ToastObject->activeSelf());
    using enum records::eSandboxSmapMode;
    for (const auto& [mode, isGame] : {std::pair(kLANConnection, false), {kMultiPlayer, true}}) {
        // Reset in each round, so that a true can come from this round's broadcast and not from an
        // earlier one.
        voice.IsGame = false;
        PlayerHubManager::Instance()->gameMode = mode;
        foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kOnJoinGame);
        EXPECT_EQ(voice.IsGame, isGame);
    }
}

TEST_F(SocialTest, ABubbleEndsWithItsLife) {
    const auto prefab = stage::loadAsset<stage::Template>(ChattingItem::path);
    const auto bubble =
        stage::copy(prefab->root.get(), app::GlobalGameobject::DialogCanvas()->object())->component<ChattingItem>();
    int ended = 0;
    // Compares the bubble, since the handler is shared and other bubbles may end as well.
    ChattingItem::s_lifeFinishHandler().add([&](const auto& which) { ended += which == bubble; });
    bubble->m_content->setText("wwwwwwwwwwwwwwwwwwwwwwww");
    // The unbroken text is wider than the limit, so the width has to come out as exactly 100.
    bubble->OnArrange(100);
    EXPECT_EQ(bubble->m_content->rect().size().x, 100);
    // Two spans of 15 seconds each begin with Initialize and the 10 do not. The end comes between
    // 15 and 25 seconds after the last start, although 30 have passed since the first one before
    // that.
    for (const int seconds : {15, 15, 10}) {
        if (seconds == 15) bubble->Initialize();
        step(int(seconds / frame));
        EXPECT_EQ(ended, seconds == 10) << "begun anew, it lasts longer";
    }
    EXPECT_FALSE(bubble->object()->activeSelf());
}
