#include "stage/core/text.h"
#include "stage/scene/resources.h"
#include "stage/ui/start.h"
#include "stage/ui/text.h"
#include "support/app.h"
#include "support/print_maths.h"
#include "ui/sandbox/text_mesh_modifier.h"
#include "ui/sandbox/vertical_text.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using ui::TextMeshModifier;
using ui::VerticalText;

namespace {

class TextEffectsTest : public AppTest {
protected:
    TextEffectsTest() {
        startUi(app);
        text->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 20, .vertical = VerticalWrap::overflow});
        text->rect().setSizeDelta({200, 100});
    }
    float advance(std::string_view letters) const {
        int sum = 0;
        for (const char32_t letter : codePoints(letters)) sum += text->settings().font->advance(letter, 20);
        return float(sum);
    }
    // The upper left corners of what is seen, by triangles' first vertices of each quad.
    static std::vector<Vector3> corners(const VertexBuilder& mesh) {
        std::vector<Vector3> places;
        const std::vector<UiVertex> stream = mesh.stream();
        for (std::size_t i = 0; i < stream.size(); i += 6)
            if (stream[i].position.x != stream[i + 1].position.x) places.push_back(stream[i].position);
        return places;
    }

    Ref<Text> text = newObject("text")->add<Text>();
};

class Spacing : public TextEffectsTest {
protected:
    // How far each letter has moved to the right.
    std::vector<float> shifts(const std::string& content) {
        text->setText(content);
        modifier->setEnabled(false);
        const std::vector<Vector3> before = corners(text->mesh());
        modifier->setEnabled(true);
        const std::vector<Vector3> after = corners(text->mesh());
        std::vector<float> shifts;
        for (std::size_t i = 0; i < before.size(); ++i) shifts.push_back(after.at(i).x - before[i].x);
        return shifts;
    }
    // Left end, length, top and height of each line that is drawn.
    std::vector<Vector4> lines(const std::string& content) {
        text->setText(content + ' '); // another text: the mesh is made anew
        text->setText(content);
        std::vector<Vector4> lines;
        const std::vector<UiVertex> stream = text->mesh().stream();
        for (std::size_t i = 0; i < stream.size(); i += 6) {
            if (!(stream[i].color == ByteColor{255, 0, 0, 255})) continue;
            const Vector3 from = stream[i].position, to = stream[i + 2].position;
            lines.push_back({from.x, to.x - from.x, from.y, from.y - to.y});
        }
        return lines;
    }

    Ref<TextMeshModifier> modifier = [this] {
        const auto added = text->object()->add<TextMeshModifier>();
        added->prop_lineColor = {1, 0, 0, 1};
        return added;
    }();
};

} // namespace

TEST_F(Spacing, MovesLettersByTheirPlaceInTheLine) {
    modifier->prop_drawLine = false;
    modifier->prop_characterSpace = 2;
    EXPECT_THAT(shifts("ab c"), ElementsAre(0, 2, 6));
    EXPECT_THAT(shifts("ab\ncd"), ElementsAre(0, 2, 0, 2));
    EXPECT_THAT(shifts("<b>ab</b> c"), ElementsAre(0, 2, 6)) << "markup takes no place";
    modifier->prop_characterSpace = -3;
    EXPECT_THAT(shifts("ab c"), ElementsAre(0, 0, 0));
    EXPECT_EQ(modifier->prop_characterSpace, 0);
}

TEST_F(Spacing, DrawsALineUnderPartOfTheText) {
    const float height = float(text->settings().font->ascent(20) + text->settings().font->descent(20));
    const float ab = advance("ab"), c = advance("c");
    EXPECT_THAT(lines("ab\nc\n"), ElementsAre(Vector4(-100, ab, 50 - height, 1), Vector4(-100, c, 50 - 2 * height, 1)));
    modifier->prop_characterSpace = 3;
    EXPECT_THAT(lines("<b></b>ab<i></i>"), ElementsAre(Vector4(-100, ab + 3, 50 - height, 1)));
    modifier->prop_characterSpace = 0;

    modifier->prop_lineLengthRatio = 0.5f;
    EXPECT_THAT(lines("ab\nc"), ElementsAre(Vector4(-100, (ab + c) / 2, 50 - height, 1)));
    modifier->prop_lineLengthRatio = 1.5f;
    modifier->prop_lineMiddle = true;
    modifier->prop_lineWidth = 2;
    modifier->prop_lineOffset = 4;
    EXPECT_THAT(lines("c"), ElementsAre(Vector4(-100, c, 50 - float(int(height) / 2) + 4, 2)));
    EXPECT_EQ(modifier->prop_lineLengthRatio, 1);
    modifier->prop_lineLengthRatio = -0.2f;
    EXPECT_THAT(lines("c"), ElementsAre());
    EXPECT_EQ(modifier->prop_lineLengthRatio, 0);
}

