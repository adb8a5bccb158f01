/*
 * Asks for pictures of the screen or of chosen objects through the engine's callbacks, and checks
 * the images and answers that come back. The fixture builds a scene that is red on the left and
 * blue on the right and catches each answer in screenCaptureCallback, which also decodes the image
 * into picture. A test makes a request, calls lastAnswer() to let frames pass and take the answer,
 * and then reads colours with row(). Requests go one at a time, because lastAnswer() expects
 * exactly one answer.
 */
#include "app/social/ui_menu.h"
#include "graphics/start.h"
#include "host/sandbox_test.h"
#include "native/engine/builders/world.h"
#include "render_host/objects/utils.h"
#include "render_host/start.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/post_volume.h"
#include "stage/graphics/start.h"
#include "support/print_maths.h"

using namespace native;

namespace {

using stage::Color;
using stage::Int2;
using stage::Vector2;

// Left of the middle all is red, right of it blue.
class Captures : public SandboxTest {
protected:
    static constexpr int width = 160, height = 80;

    Captures() {
        platform.screen.resize({width, height});
        stage::startGraphics(app);
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        startScene();
        world.air.above = world.air.around = world.air.below = Color::white;
        world.show();
        // The arguments are the task, the bytes, their length, width, height and whether an image
        // was encoded. Without bytes, picture keeps the image of an earlier answer, so a refusal
        // must be told by the answer itself.
        engine->set(nullptr, "screenCaptureCallback", [this](const standin::Arguments& given) {
            const auto* const bytes = given[1].as<unsigned char*>();
            answers.push_back({given[0].as<int>(), {given[3].as<int>(), given[4].as<int>()}, given[5].as<bool>()});
            if (bytes) EXPECT_TRUE(stage::loadImage(picture, {bytes, given[2].as<std::size_t>()}));
            return standin::Value();
        });
        step();
    }

    struct Answer {
        int task;
        Int2 size;
        bool encoded;
        bool operator==(const Answer&) const = default;
        friend void PrintTo(const Answer& answer, std::ostream* out) {
            *out << answer.task << ": " << answer.size.x << " x " << answer.size.y << ", " << answer.encoded;
        }
    };
    // Fails on no answer as well as on a second one. The list is emptied so that the next request
    // starts afresh.
    Answer lastAnswer() {
        step(3);
        EXPECT_EQ(answers.size(), 1u);
        const Answer last = answers.empty() ? Answer() : answers.back();
        answers.clear();
        return last;
    }
    // A letter for a pixel: red, blue, or nothing.
    char seen(float right, float up) const {
        // Places are shares of the image, cut down to whole pixels: 0.95 of 160 is column 152.
        const Color color = picture.pixel(int(right * float(picture.width())), int(up * float(picture.height())));
        // Clearness is looked at first, as a clear pixel may still carry a colour. What is not
        // more red than blue counts as blue, even white.
        return color.a < 0.01f ? '-' : color.r > color.b ? 'r' : 'b';
    }
    // Two of the places lie close to either side of the middle, so an image cut at the wrong place
    // changes the letters.
    std::string row(float up = 0.5f) const {
        return {seen(0.05f, up), seen(0.45f, up), seen(0.55f, up), seen(0.95f, up)};
    }

