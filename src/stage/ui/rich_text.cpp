/*
 * Shows a text as a mesh of quads, with links that can be clicked, sprites, and a second text in
 * which it can go on. The words become looks in read, makeLayout lays these out, sets up the
 * clicks and tells the linked text where to go on, and buildMesh adds a quad for each character
 * and then one for each bar. TextSprites, another graphic on the same object, builds the same
 * number of quads from the same layout and fills in those of the sprites. Characters are addressed
 * by their index in the whole text throughout.
 */
#include "stage/ui/rich_text.h"
#include "stage/scene/resources.h"
#include "stage/ui/text.h"
#include <algorithm>

namespace stage {
namespace {

// Clockwise from the upper left one.
using Corners = std::array<Color, 4>;

Corners colorsOf(const RichLook& look, const Color& own, const RichTextSettings& settings) {
    Color color = look.color.value_or(own);
    // A tag's colour replaces the text's own but is faded by it: alpha 0.5 in a text of alpha 0.5
    // gives 0.25.
    if (look.color) color.a *= own.a;
    if (!settings.enableVertexGradient) return {color, color, color, color};
    return {color * settings.colorGradientTopLeft, color * settings.colorGradientTopRight,
            color * settings.colorGradientBottomRight, color * settings.colorGradientBottomLeft};
}

// The sprites have a texture of their own, so they are drawn apart.
class TextSprites : public Graphic {
public:
    // It lies on the text's own object, and the text is what takes the clicks.
    TextSprites() { setRaycastTarget(false); }

    Asset<Texture> mainTexture() const override {
        const auto text = object()->component<RichText>();
        return text && text->spriteAsset() ? text->spriteAsset()->texture() : Texture::white();
    }

protected:
    void buildMesh(VertexBuilder& builder) override {
        const auto text = object()->component<RichText>();
        if (!text || !text->spriteAsset()) return;
        const Rect whole = text->spriteAsset()->uv();
        const Vector2 pixels = text->spriteAsset()->pixels().size();
        // A picture of 256 by 64 pixels that fills its texture gives 0.25, so it holds the sprites
        // 0 to 3.
        const float side = pixels.y / pixels.x * whole.width; // of a square, as a part of the texture's width
        const RichLayout& layout = text->layout();
        // As many quads as the text has, in its order: an effect on its letters moves them, too.
        TextLayout quads;
        quads.pictures.resize(layout.characters.size() + layout.bars.size());
        for (std::size_t i = 0; i < layout.characters.size(); ++i) {
            const int sprite = layout.looks[i].sprite;
            // A number beyond the last square leaves its quad empty: with a side of 0.25, sprite 4
            // would end at 1.25. The small surplus keeps a rounding error from losing the last
            // one.
            if (sprite >= 0 && float(sprite + 1) * side <= whole.width * 1.001f)
                quads.pictures[i] = {.place = layout.characters[i].place,
                                     .uv = {whole.x + float(sprite) * side, whole.y, side, whole.height},
                                     .color = {},
                                     .hasColors = true};
        }
        addLetters(builder, quads, Color::white);
        // This relies on addLetters having made four vertices for each picture, in order and from
        // the first vertex on. The sprites stay white and take over just the alpha of each corner.
        for (std::size_t i = 0; i < layout.characters.size(); ++i) { // they fade with the letters
            const Corners colors = colorsOf(layout.looks[i], text->color(), text->settings());
            for (std::size_t corner = 0; corner < colors.size(); ++corner)
                builder.vertices[4 * i + corner].color = toBytes({1, 1, 1, colors[corner].a});
        }
    }

    DESCRIBE(TextSprites, base(Graphic))
};

constexpr Color marker{1, 1, 0, 0.25f};
enum class Quad { letter, emoji, line, marker };

// How the textures of face and outline lie on the letters.
class TextureSpread {
public:
    TextureSpread(const RichLayout& layout, const RichTextSettings& settings) : m_layout(layout), m_settings(settings) {
        // The whole is what encloses all lines; a paragraph mapping spreads the texture over it
        // once.
        for (const Rect& line : layout.lines) m_whole = joined(m_whole, line);
    }

