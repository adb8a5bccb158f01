/*
 * Turns a text with markup into one look for each character. readMarkup gets its tags from tagsOf,
 * which walks the text with findTag, keeps what isKnown accepts and pairs opening tags with
 * closing ones. The tags come back in the order of the text, without overlap and properly nested,
 * and the stack of looks in readMarkup relies on all three.
 */
#include "stage/ui/text_markup.h"
#include "stage/core/text.h"
#include <charconv>
#include <map>

namespace stage {
namespace {

struct Tag : MarkupTag {
    bool paired = false;
};

// Whether a tag means something here.
bool isKnown(const MarkupTag& tag) {
    if (tag.name == "b" || tag.name == "i") return tag.value.empty();
    if (tag.name == "size") return tag.closes || tryParse<std::int32_t>(tag.value).value_or(0) > 0;
    return tag.name == "color" && (tag.closes || markupColor(tag.value));
}

std::vector<Tag> tagsOf(std::u32string_view text) {
    std::vector<Tag> tags;
    std::size_t from = 0;
    while (auto tag = findTag(text, from)) {
        const bool known = isKnown(*tag);
        // An unknown tag is passed by one character only, so that a real one inside it is still
        // found: in <<b> the first try reads the name <b, the second one b.
        from = known ? tag->end : tag->begin + 1;
        if (known) tags.push_back({std::move(*tag)});
    }

    // These point into tags, which must not grow or shrink until the pairing is done.
    std::vector<Tag*> open;
    std::map<std::string_view, int> openOf; // how many, by name: players write texts that open and never close
    for (Tag& tag : tags) {
        if (!tag.closes) {
            open.push_back(&tag);
            ++openOf[tag.name];
            continue;
        }
        // With nothing of that name open the tag stays text. This also keeps the loop below from
        // emptying the stack.
        if (openOf[tag.name] == 0) continue;
        Tag* partner; // those opened after it have none
        // In <b><i></b></i> the </b> drops i and pairs with b, so the </i> finds nothing open and
        // stays text, as <i> does.
        do {
            partner = open.back();
            open.pop_back();
            --openOf[partner->name];
        } while (partner->name != tag.name);
        partner->paired = tag.paired = true;
    }
    std::erase_if(tags, [](const Tag& tag) { return !tag.paired; });
    return tags;
}

void apply(const Tag& tag, TextLook& look) {
    if (tag.name == "b") look.style = FontStyle(int(look.style) | int(FontStyle::bold));
    if (tag.name == "i") look.style = FontStyle(int(look.style) | int(FontStyle::italic));
    // Only tags that passed isKnown come here, so the value is a number above 0.
    if (tag.name == "size") look.size = parse<std::int32_t>(tag.value);
    if (tag.name == "color") look.color = markupColor(tag.value);
}

} // namespace

std::optional<Color> markupColor(std::string_view text) {
    struct Named {
        std::string_view name;
        std::uint32_t rgb;
    };
    static constexpr Named names[] = {
        {"black", 0x000000},  {"blue", 0x0000ff}, {"brown", 0xa52a2a},   {"cyan", 0x00ffff},  {"green", 0x008000},
        {"grey", 0x808080},   {"lime", 0x00ff00}, {"magenta", 0xff00ff}, {"navy", 0x000080},  {"orange", 0xffa500},
        {"purple", 0x800080}, {"red", 0xff0000},  {"teal", 0x008080},    {"white", 0xffffff}, {"yellow", 0xffff00},
    };
    const auto color = [](std::uint32_t rgba) {
        return Color{float(rgba >> 24), float(rgba >> 16 & 255), float(rgba >> 8 & 255), float(rgba & 255)} / 255;
    };
    for (const auto& [name, rgb] : names)
        if (sameText(name, text)) return color(rgb << 8 | 255);

    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    // #ff0000 is read as 0xff0000 and becomes 0xff0000ff, with full alpha. Eight digits just fill
    // the 32 bits.
    std::uint32_t number = 0;
    const char* end = text.data() + text.size();
    // Reading stops at the first character that is no hex digit, and then the whole text is no
    // color.
    if (std::from_chars(text.data() + 1, end, number, 16).ptr != end) return {};
    return color(text.size() == 7 ? number << 8 | 255 : number);
}

std::optional<MarkupTag> findTag(std::u32string_view text, std::size_t from, std::u32string_view brackets) {
    constexpr std::size_t longest = 256; // with the address of a link
    for (auto begin = text.find(brackets[0], from); begin != text.npos; begin = text.find(brackets[0], begin + 1)) {
        // The end must come within 256 characters, the opening bracket included. Otherwise the
        // next opening bracket is tried.
        const auto length = text.substr(begin, longest).find(brackets[1]);
        if (length == text.npos) continue;
        // For <size=20> the length is 8: the tag takes 9 characters, and its content size=20 is
        // split at the equals sign.
        MarkupTag tag{begin, begin + length + 1};
        tag.closes = length > 1 && text[begin + 1] == U'/';
        std::string content = toUtf8(text.substr(begin + 1 + tag.closes, length - 1 - tag.closes));
        const auto equals = content.find('=');
        tag.name = toLower(std::string_view(content).substr(0, equals));
        if (equals != content.npos) tag.value = content.substr(equals + 1);
        // A lone quote is both front and back, hence the check of the size.
        if (tag.value.size() > 1 && tag.value.front() == '"' && tag.value.back() == '"')
            tag.value = tag.value.substr(1, tag.value.size() - 2);
        return tag;
    }
    return {};
}

std::vector<TextLook> readMarkup(std::u32string_view text, FontStyle style) {
    std::vector<TextLook> looks;
    looks.reserve(text.size());
    std::vector<TextLook> now{{.style = style}}; // the last is in force
    for (const Tag& tag : tagsOf(text)) {
        // Fills the stretch since the last tag with the look in force. In a<b>c</b> that is index
        // 0 plain, 1 to 3 hidden, 4 bold, 5 to 8 hidden.
        looks.resize(tag.begin, now.back());
        TextLook hidden = now.back();
        hidden.shown = false;
        looks.resize(tag.end, hidden);
        if (tag.closes) {
            // The partner came earlier and pushed a look, so this returns to the one before it and
            // never removes the first.
            now.pop_back();
        } else {
            now.push_back(now.back());
            apply(tag, now.back());
        }
    }
    looks.resize(text.size(), now.back());
    return looks;
}

} // namespace stage
