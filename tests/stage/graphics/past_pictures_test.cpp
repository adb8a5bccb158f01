// Edges that get smooth over time: against a picture of four times the size, and against one that needs no past.
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/post_volume.h"
#include "stage/scene/scenes.h"
#include "support/picture.h"

using namespace stage;

namespace {

// The picture for comparison is thus 384 by 256, with 16 of its pixels for each one of the screen.
constexpr int width = 96, height = 64, finer = 4;

// A scene of thin and slanted edges, with helpers that draw it over several frames, draw it finely
// as the truth, and measure how far two pictures are apart.
class PastPictures : public PictureTest {
protected:
    // The settings below are already made when this body runs, as members are initialised first.
    PastPictures() {
        platform.screen.resize({width, height});
        PipelineSettings::setActive(settings);
        camera->clear = CameraClear::color;
        camera->background = {0.5f, 0.7f, 0.9f, 1};
        camera->object()->setPosition({0, 0, -5});
        for (int i = 0; i < 4; ++i) { // ropes far thinner than a pixel, and boxes
            put({0, 1.6f + float(i) * 0.3f, 2}, {9, 0.02f, 0.02f}, float(i) * 2 - 3, {0.1f, 0.1f, 0.1f});
            put({float(i) * 1.5f - 2.2f, -0.6f, 1}, {1, 1.5f, 0.2f}, float(i) * 7 + 4, {0.9f, 0.8f, 0.3f});
        }
    }
    // Turns the box about the axis of view, in degrees, so that its edges cross the rows of pixels
    // at a slant.
    static Ref<SceneObject> put(const Vector3& at, const Vector3& size, float turn, const Color& color) {
        const auto object = place("Box", at, color)->object();
        object->setLocalScale(size);
        object->setRotation(Quaternion::euler(0, 0, turn));
        return object;
    }
    // Turns the other smoothing off, so that a test measures only what the earlier frames
    // contribute.
    void overTime(float scale = 1) {
        settings->fxaa = false;
        settings->taa = true;
        settings->taaScale = scale;
    }
    // Each call draws new frames, so it also adds to what is remembered; calling it twice gives
    // two different moments.
    Asset<Texture> picture(int frames = 1) {
        step(frames);
        return captureScreen();
    }
    // Draws the present moment into a larger target and averages squares of 4 by 4 pixels. The
    // camera must be given back its screen before the next step.
    Asset<Texture> truth() {
        const auto large = makeAsset<RenderTarget>(width * finer, height * finer, 24);
        camera->target = large;
        camera->render();
        camera->target = nullptr;
        const auto seen = copyOf(large);
        auto mean = makeAsset<Texture>(width, height);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                Color sum{0, 0, 0, 0};
                // Averaged in linear light, as a mean of sRGB values would be too dark. i = 6 is
                // column 2, row 1 of the square.
                for (int i = 0; i < finer * finer; ++i)
                    sum = sum + toLinear(seen->pixel(x * finer + i % finer, y * finer + i / finer));
                mean->setPixel(x, y, toSrgb(sum * (1.f / finer / finer)));
            }
        return mean;
    }
    // The mean difference of all channels; and the largest.
    static double differs(const Texture& a, const Texture& b) {
        double sum = 0;
        each(a, b, [&](float difference) { sum += difference; });
        return sum / width / height / 3;
    }
    // Finds a single flickering pixel, which the mean over the whole picture would hide.
    static float mostly(const Texture& a, const Texture& b) {
        float most = 0;
        each(a, b, [&](float difference) { most = std::max(most, difference); });
        return most;
    }

    const Asset<PipelineSettings> settings = makeAsset<PipelineSettings>();

private:
    // Visits red, green and blue but not alpha. Both pictures must have the same size, as the
    // first one's count is used for both.
    static void each(const Texture& a, const Texture& b, auto visit) {
        const auto one = a.pixels(), other = b.pixels();
        for (std::size_t i = 0; i < one.size(); ++i)
            for (const auto channel : {&Color::r, &Color::g, &Color::b})
                visit(std::abs(one[i].*channel - other[i].*channel));
    }
};

// One step of an 8-bit channel. One and a half of them as a limit allow a difference of one step,
// but not of two, whatever floats round.
constexpr float level = 1 / 255.f, halfLevel = level / 2;

