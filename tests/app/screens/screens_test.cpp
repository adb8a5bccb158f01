/*
 * Drives pop-ups, toasts, tips, message boxes and the hub's banner through their managers and
 * checks what is left on the canvases. Buttons are pressed with click(), and frames pass through
 * step() and wait(), so each expectation belongs to a known moment. A Ref turns false when its
 * object is gone, which is how closing is checked. Answers are gathered in one string, so that
 * their number and order are compared together.
 */
#include "screens_test.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/pop_up_dialog.h"
#include "app/screens/toast_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/screens/ui_player_hub_message.h"
#include "app/social/ui_menu.h"
#include "bindings/render_api/classes.h"
#include "settings/runtime_value.h"
#include "stage/ui/safe_padding.h"

using namespace app;
using app::GlobalGameobject;
using stage::Ref;

namespace {

// Yes appends the name and a plus, no the name and a minus: "a+b-" is yes to a, then no to b. The
// callbacks hold answers by reference, so the string must outlive the dialog.
Ref<PopUpDialog> ask(std::string& answers, const std::string& name) {
    return DialogManager::showDialog(
        name, "yes", "no", [&answers, name] { answers += name + "+"; }, [&answers, name] { answers += name + "-"; });
}

} // namespace

TEST_F(ScreensTest, DialogsCloseInAnyOrder) {
    DialogStack& stack = DialogStack::Instance();
    // own and other hold equal values, yet each gets a dialog of its own: the stack tells entries
    // apart by the description object, not by its contents.
    const DialogViewInfo own{DialogViewConst::PopUpDialog.PrefabPath, true}, other = own, missing{"Prefabs/None"};
    const auto first = stack.Push(own), middle = stack.Push(DialogViewConst::PopUpDialog), top = stack.Push(other);
    EXPECT_EQ(stack.Push(own), first);
    // A prefab that cannot be loaded gives an empty Ref and leaves no entry for TryPop to close.
    EXPECT_FALSE(stack.Push(missing));
    EXPECT_FALSE(stack.TryPop(missing));
    EXPECT_EQ(first->parent(), GlobalGameobject::WebUpCanvas()->object());
    EXPECT_EQ(middle->parent(), GlobalGameobject::DialogCanvas()->object());
    EXPECT_TRUE(stack.TryPop(DialogViewConst::PopUpDialog));
    EXPECT_FALSE(middle);
    // With middle gone, the last entry is top; first stays open beneath it.
    stack.Pop();
    EXPECT_FALSE(top);
    EXPECT_TRUE(first);
    const auto again = stack.Push(other);
    stack.PopAll();
    EXPECT_FALSE(first || again);
    stack.Pop();
}

TEST_F(ScreensTest, APopUpAnswersOnceWhenItHasFadedOut) {
    std::string answers;
    const auto dialog = ask(answers, "a");
    // Replaces the answer that ask() gave, or "a+" would be added twice. The next dialog is opened
    // from within this answer.
    dialog->setSureAction([&] {
        answers += "a+";
        ask(answers, "b");
    });
    click(dialog->m_sure);
    click(dialog->m_sure);
    click(dialog->m_cancel);
    // The first dialog is fading out and no longer counts as open, so the same description yields
    // a new one. When b is asked, it finds this one open and takes it over.
    const auto meanwhile = DialogStack::Instance().Push(DialogViewConst::PopUpDialog);
    EXPECT_NE(meanwhile, dialog->object());
    EXPECT_EQ(answers, "");
    wait(0.2);
    EXPECT_EQ(answers, "a+");
    EXPECT_FALSE(dialog);
    ASSERT_TRUE(meanwhile); // and now asks "b"
    meanwhile->component<PopUpDialog>()->OnBackEvent();
    wait(0.2);
    EXPECT_EQ(answers, "a+b-");

    // One with a description of its own opens again.
    static constexpr DialogViewInfo own{DialogViewConst::PopUpDialog.PrefabPath, true};
    // The second round pushes the same description object. Had the first left its entry behind,
    // Push would not build a new dialog.
    for (int round = 0; round < 2; ++round) {
        const auto pushed = DialogStack::Instance().Push<PopUpDialog>(own);
        ASSERT_TRUE(pushed);
        pushed->m_hideAnimation = ""; // goes at once
        click(pushed->m_sure);
        EXPECT_FALSE(pushed);
    }
}