TEST_F(Spacing, LeavesOutWhatIsCutOff) {
    text->set(&TextSettings::vertical, VerticalWrap::truncate);
    text->rect().setSizeDelta({200, 30});
    modifier->prop_characterSpace = 2;
    EXPECT_THAT(shifts("ab\ncd"), ElementsAre(0, 2));
    EXPECT_EQ(lines("ab\ncd").size(), 1u);
}

// The middle of each letter, for letters 20 apart: "x y" each.
TEST_F(TextEffectsTest, SetsTextInColumns) {
    text->object()->add<VerticalText>();
    const auto places = [&](const char* content, TextAnchor anchor, VerticalWrap vertical, Vector2 size = {200, 100}) {
        text->rect().setSizeDelta(size);
        text->set(&TextSettings::anchor, anchor);
        text->set(&TextSettings::vertical, vertical);
        text->setText(content);
        std::string shown;
        const VertexBuilder& mesh = text->mesh();
        for (std::size_t i = 0; i < mesh.vertices.size(); i += 4) {
            const Vector3 from = mesh.vertices[i].position, to = mesh.vertices[i + 2].position;
            if (from.x == to.x) continue;
            const Vector3 middle = (from + to) / 2;
            shown += format("{0} {1}, ", round(middle.x), round(middle.y));
        }
        return shown;
    };
    constexpr auto cut = VerticalWrap::truncate, go = VerticalWrap::overflow;
    // A column of 100 holds 4 letters.
    EXPECT_EQ(places("abcdefghij", TextAnchor::upperLeft, cut),
              "-92 42, -92 22, -92 2, -92 -18, -72 42, -72 22, -72 2, -72 -18, -52 42, -52 22, ");
    EXPECT_EQ(places("abcdef", TextAnchor::upperLeft, go), "-92 42, -92 22, -92 2, -92 -18, -92 -38, -92 -58, ");
    EXPECT_EQ(places("ab\nc", TextAnchor::middleCenter, cut), "-12 12, -12 -8, 8 2, ");
    EXPECT_EQ(places("a\n\nb", TextAnchor::lowerRight, cut, {200, 200}), "60 -80, 80 -80, ");
    EXPECT_EQ(places("a\n\nb", TextAnchor::lowerRight, go, {200, 200}), "40 -80, 80 -80, ");
    EXPECT_EQ(places("<b>a</b>b", TextAnchor::upperLeft, cut), "-92 42, -92 22, ") << "markup takes no place";
    EXPECT_EQ(places("ab", TextAnchor::upperLeft, cut, {200, 24}), "-92 4, -72 4, ") << "one letter at least";
}

TEST_F(TextEffectsTest, LeaveAMeshThatTheyCannotWorkOn) {
    const auto vertical = text->object()->add<VerticalText>();
    const auto modifier = text->object()->add<TextMeshModifier>();
    text->setText("ab");
    vertical->spacing = 0;
    modifier->prop_drawLine = false;
    EXPECT_EQ(corners(text->mesh()).size(), 2u);
    VertexBuilder mesh;
    mesh.addQuad(Rect{0, 0, 1, 1}, Rect{}, ByteColor{});
    vertical->spacing = 1;
    for (MeshEffect* effect : {static_cast<MeshEffect*>(vertical.get()), static_cast<MeshEffect*>(modifier.get())}) {
        effect->modifyMesh(mesh);
        EXPECT_EQ(mesh.vertices.size(), 4u);
        EXPECT_EQ(mesh.vertices[0].position, Vector3());
    }
}
