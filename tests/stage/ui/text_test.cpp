/*
 * Checks the meshes, preferred sizes and font textures behind drawn text. One fixture puts a text
 * on a canvas and reads its vertices and layout directly; the other draws a small screen and
 * compares the captured bytes. Texts share the glyph texture of their font, so several tests fill
 * or enlarge that texture and then check that letters already shown still look right and still
 * point at their own place in it. Changes to settings mostly take a step of the app before results
 * are read.
 */
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/mesh_effect.h"
#include "stage/ui/rich_text.h"
#include "stage/ui/start.h"
#include "stage/ui/text.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace stage;

namespace {

class TextTest : public AppTest {
protected:
    TextTest() {
        startUi(app);
        canvas = newObject("canvas");
        canvas->add<Canvas>();
        text = newObject("text", canvas)->add<Text>();
        text->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 20});
        text->rect().setSizeDelta({200, 100});
    }
    // In whole units at the size 20 that the constructor sets; both numbers have to change
    // together.
    int advance(char32_t character) const { return text->settings().font->advance(character, 20); }

    Ref<SceneObject> canvas;
    Ref<Text> text;
};

} // namespace

TEST_F(TextTest, HasAQuadForEachCharacterClockwiseFromTheUpperLeft) {
    text->setText("a b\n<b>c</b>");
    const VertexBuilder& mesh = text->mesh();
    // Every character has a quad, even those of tags and the line break: 4 up to the break, 3 for
    // the opening tag, 1 letter and 4 for the closing tag make 12.
    ASSERT_EQ(mesh.vertices.size(), 12u * 4);
    std::string shown;
    for (std::size_t i = 0; i < 12; ++i) {
        const UiVertex* quad = &mesh.vertices[i * 4];
        // The upper edge and the right edge. Y points up, so going down is negative.
        const Vector3 across = quad[1].position - quad[0].position, down = quad[2].position - quad[1].position;
        EXPECT_EQ(quad[0].position + down, quad[3].position);
        EXPECT_TRUE(across.x >= 0 && across.y == 0 && down.x == 0 && down.y <= 0);
        // A quad without area stands for a character that is not drawn, and gives a dash.
        shown += across.x > 0 && down.y < 0 ? text->text()[i] : '-';
    }
    EXPECT_EQ(shown, "a-b----c----");
    const std::vector<UiVertex> stream = mesh.stream();
    // Two triangles that share the diagonal from corner 0 to corner 2; the stream repeats corners
    // instead of using indices.
    const int corners[] = {0, 1, 2, 2, 3, 0};
    for (int i = 0; i < 6; ++i) EXPECT_EQ(stream[i].position, mesh.vertices[corners[i]].position);
}

TEST_F(TextTest, PrefersTheRoomThatItsLinesTake) {
    EXPECT_EQ(text->preferredWidth(), 0);
    EXPECT_EQ(text->preferredHeight(), 0);
    text->setText("aaaa aaaa");
    // The height is that of a single line because the box, 200 wide, still holds all nine
    // characters.
    const float width = 8.f * advance('a') + advance(' '), line = text->preferredHeight();
    EXPECT_EQ(text->preferredWidth(), width);
    text->rect().setSize(Axis::horizontal, width);
    EXPECT_EQ(text->preferredHeight(), line);
    // One unit less breaks the text at its space. The preferred width takes no notice of that, the
    // preferred height does.
    text->rect().setSize(Axis::horizontal, width - 1);
    EXPECT_EQ(text->preferredWidth(), width);
    EXPECT_EQ(text->preferredHeight(), 2 * line);
}

TEST_F(TextTest, FollowsTheScaleOfItsCanvas) {
    text->setText("ab");
    // Vertex 4 is the upper left corner of the second character, so its place depends on the width
    // of the first.
    const float before = text->mesh().vertices[4].position.x;
    const auto scaler = canvas->add<CanvasScaler>();
    scaler->set(&CanvasScalerValues::scaleFactor, 2);
    step();
    EXPECT_EQ(text->pixelsPerUnit(), 2);
    // The layout counts in pixels: size 20 at scale 2 is laid out like size 40. The mesh is back
    // in canvas units, where only rounding may move a letter.
    EXPECT_EQ(text->layout().characters[1].width, text->settings().font->advance('b', 40));
    EXPECT_NEAR(text->mesh().vertices[4].position.x, before, 1);
}