    void shoot(std::vector<int> ids, Vector2 offset, Vector2 size, int camera = 1, bool sky = false) {
        // The engine takes the size before the offset, the other way round from shoot().
        call.shotDesignatedNode(nullptr, 7, {size.x, size.y}, {offset.x, offset.y}, ids.data(), int(ids.size()), camera,
                                sky);
    }

    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    standin::World world{engine};
    standin::Thing& camera = world.camera().at({0, 0, -10}).set("_fieldOfView", 60);
    // The boxes are 40 wide with their centres at -20 and 20, so they meet at x = 0, the middle of
    // the picture, and reach beyond its edges.
    standin::Thing& red =
        world.shape(ePrimitiveShape::kShapeBox, "red", Color{1, 0, 0, 1}).at({-20, 0, 0}).size({40, 80, 1});
    standin::Thing& blue =
        world.shape(ePrimitiveShape::kShapeBox, "blue", Color{0, 0, 1, 1}).at({20, 0, 0}).size({40, 80, 1});
    // The ball hangs on blue, whose centre is at x = 20, so -20 brings it to the middle, in front
    // of both boxes.
    standin::Thing& ball =
        world.shape(ePrimitiveShape::kShapeSphere, "ball", Color{1, 0, 0, 1}).on(blue).at({-20, 0, -5}).size({2, 2, 2});
    standin::Thing& lamp = world.light(eLightType::kPoint, "lamp", Color::white, 1);
    std::vector<Answer> answers;
    stage::Texture picture{1, 1};
};

TEST_F(Captures, ShowTheAskedPartOfTheScreen) {
    const struct {
        Vector2 offset, size;
        Int2 pixels;
        const char* row;
    } cases[]{
        {{0, 0}, {1, 1}, {160, 80}, "rrbb"},
        {{0.5f, 0.5f}, {1, 1}, {80, 40}, "bbbb"},
        {{0.25f, 0}, {0.5f, 0.25f}, {80, 20}, "rrbb"},
        {{1.2f, 0}, {0.5f, 1}, {80, 80}, "rrrr"},
        {{0, -0.5f}, {0.75f, 0.5f}, {120, 40}, "rrrb"},
    };
    // The part is cut at the right and upper edge: from 0.5 on, half of 160 x 80 is left, 80 x 40.
    // An offset below 0 or above 1 counts as 0, so 1.2 with a width of 0.5 gives the left half.
    for (const auto& [offset, size, pixels, colors] : cases) {
        call.screenCapture(nullptr, 3, {size.x, size.y}, {offset.x, offset.y}, false);
        EXPECT_EQ(lastAnswer(), (Answer{3, pixels, true}));
        // Read at 0.9 of the height, away from the red ball. At half the height of the whole
        // screen it would turn "rrbb" into "rrrb".
        EXPECT_EQ(row(0.9f), colors) << offset.x << " " << offset.y;
    }
}

TEST_F(Captures, ShowChosenObjectsOnClearGround) {
    const struct {
        std::vector<int> ids;
        Vector2 offset, size;
        Int2 pixels;
        const char* row;
    } cases[]{
        {{red.id(), 99}, {0, 0}, {1, 0.5f}, {160, 40}, "rr--"},
        {{blue.id(), ball.id()}, {0.25f, 0.25f}, {0.5f, 0.5f}, {80, 40}, "-rrb"},
        {{red.id()}, {-0.25f, 0}, {1, 0.5f}, {120, 30}, "rrr-"},
        {{red.id()}, {0.25f, 0.75f}, {0.5f, 0.5f}, {40, 20}, "rrrr"},
    };
    // An unknown id such as 99 is passed over. A part that sticks out of the screen is cut, and
    // the other side shrinks with it to keep the proportions: 160 x 40 from -0.25 on loses a
    // quarter and becomes 120 x 30, and 80 x 40 of which half the height is left becomes 40 x 20.
    for (const auto& [ids, offset, size, pixels, colors] : cases) {
        shoot(ids, offset, size);
        EXPECT_EQ(lastAnswer(), (Answer{7, pixels, true})) << offset.x;
        EXPECT_EQ(row(), colors) << offset.x;
    }
    shoot({red.id()}, {0, 0}, {0.5f, 1}, camera.id(), true);
    lastAnswer();
    EXPECT_EQ(picture.pixel(79, 79).a, 1) << "the sky is no clear ground";

    int ids[]{ball.id()};
    call.shotNodeWithPixelSize(nullptr, 8, {30, 30}, ids, 1, camera.id());
    EXPECT_EQ(lastAnswer(), (Answer{8, {30, 30}, true}));
    EXPECT_EQ(row(), "-rr-");

    // For a size of 1 x 1 the answer has the size of the whole screen.
    call.shotNodeWithPixelSize(nullptr, 8, {1, 1}, ids, 1, camera.id());
    EXPECT_EQ(lastAnswer(), (Answer{8, {width, height}, true}));
}

// The game may have left them out of its own picture: for the cameras of players, or as scenery takes their place.
TEST_F(Captures, ShowNothingThatTheGameHides) {
    const auto shown = [&](int id) {
        shoot({id}, {0.25f, 0.25f}, {0.5f, 0.5f});
        lastAnswer();
        return row();
    };
    // Hidden from players' cameras and merged into scenery, red must still show when it is asked
    // for.
    call.updateObjectCulled(nullptr, red.id(), false, true);
    render_host::setMerged(red.id(), this, true);
    EXPECT_EQ(shown(red.id()), "rr--");
    EXPECT_EQ(shown(ball.id()), "-rr-");
    // A renderer that casts shadows only, or that is switched off as below, is not brought back by
    // a capture.
    call.setObjectCastShadows(nullptr, red.id(), engine::eShadowMode::ShadowsOnly, false);
    EXPECT_EQ(shown(red.id()), "----");
    const auto part = render_host::Utils::getComponent<stage::Renderer>(ball.id());
    part->setEnabled(false);
    EXPECT_EQ(shown(ball.id()), "----");
}

// Whatever lies behind it: neither black nor blue, at no size. Nor white, with which an effect fills the corners.
TEST_F(Captures, HaveCleanEdges) {
    // The second round repeats the checks with a white vignette at full strength.
    for (const bool effect : {false, true}) {
        if (effect) {
            auto& vignette = stage::newObject("effects")->add<stage::PostVolume>()->effect<stage::Vignette>();
            vignette.color.set(Color::white);
            vignette.intensity.set(1);
        }
        shoot({ball.id()}, {0.25f, 0}, {0.5f, 1});
        lastAnswer();
        // soft counts the half-clear pixels of the ball's edge, padded the wholly clear ones that
        // still carry red. Without the lower bounds on both, an image with hard edges or with no
        // colour beyond them would pass.
        int soft = 0, padded = 0;
        for (const Color& color : picture.pixels()) {
            soft += color.a > 0.05f && color.a < 0.95f;
            padded += color.a == 0 && color.r > 0;
            // Black mixed into the edge would pull red down here; the white of the vignette would
            // raise green in the check below.
            if (color.a > 0) EXPECT_GT(color.r, 0.4f);
            EXPECT_LT(color.g, 0.5f);
        }
        EXPECT_GT(soft, 50);
        EXPECT_GT(padded, 50);
    }
}

TEST_F(Captures, AreAnsweredOnceWhateverGoesWrong) {
    const auto settings = stage::makeAsset<stage::PipelineSettings>();
    settings->fxaa = true;
    stage::PipelineSettings::setActive(settings);
    const auto shown = render_host::tryGetRenderGameObject(red.id());
    const auto light = render_host::Utils::getComponent<stage::Light>(lamp.id());
    // These are things a capture could leave changed: layers, the lamp's mask, fxaa, the menu
    // button and the cloned camera. They must be as before after every refusal.
    const auto state = [&] {
        return std::tuple(shown->layer, light->cullingMask, settings->fxaa, app::UIMenu::instance()->MenuButtonTmpState,
                          bool(stage::findObject("camCloneForCapture")));
    };
    const auto before = state();
    // A refusal still names its task, but has a size of 1 x 1 and no image.
    const Answer refusal{7, {1, 1}, false};

    // The order counts: the last case relies on the one before it having released the camera. An
    // offset of 1.5 is refused for chosen objects, while a capture of the screen takes 1.2 as 0. A
    // width of 0.002 is 0.32 of a pixel.
    const std::pair<const char*, std::function<void()>> cases[]{
        {"more pixels than there is room for",
         [&] {
             int id = red.id();
             call.shotNodeWithPixelSize(nullptr, 7, {16000, 16000}, &id, 1, camera.id());
         }},
        {"no camera", [&] { shoot({red.id()}, {}, {1, 1}, 99); }},
        {"an object that is no camera", [&] { shoot({red.id()}, {}, {1, 0.5f}, blue.id()); }},
        {"nothing of the screen", [&] { shoot({red.id()}, {}, {0, 1}); }},
        {"a rectangle beside the screen", [&] { shoot({red.id()}, {1.5f, 0}, {1, 0.5f}); }},
        {"no screen", [&] { call.screenCapture(nullptr, 7, {1, 0}, {0, 0}, true); }},
        {"less than a pixel of it", [&] { call.screenCapture(nullptr, 7, {0.002f, 1}, {0, 0}, true); }},
        {"a camera that goes meanwhile",
         [&] {
             // The request is accepted first and its camera released before a frame has passed, so
             // the refusal must come from work already begun.
             shoot({red.id(), ball.id()}, {}, {1, 0.5f});
             call.releaseObject(nullptr, ball.guid(), ball.id());
             call.releaseObject(nullptr, camera.guid(), camera.id());
         }},
        {"no main camera", [&] { call.screenCapture(nullptr, 7, {1, 1}, {0, 0}, true); }},
    };
    for (const auto& [what, ask] : cases) {
        SCOPED_TRACE(what);
        ask();
        EXPECT_EQ(lastAnswer(), refusal);
        EXPECT_EQ(state(), before);
    }
}

TEST_F(Captures, LeaveOutTheMenuButton) {
    const auto menu = app::UIMenu::instance();
    call.screenCapture(nullptr, 7, {1, 1}, {0, 0}, true);
    // The button goes at once with the request, before a frame is drawn, and is back when the
    // answer has come.
    EXPECT_FALSE(menu->MenuButtonTmpState);
    EXPECT_EQ(lastAnswer().encoded, true);
    EXPECT_TRUE(menu->MenuButtonTmpState);
}

} // namespace