TEST_F(PastPictures, AreSmootherThanOneThatKnowsNoOthers) {
    step();
    const auto right = truth();
    settings->fxaa = true;
    const double without = differs(*picture(), *right);
    for (const float scale : {1.f, 0.667f}) {
        overTime(scale);
        // Forty frames let the picture settle before it is compared with the truth and with its
        // own successors.
        const auto still = picture(40);
        // At full scale the error must fall below 40 per cent of that with FXAA; with fewer pixels
        // 75 per cent will do.
        EXPECT_LT(differs(*still, *right), without * (scale < 1 ? 0.75 : 0.4)) << scale;
        for (int i = 0; i < 8; ++i) EXPECT_LE(mostly(*picture(), *still), level + halfLevel) << "it shakes";
    }
    // And while the camera moves.
    overTime();
    double moving = 0, movingWithout = 0;
    for (int i = 0; i < 12; ++i) {
        camera->object()->setPlacement({float(i) * 0.07f, 0, -5}, Quaternion::euler(0, float(i) * 0.4f, 0));
        const auto seen = picture();
        // The first eight frames only build up a past; the frames 8 to 11 are measured, each
        // against the truth from its own place.
        if (i < 8) continue;
        moving += differs(*seen, *truth());
    }
    settings->taa = false;
    settings->fxaa = true;
    // One picture, at the last place of the camera, stands for the four that were summed above,
    // hence the factor.
    movingWithout = 4 * differs(*picture(), *truth());
    EXPECT_LT(moving, movingWithout);
}

TEST_F(PastPictures, ForgetWhatHasMoved) {
    const auto mover = put({0, 0, -1}, {0.5f, 0.5f, 0.1f}, 0, {1, 0, 0});
    // It glows, so it remains red whatever light falls on it.
    mover->component<MeshRenderer>()->sharedMaterial()->set("_EmissionColor", Color{1, 0, 0});
    const auto redAway = [&](const Texture& seen) { // from where it is now, by more than its edges are soft
        const Vector3 middle = camera->worldToScreen(mover->position());
        // Half its size in pixels, for a field of view of 60 degrees, and a margin that grows as
        // the scale shrinks. At a distance of 4 that is about 3.5 + 2.5 pixels at full scale, and
        // 3.5 + 3.7 at 0.667.
        const float reach = 0.25f / std::abs(middle.z) * height / std::tan(30 * degree) / 2 + 2.5f / settings->taaScale;
        int found = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const Color color = seen.pixel(x, y);
                const bool near =
                    std::abs(float(x) + 0.5f - middle.x) < reach && std::abs(float(y) + 0.5f - middle.y) < reach;
                // The yellow boxes have only 0.1 more red than green in their own colour, so they
                // stay below the limit.
                found += !near && color.r > color.g + 0.15f;
            }
        return found;
    };
    for (const float scale : {1.f, 0.667f})
        for (const float turning : {0.f, 0.3f})
            for (const float speed : {0.01f, 0.06f, 0.37f}) {
                overTime(scale);
                mover->setPosition({0, 0, -9}); // behind the camera
                // Frames without the mover clear away what the round before has left.
                step(16);
                for (int i = 0; i < 24; ++i) {
                    // At a speed of 0.37 it leaps back once: from 1.46 in frame 8 to -1.17 in
                    // frame 9. The slower ones do not get that far.
                    mover->setPosition({std::fmod(float(i) * speed, 3.f) - 1.5f, 0.2f, -1});
                    camera->object()->setRotation(Quaternion::euler(0, float(i) * turning, 0));
                    EXPECT_EQ(redAway(*picture()), 0) << scale << ' ' << turning << ' ' << speed << ' ' << i;
                }
            }
}

// The edge of a mast that rocks, and a spark no larger than a pixel.
TEST_F(PastPictures, ShowWhatMovesAsWellAsOneAlone) {
    // Hides the ropes and boxes, so that only the mast and the spark change the measures below.
    for (const auto& object : findComponents<MeshRenderer>()) object->object()->setActive(false);
    const auto mast = put({}, {3, 9, 0.1f}, 4, {0, 0, 0});
    const auto spark = put({}, {0.11f, 0.11f, 0.1f}, 0, {1, 1, 1});
    camera->background = {0.2f, 0.2f, 0.2f, 1};
    spark->component<MeshRenderer>()->sharedMaterial()->set("_EmissionColor", Color::white);
    // Draws 16 frames with the settings in force and sums two measures over the last eight: how
    // jagged the mast's edge is, and how bright the spark.
    const auto look = [&] {
        struct {
            double steps = 0, shine = 0;
        } seen;
        for (int i = 0; i < 16; ++i) {
            mast->setPosition({float(i) * 0.013f + 1, 0, 0});
            spark->setPosition({float(i) * 0.1f + 2.7f, 0, 0});
            const auto shown = picture();
            if (i < 8) continue;
            double edge[height]; // how far it is from the left
            for (int y = 0; y < height; ++y) {
                edge[y] = 0;
                // Background counts as 1 and the black mast as 0, so the sum is the place of the
                // edge in fractions of a pixel.
                for (int x = 0; x < width / 2; ++x) edge[y] += shown->pixel(x, y).g / camera->background.g;
            }
            // The second difference is 0 for a straight edge, however it leans: 5, 5.5, 6 gives 0,
            // while the stair 3, 3, 4 gives 1.
            for (int y = 1; y < height - 1; ++y) seen.steps += std::abs(edge[y - 1] - 2 * edge[y] + edge[y + 1]);
            float brightest = 0;
            for (const Color& color : shown->pixels()) brightest = std::max(brightest, color.g);
            seen.shine += brightest;
        }
        return seen;
    };
    const auto jagged = look();
    settings->fxaa = true;
    const auto alone = look();
    for (const float scale : {1.f, 1.5f}) { // tiers may want more pixels than the screen has
        settings->setRenderScale(scale);
        overTime(scale);
        const auto together = look();
        // The mast must be three times smoother than with the settings as they came, and the spark
        // may lose at most a twentieth of its light with FXAA.
        EXPECT_LT(together.steps, jagged.steps / 3) << scale;
        EXPECT_GT(together.shine, alone.shine * 0.95) << scale;
    }
}