// It hears nothing of its canvas meanwhile, and may be asked for its layout.
TEST_F(TextTest, FollowsTheScaleOfItsCanvasAfterItWasAway) {
    const auto page = newObject("page", canvas), elsewhere = newObject("elsewhere");
    page->add<RectTransform>();
    text->setText("text");
    const auto scaler = canvas->add<CanvasScaler>();
    float scale = 1;
    // The text leaves the canvas under the page, the scale doubles meanwhile, and then both
    // objects return in the given order. If both are the page, the second call only repeats the
    // first.
    const auto comesBack = [&](const Ref<SceneObject>& first, const Ref<SceneObject>& last) {
        text->object()->setParent(page, Keep::localPlacement);
        step(2);
        page->setParent(elsewhere, Keep::localPlacement);
        // Laid out while it has no canvas above it; what is computed here must not survive the
        // return.
        text->layout();
        scaler->set(&CanvasScalerValues::scaleFactor, scale *= 2);
        step(2);
        first->setParent(canvas, Keep::localPlacement);
        last->setParent(canvas, Keep::localPlacement);
        return text->layout().lines[0].height;
    };
    // Taken at scale 1. The first round trip ends at scale 2 and the second at 4, hence the
    // factors below.
    const int before = text->layout().lines[0].height;
    EXPECT_NEAR(comesBack(page, page), 2 * before, 10);
    EXPECT_NEAR(comesBack(text->object(), page), 4 * before, 10) << "without the page that it left with";
}

TEST_F(TextTest, ACopyShowsTheSame) {
    text->setText("好");
    text->set(&TextSettings::anchor, TextAnchor::lowerRight);
    const auto other = copy(text->object(), canvas)->component<Text>();
    EXPECT_EQ(other->text(), "好");
    // The position depends on anchor, box and font as well as on the letter, so it stands for all
    // the settings that were copied.
    EXPECT_EQ(other->mesh().vertices[0].position, text->mesh().vertices[0].position);
}

// Letters of many sizes fill the font's texture again and again.
TEST_F(TextTest, AFullFontKeepsWhatIsShown) {
    const auto other = newObject("other", canvas)->add<Text>();
    other->setSettings({.font = text->settings().font, .size = 16, .vertical = VerticalWrap::overflow});
    other->setText("stays");
    text->set(&TextSettings::vertical, VerticalWrap::overflow);
    text->setText("abcdefghijklmnopqrstuvwxyz");
    const auto& font = text->settings().font;
    bool left = false;
    // Each round asks for the alphabet at a new size, until the letters of the first round have
    // been dropped from the texture.
    for (int size = 100; size < 250 && !left; ++size) {
        text->set(&TextSettings::size, size);
        step();
        // Size 100 is in use only in the first round, so a missing glyph shows that the font has
        // made room.
        left = !font->glyph('a', 100);
        // The letters s, t and y are looked up at 16, where the other text needs them, and the
        // rest at the size just set.
        for (const char32_t letter : codePoints("abcstyz"))
            ASSERT_TRUE(font->glyph(letter, letter == 's' || letter == 't' || letter == 'y' ? 16 : size));
    }
    EXPECT_TRUE(left) << "nothing was tested";
    // The glyph may have been moved, and then the mesh of the unchanged text has to follow it.
    EXPECT_EQ(other->mesh().vertices[0].uv0.x, font->glyph('s', 16)->uv.x);
}

// On signs they are seen from afar.
TEST_F(TextTest, LettersReachAllLevelsOfTheirTexture) {
    Font& font = *text->settings().font;
    const Texture& letters = *font.texture();
    // Ever larger letters make the texture grow to a height of 1024, so the levels are checked
    // after it has been enlarged.
    for (int size = 20; letters.height() < 1024; ++size) font.request(U"Hamburg", size);
    const auto ink = [&](int level) {
        double sum = 0;
        // A pixel of a level covers four of the level before: 4 of the full picture at level 1, 64
        // at level 3. Weighted so, the sums are comparable.
        for (const Color& pixel : letters.pixels(level)) sum += pixel.a * float(1 << 2 * level);
        return sum;
    };
    for (int level = 1; level < 4; ++level) EXPECT_NEAR(ink(level) / ink(0), 1, 0.01) << level;
}

