#include "native/engine/builders/controls.h"
#include "render_host/textures/platform_texture_container.h"
#include "sandbox_ui_test.h"
#include "stage/graphics/image_codec.h"
#include "stage/ui/fitters.h"
#include "stage/ui/image.h"
#include "stage/ui/input_field.h"
#include "stage/ui/soft_mask.h"
#include "stage/ui/text.h"
#include "ui/sandbox/bold_outline.h"
#include "ui/sandbox/ui_font.h"

namespace {

using namespace engine;
using stage::Color;

class PicturesAndTexts : public SandboxUiTest {
protected:
    standin::Thing& page = standin::page(world);
    // Sizes that the engine heard of.
    std::size_t reports() {
        // Counts over all recorded calls and all texts together, comparing only the end of the
        // name, so whatever stands before it makes no difference.
        std::size_t count = 0;
        for (const auto& each : engine->calls()) count += each.name.ends_with("notifyTextPreferredSizeChanged");
        return count;
    }
};

TEST_F(PicturesAndTexts, APictureIsAPartOfATextureOnceThatIsThere) {
    const stage::Texture pixels(64, 64);
    world.texture({eTextureFormat::kPNG, 64, 64, {stage::toPng(pixels)}});
    auto& picture = standin::picture(world, page, {}, {1, 1, 1, 0.5f}, 1).set("image_ready", false);
    // An opacity of 2 on a colour of 0.5 would give 1 if it were simply multiplied. The test wants
    // 0.5, so anything above 1 must count as 1.
    picture.set("_atlasRect", sVector4{0, 0, 10, 10}).set("api_getAlpha", 2);
    picture.set("_horizontalBorder", sVector2{4, 6}).set("_verticalBorder", sVector2{2, 8});
    world.show();
    const auto image = object(picture)->component<stage::Image>();
    EXPECT_FALSE(image->sprite());
    EXPECT_EQ(image->color().a, 0.5f) << "not stronger than its own colour";

    // The texture was handed over before, but the picture was not ready when it was shown, so this
    // call is what brings the sprite. The check after it has to stop the test, as the next lines
    // dereference the sprite.
    call.updateUiImage(api, idOf(picture));
    ASSERT_TRUE(image->sprite());
    // The atlas part begins 0 from the top and is 10 high, while the sprite counts from the
    // bottom: 64 - 0 - 10 = 54. The borders are interleaved, so (4, 6) and (2, 8) become (4, 2, 6,
    // 8).
    EXPECT_EQ(image->sprite()->pixels(), (stage::Rect{0, 54, 10, 10})) << "counted from the upper edge";
    EXPECT_EQ(image->sprite()->border, stage::Vector4(4, 2, 6, 8));

    // The former picture stays while another one is being loaded.
    picture.set("api_getPlatformId", 2);
    world.changed(picture, {"m_textureRef"});
    EXPECT_TRUE(image->sprite());
    // Unlike an id whose texture is still to come, -1 means no picture at all, so the sprite has
    // to go at once.
    picture.set("api_getPlatformId", -1);
    world.changed(picture, {"m_textureRef"});
    EXPECT_FALSE(image->sprite());
}

TEST_F(PicturesAndTexts, AButtonWaitsForItsPictureWithoutThatOfTheLastGame) {
    // The order matters: the first game leaves a loaded texture of id 1, and the second asks for
    // the same id before its own is ready. A texture kept beyond release would show up as a sprite
    // in the second round.
    for (const bool ready : {true, false}) {
        standin::World game(engine);
        game.texture({eTextureFormat::kPNG, 8, 8, {stage::toPng(stage::Texture(8, 8))}});
        auto& button = standin::button(game, standin::page(game), {}, "", Color::white);
        button.set("api_getPlatformId", 1).set("image_ready", ready);
        game.show();
        EXPECT_EQ(bool(object(button)->component<stage::Image>()->sprite()), ready);
        game.release();
    }
}

TEST_F(PicturesAndTexts, AMaskComesAndGoes) {
    auto& picture = standin::picture(world, page, {}, Color::white).set("api_getEnableMask", true);
    world.show();
    const auto image = object(picture)->component<stage::Image>();
    EXPECT_TRUE(object(picture)->component<stage::SoftMask>());
    // The image is only switched off while it serves as a mask, so the pointer taken here is still
    // good for the check after the mask has gone.
    EXPECT_FALSE(image->enabled());
    picture.set("api_getEnableMask", false);
    world.changed(picture, {"m_enableMask"});
    EXPECT_FALSE(object(picture)->component<stage::SoftMask>());
    EXPECT_TRUE(image->enabled());
}

TEST_F(PicturesAndTexts, TheOutlineOfAFigureGoesWithItsOpacity) {
    auto& figure = standin::figure(world, page, {0, 0, 50, 50}, eUiFigureShape::kCircle, Color::white, Color::black, 4);
    // The two opacities stand on either side of the limit: at 0.001 the outline is still off, at
    // 0.0011 it is on.
    figure.set("api_getAlpha", 0.001);
    world.show();
    const auto outline = object(figure)->component<ui::BoldOutline>();
    EXPECT_FALSE(outline->enabled());
    figure.set("api_getAlpha", 0.0011);
    world.changed(figure, {"m_alpha"});
    EXPECT_TRUE(outline->enabled());
    EXPECT_EQ(outline->sharpType(), ui::SharpType::Circle);
}

TEST_F(PicturesAndTexts, TheEngineHearsOnceWhatATextNeeds) {
    // The text holds a backslash and an n as two characters, which have to arrive as one line
    // feed.
    auto& label = standin::label(world, page, {0, 0, 300, 100}, "two\\nlines", 40, Color::black);
    world.show();
    const auto text = object(label)->component<stage::Text>();
    EXPECT_EQ(text->text(), "two\nlines");
    EXPECT_EQ(reports(), 1);
    // Everything is announced as changed here, yet the needed size is the same, so no second
    // report may follow.
    world.changed(label);
    EXPECT_EQ(reports(), 1);
    label.set("api_getText", "two lines that are longer");
    world.changed(label, {"m_text"});
    EXPECT_EQ(reports(), 2);

    float size[2] = {};
    call.getUiAsyncProperty(api, idOf(label), eUiAsyncPropertyType::kPreferredSize, size);
    EXPECT_EQ(size[0], text->preferredWidth());
    // The preferred width is that of the text itself and may exceed the 300 of its frame.
    EXPECT_GT(size[0], 300);
    // A page has no preferred text size, so the caller's buffer must keep what it held.
    float untouched[2] = {1, 2};
    call.getUiAsyncProperty(api, idOf(page), eUiAsyncPropertyType::kPreferredSize, untouched);
    EXPECT_EQ(untouched[0], 1);
}

TEST_F(PicturesAndTexts, AnyNumberOfLinesIsReadInOneGo) {
    std::string written;
    // A million breaks of two characters each. Work growing with the square of the length would
    // need some 10^12 steps and miss the time limit.
    for (int i = 0; i < 1'000'000; ++i) written += "\\n";
    const std::clock_t start = std::clock(); // of this program, however busy the machine is
    EXPECT_EQ(ui::UiFont::withLineBreaks(written), std::string(1'000'000, '\n'));
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 10) << "seconds";
}

