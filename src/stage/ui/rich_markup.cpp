/*
 * Turns a text with tags into one look for each character, so that an index into the looks is also
 * one into the text. Reader goes from tag to tag: addText gives the characters between them the
 * current look, and take changes that look or puts something in the tag's place. A tag that is
 * taken has its characters blanked, not removed; one that is refused stays as text. What holds up
 * to a partner stores the look before it by name, and the partner takes back from there.
 */
#include "stage/ui/rich_markup.h"
#include "stage/ui/text_markup.h"
#include <map>
#include <utility>

namespace stage {
namespace {

struct StyleTag {
    std::string_view name;
    RichStyle style;
};
constexpr StyleTag styleTags[] = {
    {"b", RichStyle::bold},
    {"i", RichStyle::italic},
    {"u", RichStyle::underline},
    {"s", RichStyle::strikethrough},
    {"sub", RichStyle::subscript},
    {"sup", RichStyle::superscript},
    {"mark", RichStyle::highlight},
    {"lowercase", RichStyle::lowerCase},
    {"uppercase", RichStyle::upperCase},
    {"smallcaps", RichStyle::smallCaps},
};

// Both cover ASCII and Latin-1, where the two cases are 32 apart. ß and ÿ lie outside the ranges
// and stay as they are, as do the signs × and ÷ within them.
char32_t upper(char32_t c) { return (c >= U'a' && c <= U'z') || (c >= U'à' && c <= U'þ' && c != U'÷') ? c - 32 : c; }
char32_t lower(char32_t c) { return (c >= U'A' && c <= U'Z') || (c >= U'À' && c <= U'Þ' && c != U'×') ? c + 32 : c; }

class Reader {
public:
    Reader(std::u32string_view text, const RichTextSettings& settings) : m_text(text), m_settings(settings) {
        markup.looks.reserve(text.size());
        m_now.style = settings.fontStyles;
    }

    void read() {
        std::size_t from = 0;
        // After a refused tag the search goes on one character behind its start, so a tag may
        // still begin inside it. With richText off there is no tag, and the whole text goes
        // through addText at once.
        while (const auto tag = m_settings.richText ? findTag(m_text, from) : std::nullopt) {
            addText(tag->begin);
            from = tag->begin + 1;
            if (!take(*tag)) continue;
            from = tag->end;
            markup.looks.resize(tag->end); // out of sight
            markup.looks[tag->begin] = std::exchange(m_instead, {});
        }
        addText(m_text.size());
    }

    RichMarkup markup;

private:
    void addText(std::size_t end);
    bool take(MarkupTag tag);
    bool apply(const MarkupTag& tag, RichLook& look);
    void takeBack(std::string_view name, const RichLook& before);

    const std::u32string_view m_text;
    const RichTextSettings& m_settings;
    std::map<std::string, std::vector<RichLook>> m_open; // by name: how it was before each
    std::map<std::string, int> m_links;
    RichLook m_now;
    RichLook m_instead; // what a tag stands for
};

void Reader::addText(std::size_t end) {
    // The looks end where the last tag ended, so this goes on right behind it.
    for (std::size_t i = markup.looks.size(); i < end; ++i) {
        RichLook& look = markup.looks.emplace_back(m_now);
        look.character = m_text[i];
        if (m_settings.parseCtrlCharacters && look.character == U'\\' && i + 1 < end) {
            // The backslash is blanked and the letter after it becomes the control character,
            // which keeps two looks for two characters. A pair that a tag splits is left alone,
            // because the next character must lie before end.
            const char32_t next = m_text[i + 1], meant = next == U'n' ? U'\n' : next == U't' ? U'\t' : U'\0';
            if (meant) {
                look.character = U'\0';
                markup.looks.emplace_back(m_now).character = meant;
                ++i;
                continue;
            }
        }
        if (has(look.style, RichStyle::lowerCase)) look.character = lower(look.character);
        // Small caps shrink only letters that change: a becomes A at 0.8 of the size, while A
        // keeps its own. Raised or lowered as well, it comes to 0.8 * 0.6 = 0.48.
        if (has(look.style, RichStyle::upperCase | RichStyle::smallCaps)) {
            const char32_t capital = upper(look.character);
            if (capital != look.character && has(look.style, RichStyle::smallCaps)) look.scale *= 0.8f;
            look.character = capital;
        }
        if (has(look.style, RichStyle::subscript | RichStyle::superscript)) {
            look.scale *= 0.6f;
            look.raise = has(look.style, RichStyle::superscript) ? 0.55f : -0.2f;
        }
    }
}

// False when it means nothing.
bool Reader::take(MarkupTag tag) {
    // The short form is a color tag whose value is the name itself, so the partner of color ends
    // it.
    if (tag.name.starts_with('#')) tag.value = std::exchange(tag.name, "color");
    if (tag.name == "br" || tag.name == "sprite") {
        m_instead = m_now;
        m_instead.character = tag.name == "br" ? U'\n' : U'\ufffc';
        // A number that is negative or can't be read gives sprite 0.
        if (tag.name == "sprite") m_instead.sprite = std::max(tryParse<std::int32_t>(tag.value).value_or(0), 0);
        return true;
    }
    if (!tag.closes) {
        // Copied before apply changes m_now, but stored only if the tag means something.
        const RichLook before = m_now;
        if (!apply(tag, m_now)) return false;
        m_open[tag.name].push_back(before);
        return true;
    }
    const auto partner = m_open.find(tag.name);
    if (partner == m_open.end() || partner->second.empty()) return false;
    takeBack(tag.name, partner->second.back());
    partner->second.pop_back();
    return true;
}

// What tags of this name decide, and no others.
void Reader::takeBack(std::string_view name, const RichLook& before) {
    // A style goes only if it was not there before the opening tag: bold from the settings or from
    // an outer tag outlasts an inner one.
    for (const auto& tag : styleTags)
        if (tag.name == name && !has(before.style, tag.style))
            m_now.style = RichStyle(int(m_now.style) & ~int(tag.style));
    if (name == "color") m_now.color = before.color;
    if (name == "link") m_now.link = before.link;
    if (name != "size") return;
    m_now.size = before.size;
    m_now.scale = before.scale;
}

bool Reader::apply(const MarkupTag& tag, RichLook& look) {
    for (const auto& [name, style] : styleTags)
        if (name == tag.name) {
            look.style = look.style | style;
            return true;
        }
    if (tag.name == "color") {
        const auto color = markupColor(tag.value);
        // With overrideColorTags a readable colour still counts as a tag and vanishes from the
        // text, but changes nothing.
        if (color && !m_settings.overrideColorTags) look.color = color;
        return bool(color);
    }
    if (tag.name == "size") {
        const bool relative = tag.value.ends_with('%');
        const auto size = tryParse<float>(std::string_view(tag.value).substr(0, tag.value.size() - relative));
        if (!size || !(*size > 0)) return false;
        // 150% sets the scale to 1.5, and 20 sets the size. Neither touches the other, so 20
        // inside 150% comes out as 30.
        relative ? look.scale = *size / 100 : look.size = *size;
        return true;
    }
    if (tag.name != "link") return false;
    // An id keeps the index of its first use: a, b, a gives 0, 1, 0 and two links.
    const auto [known, isNew] = m_links.emplace(tag.value, int(markup.links.size()));
    look.link = known->second;
    if (isNew) markup.links.push_back(tag.value);
    return true;
}

} // namespace

RichMarkup readMarkup(std::u32string_view text, const RichTextSettings& settings) {
    Reader reader(text, settings);
    reader.read();
    return std::move(reader.markup);
}

} // namespace stage
