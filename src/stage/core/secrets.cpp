/*
 * Copies a text from front to back and puts a mask or null in place of the values that follow
 * names containing one of `words`. run finds the next such word, widens it to the whole name and
 * calls hideValue, which tells from the notation where the value begins and ends and swaps it
 * through replace. m_at is where the search goes on, m_copied how much of the input is dealt with
 * in the result; copyTo brings over the unchanged text between two values.
 */
#include "stage/core/secrets.h"
#include "stage/core/text.h"
#include <algorithm>

namespace stage {
namespace {

// run stops only at the letters t, p and b, so a word with another first letter needs that letter
// there too.
constexpr std::string_view words[] = {"token", "password", "bearer"};
constexpr std::string_view mask = "***";
constexpr std::string_view blanks = " \t\r\n";

bool inName(char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '-' ||
           c == '.' || c == '$' || (c & 0x80);
}

bool isSlash(char c) { return c == '\\'; }

class Filter {
public:
    explicit Filter(std::string_view text) : m_text(text) {}

    std::string run() {
        while ((m_at = findEnd("tTpPbB", m_at)) < m_text.size()) {
            const auto word = std::find_if(std::begin(words), std::end(words), [&](std::string_view word) {
                return sameText(m_text.substr(m_at, word.size()), word);
            });
            if (word == std::end(words)) {
                ++m_at;
                continue;
            }
            // The name may begin before the word: in --access-token the walk back ends at the
            // first dash, which marks an option.
            std::size_t start = m_at;
            while (start > 0 && inName(m_text[start - 1])) --start;
            m_at = skip(m_at + word->size(), inName);
            hideValue(m_text[start] == '-', *word == "bearer");
        }
        copyTo(m_text.size());
        return std::move(m_result);
    }

private:
    template <class Test> std::size_t skip(std::size_t at, Test test) const {
        while (at < m_text.size() && test(m_text[at])) ++at;
        return at;
    }
    std::size_t skipBlanks(std::size_t at) const {
        return std::min(m_text.find_first_not_of(blanks, at), m_text.size());
    }
    std::size_t findEnd(std::string_view ends, std::size_t at) const {
        return std::min(m_text.find_first_of(ends, at), m_text.size());
    }
    char charAt(std::size_t at) const { return at < m_text.size() ? m_text[at] : '\0'; }
    bool isQuote(std::size_t at) const { return charAt(at) == '"' || charAt(at) == '\''; }

    // A quote with the backslashes before it, as it looks in JSON that is itself a text in JSON.
    std::size_t skipQuote(std::size_t at) const {
        const std::size_t quote = skip(at, isSlash);
        return isQuote(quote) ? quote + 1 : at;
    }

    // The closing quote stands behind as many backslashes as the opening one; more of them belong to the text inside.
    // Gives the place of the first of them.
    std::size_t findClosing(std::size_t opening) const {
        const std::size_t quote = skip(opening, isSlash);
        const std::size_t depth = quote - opening;
        for (std::size_t at = quote + 1, run = 0; at < m_text.size(); ++at) {
            if (m_text[at] == '\\') {
                ++run;
                continue;
            }
            // With an opening \" the depth is 1, so a quote closes behind 1 or 5 backslashes,
            // where the first 4 of the 5 are text, but not behind 3, which is a quote within the
            // text. With fewer than the depth, an outer text ends here and this one with it.
            if (m_text[at] == m_text[quote] && (run < depth || run % (2 * depth + 2) == depth))
                return at - std::min(run, depth);
            run = 0;
        }
        return m_text.size();
    }

    std::size_t findClosingBracket(std::size_t at) const {
        for (int open = 0; at < m_text.size(); ++at) {
            // Quoted texts are jumped over whole, so a bracket inside one does not count. Each
            // jump stops one short because the loop still adds one.
            const std::size_t unslashed = skip(at, isSlash);
            if (isQuote(unslashed))
                at = skipQuote(findClosing(at)) - 1;
            else if (unslashed > at)
                at = unslashed - 1;
            else if (m_text[at] == '{' || m_text[at] == '[')
                ++open;
            else if ((m_text[at] == '}' || m_text[at] == ']') && --open == 0)
                return at + 1;
        }
        return m_text.size();
    }

    // Behind an "=" or ":" as JSON may write it, "\\u003d", with as many backslashes as the JSON around it wants.
    std::size_t skipEscapedSign(std::size_t at) const {
        const std::size_t unslashed = skip(at, isSlash);
        const std::string_view sign = m_text.substr(std::min(unslashed, m_text.size()), 5);
        return unslashed > at && (sameText(sign, "u003d") || sameText(sign, "u003a")) ? unslashed + sign.size() : at;
    }

    // Stands behind a name and blanks the value given to it, if one is.
    void hideValue(bool isOption, bool isBearer) {
        const std::size_t nameEnd = skipQuote(m_at);
        const bool quotedName = nameEnd != m_at;
        const std::size_t sign = skipBlanks(nameEnd);
        std::size_t value;
        // For token%3Dabc the value starts at the percent sign, so the escaped sign is masked
        // along with it: token***.
        if (charAt(sign) == ':' || charAt(sign) == '=')
            value = skipBlanks(sign + 1);
        else if (charAt(nameEnd) == '%') // an escaped sign
            value = nameEnd;
        else if (const std::size_t end = skipEscapedSign(nameEnd); end != nameEnd)
            value = end;
        else if (sign > nameEnd && !quotedName && (isOption || (isBearer && skipQuote(sign) == sign)))
            value = sign;
        else if (isOption && quotedName && charAt(sign) == ',') // a list of arguments
            value = skipBlanks(sign + 1);
        else
            return;
        if (value >= m_text.size()) return;

        // JSON stays readable as such, whatever the value was.
        const std::size_t quote = skipQuote(value);
        // A quoted value keeps its quotes. Behind a quoted name a bare value becomes null, so
        // {"token": 12} turns into {"token": null}. An option's value runs to the next blank,
        // others also end at &, a quote or a backslash: password=a&b=1 gives password=***&b=1. For
        // token=Bearer abc nothing is replaced yet; run goes on, meets Bearer as a word of its own
        // and masks abc.
        if (quote != value)
            replace(quote, findClosing(value), mask);
        else if (m_text[value] == '{' || m_text[value] == '[')
            replace(value, findClosingBracket(value), quotedName ? "null" : mask);
        else if (quotedName)
            replace(value, findEnd(",}] \t\r\n", value), "null");
        else if (!sameText(m_text.substr(value, 6), "bearer"))
            replace(value, findEnd(isOption ? blanks : "&\"'\\ \t\r\n", value), mask);
    }

    void copyTo(std::size_t end) {
        m_result.append(m_text, m_copied, end - m_copied);
        m_copied = end;
    }
    void replace(std::size_t from, std::size_t to, std::string_view by) {
        copyTo(from);
        m_result += by;
        // The search resumes behind the value, so a word inside it is not taken for another name.
        m_copied = m_at = to;
    }

    std::string_view m_text;
    std::size_t m_at = 0;     // read so far
    std::size_t m_copied = 0; // written so far
    std::string m_result;
};

} // namespace

std::string hideSecrets(std::string_view text) { return Filter(text).run(); }

} // namespace stage