TEST_F(PicturesAndTexts, AGameMayAnswerEachSizeOfATextWithAnotherText) {
    auto& label = standin::label(world, page, {0, 0, 300, 100}, "text", 40, Color::black);
    int answers = 0;
    // Each answer changes the text from within the report of its size, which may cause the next
    // report deeper in the stack. Short and long take turns so that the size differs every time.
    // The stop at 500 lies far above the 100 allowed below, so it cannot be what makes the test
    // pass.
    label.set("notifyTextPreferredSizeChanged", [&](const standin::Arguments&) {
        if (++answers > 500) return standin::Value(); // or the stack would end
        label.set("api_getText", answers % 2 ? "short" : "rather long");
        world.changed(label, {"m_text"});
        return standin::Value();
    });
    world.show();
    EXPECT_LT(answers, 100);
    const int before = answers;
    frame();
    EXPECT_GT(answers, before) << "it goes on with the next frame";
    EXPECT_LT(answers, 200);
}

TEST_F(PicturesAndTexts, AGameMayAnswerEachSizeOfATextWithTwoOthers) {
    // In a row of 18, each label changes the next one twice, so answering everything at once would
    // double the changes at each step: 2^17 = 131072 for the last label alone. A limit on the
    // depth of the calls would not be enough to stop that.
    const struct {
        std::size_t count;
        bool inARow; // each changes the next one twice, else both change both
    } cases[] = {{2, false}, {18, true}};
    for (const auto& [count, inARow] : cases) {
        standin::World game(engine);
        const standin::Thing& gamePage = standin::page(game);
        std::vector<standin::Thing*> labels;
        constexpr int most = 20'000; // or it would never end
        int answers = 0;
        const auto change = [&](std::size_t number) {
            if (number >= count || answers >= most) return;
            // The length follows the running number, so successive answers differ in size: the
            // 49th has 49 letters, the 50th none.
            labels[number]->set("api_getText", std::string(std::size_t(++answers % 50), 'i'));
            game.changed(*labels[number], {"m_text"});
        };
        for (std::size_t i = 0; i < count; ++i) {
            labels.push_back(&standin::label(game, gamePage, {0, 0, 300, 100}, "text", 40, Color::black));
            labels[i]->set("notifyTextPreferredSizeChanged", [&, i](const standin::Arguments&) {
                // In a row the loop only serves to make the same change twice, and the last label
                // finds no next one.
                for (const std::size_t other : {0, 1}) change(inARow ? i + 1 : other);
                return standin::Value();
            });
        }
        game.show();
        change(0);
        // Each round looks at the answers since the one before, as the counter is set back while
        // it is read. The first covers showing the game and the first change.
        for (int i = 0; i < 3; ++i) {
            EXPECT_GT(answers, 10) << count;
            EXPECT_LT(std::exchange(answers, 0), 4100) << count;
            frame();
        }
        // From here on change returns at once, so the next frame can only catch up. After it,
        // every label must show the last text the game gave it, however many reports were put off.
        answers = most;
        frame();
        for (const auto* const label : labels)
            EXPECT_EQ(object(*label)->component<stage::Text>()->text(), label->get("api_getText"));
        game.release();
    }
}