TEST_F(ScreensTest, CommonToastsComeOneAfterTheOther) {
    const auto& root = GlobalGameobject::ToastRoot();
    const auto shown = [&] {
        const auto toast = root->componentBelow<CommonToast>();
        return toast ? toast->m_text->text() : "";
    };
    const auto manager = ToastManager::Instance();
    // The number is the time in seconds: first is seen at 0.1 and has made way by 0.7. With 0 a
    // toast stays until it is pressed, even after 30 seconds.
    manager->AddToast({"", "first", "", 0.5f});
    manager->AddToast({"", "second", "more", 0});
    wait(0.1);
    EXPECT_EQ(shown(), "first");
    wait(0.6);
    EXPECT_EQ(shown(), "second");
    wait(30);
    EXPECT_EQ(shown(), "second");
    click(root->componentBelow<CommonToast>()->m_btnDialog);
    EXPECT_EQ(shown(), "");
    // The press above has already opened a dialog with the toast's third text, "more". Equal texts
    // are not merged, so two dialogs have to be closed.
    ToastDialogManager::Instance()->AddToastDialogContent("more", {});
    for (int left = 2; left > 0; --left) {
        const auto dialog = root->componentBelow<ToastDialog>();
        ASSERT_TRUE(dialog);
        EXPECT_EQ(dialog->m_content->text(), "more");
        click(dialog->m_btnClose);
    }
    EXPECT_FALSE(root->componentBelow<ToastDialog>());
}

TEST_F(ScreensTest, ToastsStayInSightWhenThePhoneIsTurned) {
    platform.screen.resize({360, 780});
    step();
    ToastManager::Instance()->AddToast({"", "toast", "", 0});
    ToastMsgMgr::Instance()->ShowMsg(ToastTextTipData("tip", EToastTipLevel::None));
    wait(0.6);
    // Both were placed on a screen 780 high and could now lie above the new height of 360. Corner
    // 1 is the upper left one, with y counted upwards.
    platform.screen.resize({780, 360});
    step(2);
    const auto& root = GlobalGameobject::ToastRoot();
    for (const auto& shown :
         {root->componentBelow<CommonToast>()->object(), root->componentBelow<ToastTextTipView>()->object()})
        EXPECT_LT(shown->component<stage::RectTransform>()->worldCorners()[1].y, 360) << shown->name;
}

TEST_F(ScreensTest, TheMenuOfAGameKeepsClearOfANotch) {
    platform.screen.resize({1560, 720});
    for (const float notch : {0.f, 100.f}) {
        // notch is copied because the function is called later. A notch of 100 leaves an area 1460
        // wide that begins at x 100, where the button's left edge must be.
        stage::SafePadding::safeArea() = [notch] { return stage::Rect{notch, 0, 1560 - notch, 720}; };
        for (const auto& padding : stage::findComponents<stage::SafePadding>()) padding->update();
        step(2);
        EXPECT_EQ(app::UIMenu::instance()->menuButton->rect().worldCorners()[0].x, notch);
    }
}

TEST_F(ScreensTest, TheEngineShowsToasts) {
    const auto& root = GlobalGameobject::ToastRoot();
    // Kinds 1 and 2 show a fixed text whatever is passed, 3 shows the passed one, and 4, after the
    // loop, shows nothing.
    for (const auto& [kind, text] : {std::pair(1, "You got new rewards!"), {2, "You got new rewards!"}, {3, "hello"}}) {
        engine::sMirelRenderApi::showToast.function(kind, "hello");
        step(2);
        const auto toast = root->componentBelow<CommonToast>();
        ASSERT_TRUE(toast);
        EXPECT_EQ(toast->m_text->text(), text);
        EXPECT_EQ(toast->m_icon->sprite()->name, kind == 1 ? "Avatar_Chest_Icon1" : "Avatar_Chest_Icon2");
        click(toast->m_btnClose);
    }
    engine::sMirelRenderApi::showToast.function(4, "hello");
    step(2);
    EXPECT_FALSE(root->componentBelow<CommonToast>());
}

