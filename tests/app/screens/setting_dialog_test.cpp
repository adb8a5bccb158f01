/*
 * Checks that the quality setting and the payment offers show the right state and act on what is
 * pressed. For the quality, the dialog must keep three things apart: the measured level, the
 * player's stored choice, where Unknow means none, and a level announced through
 * qualityChangeEvent.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/payment_dialog.h"
#include "app/screens/setting_dialog.h"
#include "screens_test.h"

using namespace app;
using enum quality::QualityLevel;
using quality::DeviceQualityMgr;
using quality::MorwentBenchmark::ReadUserConfig;

TEST_F(ScreensTest, ThePlayerChoosesTheQuality) {
    DeviceQualityMgr& quality = DeviceQualityMgr::Instance();
    quality.m_benchMarkLevel = High;
    stage::writeText(platform.facts.persistentFolder + "/BenchmarkConfigCache", platform.facts.model + "\nHigh\n0\n4");
    const auto open = [this] {
        const auto dialog = DialogStack::Instance().Push<SettingDialog>(DialogViewConst::SettingDialog);
        wait(0.6);
        return dialog;
    };
    const auto indicated = [](const auto& dialog) { return dialog->m_buttonIndicator->object()->localPosition().x; };
    // The buttons for Low, Medium and High put the indicator at -200, 0 and 200. The exact
    // comparisons rely on the 0.6 seconds in which it comes to rest.
    const float third = 200; // of the row of buttons

    auto dialog = open();
    EXPECT_TRUE(dialog->m_toggle->isOn());
    EXPECT_EQ(indicated(dialog), third);
    EXPECT_EQ(ReadUserConfig(), Unknow);
    click(dialog->m_buttons[0]);
    EXPECT_EQ(quality.m_currentLevel, Unknow) << "the device decides";

    dialog->m_toggle->setOn(false);
    EXPECT_EQ(quality.m_currentLevel, Unknow);
    EXPECT_EQ(ReadUserConfig(), High) << "the one that is shown is his choice now";
    // There is no alert at High, the measured level; it comes with Low.
    EXPECT_FALSE(dialog->m_alertText->object()->active());
    click(dialog->m_buttons[0]);
    wait(0.6);
    EXPECT_EQ(indicated(dialog), -third);
    EXPECT_EQ(std::pair(quality.m_currentLevel, ReadUserConfig()), std::pair(Low, Low));
    EXPECT_TRUE(dialog->m_alertText->object()->active());

    // VeryLow has no button and goes to Low at -200, Ultra to High at 200.
    for (const auto& [level, place] : {std::pair{VeryLow, -third}, {Medium, 0.f}, {Ultra, third}}) {
        quality.qualityChangeEvent(level);
        wait(0.6);
        EXPECT_EQ(indicated(dialog), place) << "the nearest that is offered";
    }
    quality.qualityChangeEvent(Unknow);
    EXPECT_TRUE(dialog->m_toggle->isOn());
    EXPECT_EQ(ReadUserConfig(), Low) << "it was not the player";

    dialog->OnBackEvent();
    dialog = open();
    EXPECT_FALSE(dialog->m_toggle->isOn());
    EXPECT_TRUE(dialog->m_alertText->object()->active());
    // Back to automatic: the stored Low is erased and the measured High applies.
    dialog->m_toggle->setOn(true);
    EXPECT_EQ(std::pair(quality.m_currentLevel, ReadUserConfig()), std::pair(High, Unknow));

    dialog->OnBackEvent();
    dialog = open();
    EXPECT_TRUE(dialog->m_toggle->isOn());
    EXPECT_EQ(indicated(dialog), third);
}

TEST_F(ScreensTest, OffersShowTheirPrices) {
    const auto dialog = DialogStack::Instance().Push<PaymentDialog>(DialogViewConst::PaymentDialog);
    step();
    ASSERT_EQ(dialog->m_Items.size(), 6u);
    EXPECT_EQ(dialog->m_SelectCountTxt->text(), "¥6");
    // Switching one offer on switches the first one off. m_SelectCountTxt carries the price, while
    // the amount is in m_CountTxt, here 12800 for ¥128.
    dialog->m_Items[3]->m_Toggle->setOn(true);
    EXPECT_EQ(dialog->m_SelectCountTxt->text(), "¥128");
    EXPECT_EQ(dialog->m_Items[3]->m_CountTxt->text(), "12800");
    EXPECT_FALSE(dialog->m_Items[0]->m_Toggle->isOn());
    click(dialog->m_confirm);
    EXPECT_FALSE(dialog);
}