// Each has room alone.
TEST_F(TextTest, LettersThatHaveNoRoomTogetherComeToRest) {
    const auto& font = text->settings().font;
    std::string letters;
    // This takes in the six signs between the two alphabets too, 58 characters in all, at each of
    // three large sizes.
    for (char letter = 'A'; letter <= 'z'; ++letter) letters += letter;
    const int sizes[] = {230, 240, 250};
    std::vector<Ref<SceneObject>> texts;
    for (const int size : sizes) {
        const auto shown = newObject("text", canvas)->add<Text>();
        shown->setSettings({.font = font, .size = size, .style = FontStyle::bold, .vertical = VerticalWrap::overflow});
        shown->setText(letters);
        texts.push_back(shown->object());
    }
    struct Watcher : FontUser {
        int moves = 0;
        void onGlyphsMoved() override { ++moves; }
    } watcher;
    // The watcher counts how often the font tells its users that glyphs have moved.
    font->users.insert(&watcher);
    for (int i = 0; i < 6; ++i) step();
    // Reads the count and sets it back to zero, so that the next check sees only the three frames
    // after it.
    EXPECT_GT(std::exchange(watcher.moves, 0), 0) << "nothing was tested";
    for (int i = 0; i < 3; ++i) step();
    EXPECT_EQ(watcher.moves, 0);
    step(1000);
    // The same letter at the same size and style as in the last of the three texts. This text
    // outlives them and keeps the glyph in use.
    text->setSettings({.font = font, .size = 250, .style = FontStyle::bold, .vertical = VerticalWrap::overflow});
    text->setText("A");
    step();
    EXPECT_EQ(watcher.moves, 0) << "there still is no room for all";
    // The watcher lives on the stack, so it has to go before the first ASSERT, which could leave
    // the test early.
    font->users.erase(&watcher);
    for (const int size : sizes) {
        const Glyph* const glyph = font->glyph('B', size, FontStyle::bold);
        ASSERT_TRUE(glyph);
        // The place on screen keeps its full size, about 166 for 230 and 180 for 250, even if the
        // texture holds a smaller drawing.
        EXPECT_NEAR(glyph->place.height, 0.72f * float(size), 5);
    }

    // What stays is sharp again once the others have gone, though nobody changes it.
    const auto drawnHeight = [&] {
        // The height in pixels of the texture, unlike the place, tells how finely the letter was
        // drawn. At full size it would be about 180.
        return font->glyph('A', 250, FontStyle::bold)->uv.height * float(font->texture()->height());
    };
    EXPECT_LT(drawnHeight(), 150);
    for (const auto& object : texts) destroy(object);
    step(1002);
    EXPECT_GT(drawnHeight(), 170);
}

TEST_F(TextTest, OneThatNobodyReadsToItsEndHasNoBorder) {
    text->object()->add<Outline>();
    text->object()->add<Shadow>();
    // With 1000 letters the effects make ten copies, 40,000 corners. With 30,000 they are left out
    // and the 120,000 corners of the letters remain.
    for (const auto& [letters, copies] : {std::pair(1000, 10), {30'000, 1}}) {
        text->setText(std::string(std::size_t(letters), 'a'));
        const auto& corners = text->mesh().vertices;
        EXPECT_EQ(corners.size(), 4u * letters * copies);
        if (copies > 1) EXPECT_EQ(corners.capacity(), corners.size()) << "a list that grows is copied again and again";
    }
}

// Those of games with much Chinese writing.
TEST_F(TextTest, AThousandFieldsHaveRoomAtTheirFullSize) {
    const auto font = loadAsset<FieldFont>("TMPFont/Vorko_UI_CN_Regular SDF");
    std::u32string letters;
    for (char32_t letter = U'一'; letters.size() < 1000; ++letter) letters += letter;
    // All have to fit at once, in a single request.
    EXPECT_TRUE(font->request(letters, FieldFont::drawnSize));
    for (const char32_t letter : {letters.front(), letters.back()}) {
        const Glyph& glyph = *font->glyph(letter, FieldFont::drawnSize);
        // As many pixels in the texture as the glyph is wide, so it was not made smaller to fit.
        // The first and the last letter stand for the others.
        EXPECT_FLOAT_EQ(glyph.uv.width * float(font->texture()->width()), glyph.place.width);
    }
}

TEST_F(TextTest, FieldsHaveTheirLettersShape) {
    const auto face = loadAsset<FontFace>("Font/faces/wqy-microhei");
    for (const char32_t letter : U"国家ag&") {
        // The loop runs over the array of the literal, which ends with a zero.
        if (!letter) continue;
        // A shape adds up its grey coverage; a field counts the pixels above the middle value,
        // which lie inside the outline. Both give the area of the letter.
        const auto ink = [&](GlyphKind kind) {
            double sum = 0;
            for (const std::uint8_t grey : face->draw(letter, 48, FontStyle::normal, kind).pixels)
                sum += kind == GlyphKind::shape ? grey / 255. : grey > 127;
            return sum;
        };
        EXPECT_NEAR(ink(GlyphKind::field) / ink(GlyphKind::shape), 1, 0.1) << int(letter);
    }
}

class TextOnScreen : public PictureTest {
protected:
    TextOnScreen() {
        startUi(app);
        camera->clear = CameraClear::color;
        platform.screen.resize({61, 41}); // the middle lies between pixels
        const auto canvas = newObject("canvas");
        canvas->add<Canvas>();
        text = newObject("text", canvas)->add<Text>();
        text->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 20, .anchor = TextAnchor::middleCenter});
        text->setText("Hil");
        text->rect().setSizeDelta({50, 30});
    }
    // Places the text relative to the middle of the screen, draws a frame and returns a copy of
    // its pixels.
    Bytes shownAt(Vector2 position) {
        text->rect().setAnchoredPosition(position);
        step();
        const auto picture = captureScreen();
        return {picture->bytes().begin(), picture->bytes().end()};
    }

    Ref<Text> text;
};

