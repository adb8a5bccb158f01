/*
 * Checks how the bars read numbers from texts, colour the value and fill their sliders. A bar
 * compares one text with a standard text in each frame, so the tests change the text, step and
 * read it again.
 */
#include "diagnostics/look.h"
#include "diagnostics/value_bars.h"
#include "support/log_recorder.h"
#include "support/ui.h"

using namespace diagnostics;

namespace {

class ValueBars : public UiTest {
protected:
    stage::Ref<stage::Text> text(const char* content) { return look::text("text", canvas->object(), content); }
    template <class Bar> stage::Ref<Bar> bar(const stage::Ref<stage::Text>& value, const char* standard) {
        const auto made = canvas->object()->add<Bar>();
        made->m_contentValue = value->object();
        made->m_standardValue = text(standard)->object();
        return made;
    }
    stage::Ref<stage::Slider> slider() { return look::slider("slider", canvas->object(), 0, 1); }
    static ValueBar::Object fillOf(const stage::Ref<stage::Slider>& slider) { return slider->fillRect()->object(); }
};

TEST_F(ValueBars, ReadNumbersOutOfTexts) {
    const LogRecorder log;
    EXPECT_EQ(ValueBar::ParseString("1.5K"), 1500);
    EXPECT_EQ(ValueBar::ParseString("2M"), 2e6f);
    EXPECT_EQ(ValueBar::ParseString("(3ms)"), 3);
    // A text without a number is silently 0, while a malformed one is also 0 but leaves a line in
    // the log.
    EXPECT_EQ(ValueBar::ParseString("abc"), 0);
    EXPECT_TRUE(log.lines.empty());
    EXPECT_EQ(ValueBar::ParseString("1.2.3"), 0);
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST_F(ValueBars, ColorWhatIsWrittenOnce) {
    const auto value = text("12");
    // Needs this->, since the new variable already hides the method of the same name here.
    const auto bar = this->bar<profilerProgressScript>(value, "(10ms)");
    const auto slider = this->slider();
    bar->m_slider = slider->object();
    bar->m_fill = fillOf(slider);
    // Several frames, because the bar must recognise its own markup and not wrap it again. 12 of
    // 10 fills the slider only to its end.
    step(3);
    EXPECT_EQ(value->text(), "<color=red>12</color>");
    EXPECT_EQ(slider->value(), 1);
    value->setText("5");
    step(3);
    EXPECT_EQ(value->text(), "<color=#B3FF77>5</color>");
    EXPECT_EQ(slider->value(), 0.5f);
    value->setText("-");
    step();
    EXPECT_EQ(value->text(), "-");
}

TEST_F(ValueBars, GoToBothSides) {
    const auto value = text("12");
    const auto bar = this->bar<profilerProgressScriptMiddleType>(value, "10");
    const auto left = slider(), right = slider();
    bar->m_slider_left = left->object();
    bar->m_slider_right = right->object();
    bar->m_fill_left = fillOf(left);
    bar->m_fill_right = fillOf(right);
    // The distance from the standard is divided by this: (12 - 10) / 5 = 0.4 to the right, (10 -
    // 5) / 5 = 1 to the left. Here more is green and less is red.
    bar->variant = 5;
    step();
    EXPECT_EQ(value->text(), "<color=#B3FF77>12</color>");
    EXPECT_FLOAT_EQ(right->value(), 0.4f);
    value->setText("5");
    step();
    EXPECT_EQ(value->text(), "<color=red>5</color>");
    EXPECT_EQ(right->value(), 0);
    EXPECT_EQ(left->value(), 1);
}

} // namespace
