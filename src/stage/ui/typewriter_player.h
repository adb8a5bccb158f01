// Types the rich text of its object, letter by letter.
#pragma once
#include "stage/ui/text_animator.h"

namespace stage {

// What starts it by itself.
enum class TypewriterStart : std::int32_t { never, enabled, newText, both };

enum class TypewriterOrder : std::int32_t { same, inverted };

struct TypewriterValues {
    bool useTypeWriter = true; // or all letters come at once
    TypewriterStart startTypewriterMode{};
    // Seconds behind a letter, behind the end of a sentence, and behind commas and the like.
    float waitForNormalChars = 0.03f, waitLong = 0.6f, waitMiddle = 0.2f;
    bool avoidMultiplePunctuactionWait = false; // only the last of several waits
    bool waitForNewLines = true;
    bool resetTypingSpeedAtStartup = true;

    // Kept. Nobody hurries a text on or types it back.
    bool canSkipTypewriter = true, hideAppearancesOnSkip = false, triggerEventsOnSkip = false;
    TypewriterOrder disappearanceOrientation{};
    bool useTypewriterWaitForDisappearances = true;
    float disappearanceSpeedMultiplier = 1;
};

// Needs a text animator beside it.
class TypewriterPlayer : public Script {
public:
    const TypewriterValues& values() const { return m_values; }
    void setValues(const TypewriterValues& values);
    float typingSpeed = 1;
    Event<char32_t> characterVisible; // no blanks

    Ref<TextAnimator> animator() const { return object()->component<TextAnimator>(); }
    // All of it at once, where a new text does not start the typewriter.
    void showText(const std::string& text);
    void start();

    void onEnable() override;
    void onUpdate() override;

private:
    bool starts(TypewriterStart by) const {
        return m_values.useTypeWriter && int(m_values.startTypewriterMode) & int(by);
    }
    float waitAfter(const RichLayout& layout, int character) const;

    TypewriterValues m_values;
    int m_next = -1; // character; -1: not typing
    float m_wait = 0;

    DESCRIBE(TypewriterPlayer, m_values)
};

} // namespace stage