TEST_F(PicturesAndTexts, ATextFillsItsAreaOrTheAreaFollows) {
    auto& label = standin::label(world, page, {0, 0, 300, 100}, "text", 40, Color::black).set("_wrap", false);
    world.show();
    // A reference, so the later checks see the settings as they are after each adapt.
    const auto& settings = object(label)->component<stage::Text>()->settings();
    const auto adapt = [&](eTextAdaptType type) {
        label.set("api_getAdaptType", type);
        world.changed(label, {"m_adaptType"});
        frame();
        return object(label)->component<stage::RectTransform>()->size();
    };
    EXPECT_EQ(settings.horizontal, stage::HorizontalWrap::overflow);
    // Fitting the text to its area keeps the area and wraps, although the label itself has
    // wrapping off. In the other direction the area shrinks to the text and wrapping is off again.
    EXPECT_EQ(adapt(eTextAdaptType::AdaptTextArea), stage::Vector2(300, 100));
    EXPECT_TRUE(settings.bestFit);
    EXPECT_EQ(settings.horizontal, stage::HorizontalWrap::wrap);
    EXPECT_LT(adapt(eTextAdaptType::SizeToContent).x, 150);
    EXPECT_FALSE(settings.bestFit);
    EXPECT_EQ(settings.horizontal, stage::HorizontalWrap::overflow);
}

TEST_F(PicturesAndTexts, AFieldShowsAllThatStandsInIt) {
    for (const bool takesTouches : {true, false})
        for (const bool wraps : {true, false})
            for (const auto direction : {eTextDirection::LeftToRight, eTextDirection::UpToDown}) {
                standin::World game(engine);
                // Four lines are too much for a field of 100 by 50, but the text part must still
                // hold the whole text in every combination.
                const char* const text = "several\nlines\nthat have\nno room";
                auto& field = standin::inputField(game, standin::page(game), {0, 0, 100, 50}, "", Color::white);
                field.set("api_getText", text).set("_wrap", wraps).set("_textDirection", direction);
                field.set("_raycastTarget", takesTouches);
                game.show();
                EXPECT_EQ(object(field)->component<stage::InputField>()->textPart->text(), text);
                game.release();
            }
}

// A row is higher than half of them.
TEST_F(PicturesAndTexts, ColumnsNeedNoRoomForRows) {
    // Only one row fits into a height of 100, so truncating by rows would lose letters. As columns
    // the three lines stand side by side in a width of 900, and all 5 characters stay: 3 letters
    // and 2 line feeds.
    auto& label = standin::label(world, page, {0, 0, 900, 100}, "a\nb\nc", 60, Color::white);
    auto& field = standin::inputField(world, page, {0, 100, 900, 100}, "", Color::white).set("api_getText", "a\nb\nc");
    for (standin::Thing* const thing : {&label, &field})
        thing->set("_textDirection", eTextDirection::UpToDown).set("_wrap", true).set("api_getTruncate", true);
    world.show();
    for (const auto& text :
         {object(label)->component<stage::Text>(), object(field)->component<stage::InputField>()->textPart})
        EXPECT_EQ(text->layout().visible, 5) << "letters and line feeds";
}

// Between its letters, and below the last one.
TEST_F(PicturesAndTexts, TheCaretOfAFieldInColumnsStandsInItsColumn) {
    auto& thing = standin::inputField(world, page, {0, 0, 400, 300}, "", Color::white).set("api_getText", "ab\nc");
    thing.set("_textDirection", eTextDirection::UpToDown).set("_wrap", true);
    world.show();
    const auto field = object(thing)->component<stage::InputField>();
    field->beginEdit();
    const auto middleOf = [&](std::size_t quad) { // letters, the line feed, and then the caret
        const auto& mesh = field->textPart->mesh();
        // A quad takes six indices, two triangles. Those at 0 and 2 are opposite corners, so half
        // their sum is the middle.
        const auto corner = [&](std::size_t i) { return mesh.vertices[mesh.triangles[6 * quad + i]].position; };
        return ((corner(0) + corner(2)) / 2).xy();
    };
    const struct {
        int caret;
        std::size_t letter;
        float above; // its middle, in letters
    } cases[] = {{0, 0, 0.5f}, {1, 1, 0.5f}, {2, 1, -0.5f}, {3, 3, 0.5f}, {4, 3, -0.5f}};
    for (const auto& [caret, letter, above] : cases) {
        field->setCaret(caret);
        field->lateStep(); // it shows wherever it has just gone
        const stage::Vector2 way = middleOf(4) - middleOf(letter);
        EXPECT_NEAR(way.x, 0, 1) << caret;
        // A letter takes 38 along the column, so the caret's middle is 19 above that of the letter
        // it precedes, or 19 below that of the last one.
        EXPECT_NEAR(way.y, 38 * above, 1) << caret;
    }
}

} // namespace