TEST_F(PastPictures, EndWithTheirView) {
    // A red world on one side, and nothing of it on the other.
    const auto wall = put({0, 0, -3}, {20, 20, 0.1f}, 0, {1, 0, 0});
    overTime();
    // Draws one more frame. As it starts from 0, a result of 0 means that no pixel has more red
    // than green.
    const auto mostRed = [&] {
        float most = 0;
        for (const Color& color : picture()->pixels()) most = std::max(most, color.r - color.g);
        return most;
    };
    EXPECT_GT(mostRed(), 0.3f);
    step(10);
    camera->object()->setRotation(Quaternion::euler(0, 180, 0));
    // The very first frame after the turn counts: a blend with earlier ones would still show the
    // wall.
    EXPECT_LE(mostRed(), 0) << "the camera has leapt";
    camera->object()->setRotation({});
    step(10);
    wall->setActive(false);
    platform.screen.resize({48, 32});
    // The limit is not 0 here, since the yellow boxes are in view again and are a little redder
    // than green.
    EXPECT_LT(mostRed(), 0.2f) << "the screen has another size";
}

TEST_F(PastPictures, AreForgottenWhereNobodyWantsThem) {
    // Counts the entries of exactly 4 * 96 * 64 * 4 = 98304 bytes, so the test relies on nothing
    // else having that size.
    const auto all = [] { // at once, the last four
        return std::ranges::count(memoryUses(), std::size_t(4 * width * height * 4), &MemoryUse::bytes);
    };
    overTime();
    step(2);
    EXPECT_EQ(all(), 1);
    settings->taa = false;
    // What was kept must be released within two frames of switching it off.
    step(2);
    EXPECT_EQ(all(), 0);
}

TEST_F(PastPictures, BelongToTheScreen) {
    const auto target = makeAsset<RenderTarget>(width, height, 24);
    // Renders straight into a target instead of stepping the game, then gives the camera its
    // screen back.
    const auto drawn = [&] {
        camera->target = target;
        camera->render();
        camera->target = nullptr;
        return copyOf(target);
    };
    step();
    const auto plain = drawn();
    settings->fxaa = true;
    const auto smooth = picture();
    overTime(0.667f);
    step(3);
    // Exactly equal to the picture drawn before, although the settings now ask for several frames
    // and a smaller scale.
    EXPECT_EQ(mostly(*drawn(), *plain), 0) << "a picture of one moment";

    // A feature that adds no pass and only reports that the picture holds still.
    struct Finished : RendererFeature {
        void addPasses(CameraTurn&) override {}
        bool holdsStill(const Camera&) const override { return true; }
    };
    pipelineRenderers()[0].features = {std::make_shared<Finished>()};
    // The picture to match is the one with FXAA, though overTime() has turned that setting off.
    EXPECT_EQ(mostly(*picture(), *smooth), 0) << "as without a past";
}

TEST_F(PastPictures, KeepTheGrainOfAFilm) {
    auto& grain = newObject("effects")->add<PostVolume>()->effect<FilmGrain>();
    grain.intensity.set(1);
    // Nothing but the background is drawn, so any difference between pixels is the grain.
    camera->cullingMask = 0;
    // The standard deviation of green, as the root of the mean square less the square of the mean.
    // A flat picture gives 0.
    const auto roughness = [&] {
        const auto seen = picture(12);
        double sum = 0, squares = 0;
        for (const Color& color : seen->pixels()) sum += color.g, squares += color.g * color.g;
        const double mean = sum / width / height;
        return std::sqrt(squares / width / height - mean * mean);
    };
    const double before = roughness();
    EXPECT_GT(before, 0.02);
    overTime();
    // Averaging frames would flatten the grain too, so its strength may change by a tenth at most.
    EXPECT_NEAR(roughness(), before, before * 0.1);
}

} // namespace