TEST_F(ScreensTest, AGameThatStopsLeavesNothingOpen) {
    const auto& root = GlobalGameobject::ToastRoot();
    ToastManager::Instance()->AddToast({"", "shown", "", 0});
    ToastManager::Instance()->AddToast({"", "waiting", "", 0});
    ToastDialogManager::Instance()->AddToastDialogContent("kept", {});
    std::string answers;
    // Its answer is held back until it has faded out. Stopping the game must drop that answer, so
    // the string is still empty after the 0.2 seconds in which a pop-up otherwise answers.
    click(ask(answers, "answered, and not yet gone")->m_sure);
    const auto dialog = DialogStack::Instance().Push(DialogViewConst::PopUpDialog);
    step();
    EXPECT_TRUE(root->componentBelow<CommonToast>() && root->componentBelow<ToastDialog>() && dialog);
    settings::runtimeValue().setRunning(false);
    step(2);
    EXPECT_FALSE(root->componentBelow<CommonToast>() || root->componentBelow<ToastDialog>() || dialog);
    wait(0.2);
    EXPECT_EQ(answers, "");
}

TEST_F(ScreensTest, TipsComeAtOnceAndBoxesWait) {
    const auto& root = GlobalGameobject::ToastRoot();
    const auto messages = ToastMsgMgr::Instance();
    messages->ShowMsg(ToastTextTipData("one", EToastTipLevel::Warning));
    messages->ShowMsg(ToastTextTipData("two", EToastTipLevel::None));
    const auto tips = root->componentsBelow<ToastTextTipView>();
    ASSERT_EQ(tips.size(), 2u);
    EXPECT_EQ(tips[0]->m_TipImageEnum->Idx(), 2);
    EXPECT_FALSE(tips[1]->m_TipImageEnum->object()->active());
    wait(0.6);
    const auto place = [](const auto& tip) { return tip->object()->template component<stage::RectTransform>(); };
    EXPECT_LT(place(tips[1])->worldCorners()[1].y, place(tips[0])->worldCorners()[0].y) << "both can be read";
    // Ten tips placed one below the other could run off the screen. Places of tips that have gone
    // must be used again, so that the last one's lower edge is still above 0.
    for (int i = 0; i < 8; ++i) {
        messages->ShowMsg(ToastTextTipData("one more", EToastTipLevel::None));
        wait(0.6);
    }
    EXPECT_GT(place(root->componentsBelow<ToastTextTipView>().back())->worldCorners()[0].y, 0) << "in a free place";
    wait(0.5);
    EXPECT_TRUE(root->componentsBelow<ToastTextTipView>().empty());

    std::string answers;
    for (const std::string name : {"a", "b"})
        messages->ShowMsg(
            ToastBoxData(name, [&, name] { answers += name + "+"; }, [&, name] { answers += name + "-"; }));
    // One view serves both boxes: the same Ref shows b once a has closed, and at the end it is
    // inactive, not destroyed.
    const auto box = root->componentBelow<ToastBoxView>();
    EXPECT_EQ(box->m_ContentTxt->text(), "a");
    click(box->m_ConfirmBtn);
    click(box->m_ConfirmBtn);
    click(box->m_CanelBtn);
    EXPECT_EQ(box->m_ContentTxt->text(), "a");
    wait(0.3);
    EXPECT_EQ(box->m_ContentTxt->text(), "b");
    click(box->m_CanelBtn);
    wait(0.3);
    EXPECT_EQ(answers, "a+b-");
    EXPECT_FALSE(box->object()->active());
}

TEST_F(ScreensTest, TheHubsMessageComesAndGoes) {
    const auto banner = addPlayerHubMessage(GlobalGameobject::ToastRoot());
    // The second pass uses the same banner, so ShowMessage must clear finished and start the time
    // anew: still there after 2 seconds, gone after 5.
    for (const char* text : {"the game is full", "the game has started without you"}) {
        banner->ShowMessage(text);
        wait(2);
        EXPECT_TRUE(banner->object()->active() && !banner->finished);
        EXPECT_EQ(banner->m_messageText->text(), text);
        wait(3);
        EXPECT_TRUE(!banner->object()->active() && banner->finished);
    }
}
