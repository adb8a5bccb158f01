/*
 * Shows the characters of a text one after another, by a countdown in onUpdate. start hides
 * everything and sets m_next to the first character; each update lowers m_wait and shows
 * characters until it is above 0 again. At the end, or when the next character already shows,
 * m_next returns to -1 and the animator shows all.
 */
#include "stage/ui/typewriter_player.h"
#include "stage/device/platform.h"
#include "stage/ui/line_breaks.h"

namespace stage {
namespace {

bool isOneOf(char32_t character, std::u32string_view set) { return set.find(character) != set.npos; }
bool endsSentence(char32_t character) { return isOneOf(character, U".!?…。！？"); }
bool parts(char32_t character) { return isOneOf(character, U",;:-)，；：、）"); }

} // namespace

void TypewriterPlayer::setValues(const TypewriterValues& values) {
    m_values = values;
    if (on()) onEnable(); // which came too early for them
}

void TypewriterPlayer::onEnable() {
    // The modes are bits: both is 3 and so contains enabled, 1, and newText, 2.
    if (starts(TypewriterStart::enabled)) start();
}

void TypewriterPlayer::showText(const std::string& text) {
    const auto animator = this->animator();
    if (!animator || !animator->text()) return;
    // Stops the typing of the old text, also where the new one does not start it again.
    m_next = -1;
    animator->text()->setText({}); // the same one begins anew, too
    animator->text()->rebuildNow();
    animator->text()->setText(text);
    if (starts(TypewriterStart::newText)) return start();
    animator->text()->rebuildNow();
    animator->showAll();
}

void TypewriterPlayer::start() {
    const auto animator = this->animator();
    if (!animator || !animator->text()) return;
    if (m_values.resetTypingSpeedAtStartup) typingSpeed = 1;
    animator->text()->rebuildNow();
    animator->hideAll();
    // With no wait left the first character comes with the next update.
    m_next = 0;
    m_wait = 0;
}

void TypewriterPlayer::onUpdate() {
    const auto animator = this->animator();
    if (m_next < 0 || !animator || !animator->text() || !animator->text()->settings().font) return;
    m_wait -= platform().clock.delta * typingSpeed;
    // One long frame shows several characters, and what is left over carries on. With waits of
    // 0.03 and a step of 0.1 from 0, m_wait goes through -0.1, -0.07, -0.04 and -0.01 to 0.02:
    // four characters.
    while (m_next >= 0 && m_wait <= 0) {
        // Fetched anew each time, because a listener may have replaced the text.
        const RichLayout& layout = animator->text()->layout();
        // Characters without a line are passed over without a wait. A line break counts, as it can
        // have a wait of its own.
        const auto counts = [&](int i) { return layout.characters[i].line >= 0 || layout.looks[i].character == U'\n'; };
        const int end = layout.end;
        while (m_next < end && !counts(m_next)) ++m_next;
        // Who reads faster may have made the game write the whole text meanwhile.
        if (m_next >= end || animator->shows(m_next)) {
            m_next = -1;
            return animator->showAll(); // also what stands for the rest, and its other pages
        }
        const int shown = m_next++;
        const char32_t character = layout.looks[shown].character;
        // Position and wait are settled before the listener is called: if it starts another text,
        // the values set by start must stand.
        m_wait += waitAfter(layout, shown);
        animator->show(shown);
        if (!isBlank(character)) characterVisible(character); // a listener may show another text
    }
}

float TypewriterPlayer::waitAfter(const RichLayout& layout, int character) const {
    const char32_t shown = layout.looks[character].character;
    char32_t next = 0; // behind markup, if there is some
    for (int i = character + 1; !next && i < int(layout.looks.size()); ++i) next = layout.looks[i].character;
    if (shown == U'\n' && !m_values.waitForNewLines) return 0;
    // With this on, "..." waits 0.03, 0.03 and 0.6 seconds by the default values, instead of 0.6
    // three times.
    const bool waitsLater = m_values.avoidMultiplePunctuactionWait && (endsSentence(next) || parts(next));
    if (endsSentence(shown) && !waitsLater) return m_values.waitLong;
    return parts(shown) && !waitsLater ? m_values.waitMiddle : m_values.waitForNormalChars;
}

} // namespace stage