TEST_F(TextOnScreen, IsSharpWhereverItStands) {
    // The middle is at 30.5, 20.5, so this offset leads to 31, 21. The next one leads to 30.7,
    // 20.8, which has to snap to the same pixels, while a whole pixel more must show.
    const Bytes sharp = shownAt({0.5f, 0.5f});
    EXPECT_TRUE(shownAt({0.2f, 0.3f}) == sharp);
    EXPECT_FALSE(shownAt({1.5f, 0.5f}) == sharp);

    // The middle of another screen lies on a pixel's edge.
    shownAt({});
    platform.screen.resize({60, 40});
    const Bytes resized = shownAt({});
    // Forces a new mesh. The same picture as before means that the change of screen had already
    // brought the mesh up to date.
    text->setVerticesDirty();
    EXPECT_TRUE(shownAt({}) == resized);
}

// Letters that do not stand on whole pixels show a little of what lies beside them in their font's texture.
TEST_F(TextOnScreen, HasTheSameEdgesWhateverItsFontDrewBefore) {
    constexpr std::string_view tooMuch = "more than has room";
    // What a new font is asked to draw before the text uses it; the first entry leaves its texture
    // empty and serves as the reference.
    const std::pair<std::string_view, std::function<void(Font&)>> histories[] = {
        {"nothing", [](Font&) {}},
        {"neighbours",
         [](Font& font) {
             for (const int size : {20, FieldFont::drawnSize}) font.request(U"MW@jE#", size);
         }},
        {"what made it grow",
         [](Font& font) {
             for (int size = 30; font.texture()->height() < 1024; ++size) font.request(U"Hamburg", size);
         }},
        {tooMuch,
         [](Font& font) {
             // Goes on until the font refuses a size.
             for (int size = 150; font.request(U"Hamburg", size);) ++size;
         }},
    };
    const std::vector<Font::Face> faces{{loadAsset<FontFace>("Font/faces/LiberationSans-Regular")}};
    const auto field = newObject("field", text->object())->add<RichText>();
    field->setMaterial(FieldFont::makeMaterial());
    field->material()->set("_OutlineColor", Color{1, 0, 0, 1});
    field->material()->set("_OutlineWidth", 1.f);
    // Turned, the edges cross the pixels at a slant, so sampling mixes in neighbouring pixels of
    // the texture. The small scale below widens that reach.
    text->object()->setLocalRotation(Quaternion::euler(0, 0, 20));
    for (const float scale : {0.3f, 1.f})
        for (const bool isField : {false, true}) {
            text->object()->setLocalScale(Vector3::one * scale);
            // One of the two texts is always empty, so that a picture shows a single kind of
            // letter.
            text->setText(isField ? "" : "Hil");
            field->setText(isField ? "Hil" : "");
            Bytes first;
            for (const auto& [before, draw] : histories) {
                if (isField && before == tooMuch) continue; // that takes long
                const auto font = makeAsset<Font>(faces);
                const auto fieldFont = makeAsset<FieldFont>(faces);
                // Before the text gets the font, so that its letters have to find a place among
                // what is already there.
                draw(isField ? *fieldFont : *font);
                text->set(&TextSettings::font, font);
                field->set(&RichTextSettings::font, fieldFont);
                const Bytes seen = shownAt({});
                if (first.empty()) first = seen;
                int difference = 0;
                // The largest difference in a single byte of the picture counts, not the average.
                for (std::size_t i = 0; i < seen.size(); ++i)
                    difference = std::max(difference, std::abs(seen[i] - first[i]));
                EXPECT_LE(difference, 5) << before << ", " << scale << (isField ? ", a field" : "");
            }
        }
}
