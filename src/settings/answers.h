// Games answer what they are told with changes, hear of those as well, and answer again: perhaps for ever. All of that
// happens at once, but only so much of it in a frame: the other answers wait for the next one.
#pragma once

namespace settings {

class Answers {
public:
    // A change by the game, or something that it is told. One within another answers that.
    class Next {
    public:
        explicit Next(Answers& answers) : m_answers(answers), m_waits(answers.begin()) {}
        Next(const Next&) = delete;
        ~Next() { --m_answers.m_open; }
        bool waits() const { return m_waits; }

    private:
        Answers& m_answers;
        const bool m_waits;
    };

    // None waits any longer.
    void startAnew() { m_count = 0, m_wait = false; }

private:
    bool begin() {
        constexpr int deepest = 32, most = 4000;
        const bool answers = m_open++ > 0;
        m_count += m_open > 2; // answers to answers: the first ones come to an end by themselves
        // Once one waits all do: where each has two, they would take for ever.
        m_wait |= m_open > deepest || m_count > most;
        return answers && m_wait;
    }

    int m_open = 0; // one inside the other
    int m_count = 0;
    bool m_wait = false;
};

} // namespace settings
