#include "stage/ui/text_markup.h"
#include "stage/core/text.h"
#include <charconv>

namespace stage {
namespace {

std::optional<Color> colorOf(std::string_view text) {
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
    std::uint32_t number = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, number, 16).ptr != end) return {};
    return color(text.size() == 7 ? number << 8 | 255 : number);
}

struct Tag {
    std::size_t begin, end;
    std::string name, value;
    bool closes = false;
    bool paired = false;
};

// What stands between < and >, if that can be a tag.
bool read(std::u32string_view content, Tag& tag) {
    std::string text;
    for (const char32_t character : content) {
        if (character >= 128) return false;
        text += char(character);
    }
    tag.closes = text.starts_with('/');
    const auto equals = text.find('=');
    tag.name = toLower(text.substr(tag.closes, equals == text.npos ? equals : equals - tag.closes));
    if (equals != text.npos) tag.value = text.substr(equals + 1);
    if (tag.value.size() > 1 && tag.value.front() == '"' && tag.value.back() == '"')
        tag.value = tag.value.substr(1, tag.value.size() - 2);

    if (tag.name == "b" || tag.name == "i") return equals == text.npos;
    if (tag.name == "size") return tag.closes || tryParse<std::int32_t>(tag.value).value_or(0) > 0;
    return tag.name == "color" && (tag.closes || colorOf(tag.value));
}

std::vector<Tag> tagsOf(std::u32string_view text) {
    constexpr std::size_t longest = 32;
    std::vector<Tag> tags;
    for (auto begin = text.find(U'<'); begin != text.npos; begin = text.find(U'<', begin + 1)) {
        const auto length = text.substr(begin, longest).find(U'>');
        Tag tag{begin, begin + length + 1, {}, {}};
        if (length != text.npos && read(text.substr(begin + 1, length - 1), tag)) tags.push_back(std::move(tag));
    }

    std::vector<Tag*> open;
    for (Tag& tag : tags) {
        if (!tag.closes) {
            open.push_back(&tag);
            continue;
        }
        auto partner = open.rbegin();
        while (partner != open.rend() && (*partner)->name != tag.name) ++partner;
        if (partner == open.rend()) continue;
        (*partner)->paired = tag.paired = true;
        open.erase(partner.base() - 1, open.end()); // those opened after it have no partner
    }
    std::erase_if(tags, [](const Tag& tag) { return !tag.paired; });
    return tags;
}

void apply(const Tag& tag, TextLook& look) {
    if (tag.name == "b") look.style = FontStyle(int(look.style) | int(FontStyle::bold));
    if (tag.name == "i") look.style = FontStyle(int(look.style) | int(FontStyle::italic));
    if (tag.name == "size") look.size = parse<std::int32_t>(tag.value);
    if (tag.name == "color") look.color = colorOf(tag.value);
}

} // namespace

std::vector<TextLook> readMarkup(std::u32string_view text, FontStyle style) {
    std::vector<TextLook> looks;
    looks.reserve(text.size());
    std::vector<TextLook> now{{.style = style}}; // the last is in force
    for (const Tag& tag : tagsOf(text)) {
        looks.resize(tag.begin, now.back());
        TextLook hidden = now.back();
        hidden.shown = false;
        looks.resize(tag.end, hidden);
        if (tag.closes) {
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