    // Which part of them a character shows.
    Rect of(const RichCharacter& character) const {
        const Rect& place = character.place;
        // Blanks and characters without a place have no extent, and the divisions below need one.
        if (!(place.width > 0 && place.height > 0)) return {};
        Rect across = under(m_settings.horizontalMapping, character), up = under(m_settings.verticalMapping, character);
        if (m_settings.horizontalMapping == RichMapping::matchAspect) across = {up.x, 0, up.height, 0};
        if (m_settings.verticalMapping == RichMapping::matchAspect) up = {0, up.y, 0, across.width};
        // Moves the texture along from line to line: at 0.25, the third line starts at 0.5.
        const float offset = m_settings.mappingUvLineOffset * float(character.line);
        return {(place.x - across.x) / across.width + offset, (place.y - up.y) / up.height, place.width / across.width,
                place.height / up.height};
    }

private:
    // Over what they lie once. Everything else is a letter.
    Rect under(RichMapping mapping, const RichCharacter& character) const {
        if (mapping == RichMapping::line) return m_layout.lines[character.line];
        return mapping == RichMapping::paragraph ? m_whole : character.place;
    }

    const RichLayout& m_layout;
    const RichTextSettings& m_settings;
    Rect m_whole;
};

} // namespace

void RichText::setLinkedText(const Ref<RichText>& text) {
    if (m_linkedText == text) return;
    // The text that is let go shows its own words again.
    if (m_linkedText) m_linkedText->goOnWith({});
    m_linkedText = text;
    changed();
}

void RichText::goOnWith(const std::optional<Continuation>& continuation) {
    // makeLayout calls this each time it lays out, so an unchanged continuation must not start
    // another layout here.
    if (m_continuation == continuation) return;
    m_continuation = continuation;
    changed();
    // The preferred sizes are measured from words(), which has just changed.
    markLayout(rect());
}

void RichText::setSpriteAsset(const Asset<Sprite>& sprites) {
    if (m_spriteAsset == sprites) return;
    m_spriteAsset = sprites;
    // The sprites' texture comes from this asset, so their material has to be looked up again as
    // well as their quads.
    if (const auto shown = object()->component<TextSprites>()) shown->setMaterialDirty();
    changed();
}

void RichText::rebuildNow() {
    changed();
    mesh();
}

RichMarkup RichText::read() const {
    const std::u32string characters = codePoints(words());
    RichMarkup markup = readMarkup(characters, settings());
    // Readers on the object come after the ordinary tags and get the same characters, so they can
    // address the looks by the text's index. They have to keep the number of looks.
    if (object())
        for (const auto& reader : object()->components<MarkupReader>())
            if (reader) reader->readMarkup(characters, markup.looks);
    // What the text before has shown is blanked, not removed: tags that were opened there still
    // hold here, and the indexes still count from the start of the whole text.
    const int start = m_continuation ? m_continuation->start : 0;
    for (int i = 0; i < std::min(start, int(markup.looks.size())); ++i) markup.looks[i].character = 0;
    return markup;
}

RichLayout RichText::makeLayout() {
    RichMarkup markup = read();
    m_links = std::move(markup.links);
    // True when there are links but no trigger, or a trigger but no links; otherwise it is already
    // as it should be.
    if (m_links.empty() == bool(m_clicks)) {
        if (m_clicks) {
            destroy(m_clicks);
        } else {
            m_clicks = object()->add<EventTrigger>();
            m_clicks->on(PointerEvent::click).add({this, &RichText::clicked});
        }
    }
    if (!settings().font) return {};
    RichLayout layout = layOut(std::move(markup.looks), settings(), rect().rect());
    if (m_linkedText) {
        // It hands on words(), not its own text, so a third text in a row still gets the whole and
        // a start within it. If everything had room, the start is the text's length and the linked
        // text shows nothing. In other modes it gets its own words back.
        const bool goesOn = settings().overflowMode == RichOverflow::linked;
        m_linkedText->goOnWith(goesOn ? std::optional(Continuation{words(), layout.end}) : std::nullopt);
    }
    return layout;
}

void RichText::clicked(PointerData& data) {
    const auto point = screenToLocal(rect(), data.position, data.pressCamera.get());
    // The index found in the layout serves for the looks too. Without a point, a character or a
    // link it ends at -1.
    const int character = point ? layout().characterAt(*point) : -1;
    const int link = character < 0 ? -1 : layout().looks[character].link;
    if (link >= 0) linkClicked(std::string(m_links[link])); // the listener may change the text
}

float RichText::preferredWidth() const {
    // A width of 0 means without wrapping, so this is the width of the longest line.
    return settings().font && !words().empty() ? measure(read().looks, settings(), 0).x : 0;
}

float RichText::preferredHeight() const {
    // Wrapped at the width it has now, so the width must be settled before the height is asked
    // for.
    return settings().font && !words().empty() ? measure(read().looks, settings(), rect().size().x).y : 0;
}

Asset<Material> RichText::standardMaterial() const {
    return settings().font ? settings().font->material : loadAsset<Material>("Materials/UI/Text");
}

void RichText::buildMesh(VertexBuilder& builder) {
    const RichLayout& layout = this->layout();
    // The second graphic is added once the first sprite turns up. From then on it is rebuilt with
    // each mesh of the text, since its quads follow this layout.
    auto sprites = object()->component<TextSprites>();
    if (!sprites && std::ranges::any_of(layout.looks, [](const RichLook& look) { return look.sprite >= 0; }))
        sprites = object()->add<TextSprites>();
    if (sprites) sprites->setVerticesDirty();
    const auto addQuad = [&](int character, const Rect& place, const Rect& uv, const Rect& spread, Quad kind) {
        Corners colors = colorsOf(layout.looks[character], color(), settings());
        // Emoji keep the colours of their picture and markers their yellow; only the alpha of the
        // text's corners is taken over.
        if (kind == Quad::emoji || kind == Quad::marker) { // they fade with the letters
            const Color own = kind == Quad::emoji ? Color::white : marker;
            for (Color& color : colors) color = {own.r, own.g, own.b, own.a * color.a};
        }
        const auto corner = [&](float right, float up, const Color& color) {
            const auto in = [&](const Rect& rect) { return rect.min() + Vector2{right, up} * rect.size(); };
            UiVertex vertex;
            vertex.position = {in(place).x, in(place).y, 0};
            // The last component tells emoji, which are pictures in colour, from the distance
            // fields.
            vertex.uv0 = {in(uv).x, in(uv).y, 0, float(kind == Quad::emoji)};
            vertex.uv1 = {in(spread).x, in(spread).y, 0, 0};
            vertex.color = toBytes(color);
            return vertex;
        };
        builder.addQuad(
            {corner(0, 1, colors[0]), corner(1, 1, colors[1]), corner(1, 0, colors[2]), corner(0, 0, colors[3])});
    };
    const TextureSpread spread(layout, settings());
    for (int i = 0; i < int(layout.characters.size()); ++i) {
        const RichCharacter& character = layout.characters[i];
        const bool sprite = layout.looks[i].sprite >= 0; // drawn apart
        // A sprite keeps its quad here, without extent, so that quad i still belongs to character
        // i.
        addQuad(i, sprite ? Rect{character.place.x, character.place.y, 0, 0} : character.place, character.uv,
                spread.of(character), character.hasColors ? Quad::emoji : Quad::letter);
    }
    // Turns round the order in which letters cover each other. It comes before the bars are added,
    // so these are still drawn last.
    if (settings().geometrySortingOrder == RichOrder::reverse)
        std::reverse(builder.triangles.begin(), builder.triangles.end());
    for (const RichBar& bar : layout.bars) {
        // All four corners take one filled point of the font's texture. There are bars only in a
        // layout that was made with a font, so it can't be null here.
        const Vector2 solid = settings().font->solid();
        // A bar has the colours of its first letter along its whole length, even if the colour
        // changes under way.
        addQuad(bar.first, bar.place, {solid.x, solid.y, 0, 0}, {0, 0, 1, 1},
                bar.highlight ? Quad::marker : Quad::line);
    }
}

} // namespace stage
