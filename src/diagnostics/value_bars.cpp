/*
 * Colours a value red or green by its standard and moves the bar that shows it. onLateUpdate
 * parses both texts, judge decides and fills the bar where it is active, and the text is written
 * back with a colour tag.
 */
#include "diagnostics/value_bars.h"
#include "stage/core/log.h"
#include "stage/ui/image.h"
#include "stage/ui/slider.h"

namespace diagnostics {

// "1.5M" keeps 1.5 and gives 1500000; a text without digits or points gives 0 unlogged.
float ValueBar::ParseString(std::string_view text) {
    std::string kept;
    float factor = 1;
    for (const char letter : text) {
        if ((letter >= '0' && letter <= '9') || letter == '.') kept += letter;
        if (letter == 'M') factor = 1e6f;
        if (letter == 'K') factor = 1e3f;
    }
    if (kept.empty()) return 0;
    if (const auto number = stage::tryParse<float>(kept)) return *number * factor;
    stage::log("Value: {0} ,not a number", kept);
    return 0;
}

void ValueBar::onLateUpdate() {
    const auto text = m_contentValue->component<stage::Text>();
    const std::string content = text->text();
    if (content == "-" || content == m_colored || !m_standardValue->active()) return;
    const float standard = ParseString(m_standardValue->component<stage::Text>()->text());
    const bool red = judge(ParseString(content), standard);
    // Kept to recognise the text next time: the digits in a tag would otherwise be parsed as part
    // of the number.
    m_colored = stage::format(red ? "<color=red>{0}</color>" : "<color=#B3FF77>{0}</color>", content);
    text->setText(m_colored);
}

void ValueBar::fill(const Object& slider, const Object& fill, float share) const {
    slider->component<stage::Slider>()->setValue(share);
    fill->component<stage::Image>()->setSprite(share >= 1 ? progress_fill_red : progress_fill_green);
}

bool profilerProgressScript::judge(float value, float standard) {
    if (m_slider->active()) fill(m_slider, m_fill, value / standard);
    return value >= standard;
}

// With a standard of 60 and a variant of 5, a value of 63 fills the right half to 3 / 5 = 0.6 in
// green; 55 and 65 are red.
bool profilerProgressScriptMiddleType::judge(float value, float standard) {
    const float off = value - standard, share = std::abs(off) / float(variant);
    if (m_fill_left->active() || m_fill_right->active()) {
        const bool above = off > 0;
        (above ? m_slider_left : m_slider_right)->component<stage::Slider>()->setValue(0);
        fill(above ? m_slider_right : m_slider_left, above ? m_fill_right : m_fill_left, share);
    }
    return value >= standard + float(variant) || value <= standard - float(variant);
}

} // namespace diagnostics
