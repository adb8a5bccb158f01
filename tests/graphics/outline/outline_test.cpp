// Lines round chosen things.
#include "../instancing/merged_picture.h"
#include "graphics/outline/editing_soft_outline.h"
#include "graphics/outline/selection_outline_mgr.h"
#include "native/engine/builders/marks.h"
#include "render_host/materials/material_block_component.h"
#include "settings/runtime_value.h"
#include "stage/effects/particle_renderer.h"
#include "stage/effects/strip_renderers.h"
#include "stage/graphics/pipeline.h"
#include "stage/ui/canvas.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/start.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

// Any two of these colours differ by 2 in the sum that pixelsOf() takes, and each differs from the
// black background by at least 1. With the bound of 0.35 there, no pixel can count for two of
// them.
constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, white = Color::white;

struct Outlines : MergedPicture {
    Outlines() {
        // A game is running, then, in each of these tests. While isSeparating is off as well,
        // lines of an editor stay hidden, so the tests that count blue ones of that kind turn it
        // on first.
        settings::runtimeValue().setRunning(true);
        camera->background = Color::black;
    }

    // Those pixels that have about that colour, and nothing of others.
    std::vector<int> pixelsOf(const Color& color) {
        // Holds places in the picture row by row. Whoever needs the column takes the number modulo
        // side, as the test with the wind does.
        std::vector<int> all;
        const std::vector<Color> seen = picture();
        for (std::size_t i = 0; i < seen.size(); ++i) {
            const Color off = seen[i] - color;
            // Alpha does not count. {0.9, 0.1, 0.1} is off from red by 0.3 and counts as red;
            // {0.8, 0.1, 0.1} is off by 0.4 and does not.
            if (std::abs(off.r) + std::abs(off.g) + std::abs(off.b) < 0.35f) all.push_back(int(i));
        }
        return all;
    }
    // Asks for a picture anew at each call, so a count taken before a change has to be kept in a
    // variable, as before and one are below.
    int count(const Color& color) { return int(pixelsOf(color).size()); }
};

TEST_F(Outlines, GoRoundThingsAndLeaveThemAsTheyWere) {
    World world(engine);
    auto& box = world.shape(kShapeBox, "box", white).at({-2, 1, 0}).size({2, 2, 2}).look("_EmissionColor", white);
    // The two levels differ in radius, 1 and 0.5, so a line that followed the level which is not
    // drawn would miss the shape in the picture.
    const auto pillar = [](float radius) { return turnedShape({{0, 2}, {radius, 2}, {radius, 0}}, 8); };
    auto& other = world.instance(world.mesh({{pillar(1), pillar(0.5f)}, {}}), "with levels", white)
                      .at({2, 0, 0})
                      .levels({0.2f, 0})
                      .look("_EmissionColor", white);
    // Stands nearer to the viewer than the box and is larger, 3 by 3 against 2 by 2, so it covers
    // the box. That is why canBeHidden decides below how much red there is.
    world.shape(kShapeBox, "wall", green).at({-2, 1.5f, -3}).size({3, 3, 0.2f}).look("_EmissionColor", green);
    world.show();
    const auto plain = picture();
    // Counted before there is any line. Lines may then take or add at most a twelfth of the white:
    // with 600 pixels, 50.
    const int whole = count(white);
    for (const bool soft : {false, true}) {
        outline(world, box, red, {.width = 20, .soft = soft, .canBeHidden = false});
        outline(world, box, blue, {.width = 20, .soft = soft}); // the first one stays
        outline(world, other, blue, {.width = 20, .soft = soft});
        EXPECT_GT(count(red), 20) << soft;
        EXPECT_GT(count(blue), 20) << soft;
        EXPECT_NEAR(count(white), whole, whole / 12) << soft;
        const int before = count(red);

        // The red line has to go first. As the second call for the box showed, a new one for the
        // same thing changes nothing while the former is there, and canBeHidden would keep its old
        // value.
        call.hideSelectionOutline(nullptr, box.id());
        outline(world, box, red, {.width = 20, .soft = soft}); // now behind the wall
        EXPECT_LT(count(red), before) << soft;
        for (const Thing* thing : {&box, &other}) call.hideSelectionOutline(nullptr, thing->id());
        // Exactly 0: with both lines hidden, not one pixel may differ from the picture taken
        // before the first of them.
        EXPECT_EQ(difference(plain, picture()), 0) << soft;
    }
    world.release();
}

TEST_F(Outlines, GoRoundWhatBeginsBehindTheViewer) {
    World world(engine);
    // It is 60 long about z = 0, so it runs from -30 to 30 and passes the viewer. Some of its
    // corners then have no place in the picture from which a line could be reckoned.
    auto& beam = world.shape(kShapeBox, "beam", white).at({0, 3, 0}).size({0.5f, 0.5f, 60});
    world.show();
    for (const bool soft : {false, true}) {
        outline(world, beam, red, {.width = 20, .soft = soft});
        EXPECT_GT(count(red), 100) << soft;
        withoutOutline(world, beam);
    }
    world.release();
}

TEST_F(Outlines, GoRoundPlantsThatTheWindBends) {
    World world(engine);
    // Blows towards negative x, so the reed leans to the left in the picture. The test therefore
    // compares left edges.
    world.air.wind = {-20, 0, 0};
    auto& reed = world.instance(world.mesh({{turnedShape({{0, 4}, {0.2f, 4}, {0.2f, 0}}, 8)}, {}}), "reed", white)
                     .at({3, 1, 0})
                     .sways()
                     .look("_EmissionColor", white);
    world.show();
    const auto left = [this](const Color& color) {
        // Stays at side, one past the last column, if no pixel has the colour. A missing line then
        // lies far from the reed's edge instead of passing for one at column 0.
        int least = side;
        for (const int pixel : pixelsOf(color)) least = std::min(least, pixel % side);
        return least;
    };
    for (const bool soft : {false, true}) {
        outline(world, reed, red, {.width = 20, .soft = soft});
        // A line round the unbent reed would begin too far to the right. The 4 pixels leave room
        // for the width of the line itself.
        EXPECT_NEAR(left(red), left(white), 4) << soft;
        withoutOutline(world, reed);
    }
    world.release();
}

// The scenery shows them, and has no mark of its own.
TEST_F(Outlines, StayOnWhatIsMerged) {
    World world(engine);
    std::vector<Thing*> boxes;
    for (const float x : {-2.f, 2.f})
        boxes.push_back(&world.shape(kShapeBox, "box", white).at({x, 1, 0}).size({2, 2, 2}));
    const std::vector<const Thing*> things(boxes.begin(), boxes.end());
    world.show();
    // Each entry merges the boxes in its own way and gives back what undoes it. The last one takes
    // the same kept that merge() was given in the one before, so their order matters.
    const std::pair<const char*, std::function<Undo()>> ways[] = {
        {"by the engine", [&] { return mergeByEngine(engine, things); }},
        {"by us", [&] { return merge(things, kept); }},
        {"at an earlier visit", [&] {
             // The boxes themselves are hidden first, so that what the picture shows can come from
             // kept alone.
             for (const Thing* const thing : things) call.setObjectVisible(nullptr, thing->id(), false);
             return comeBack(kept);
         }}};
    // Within this loop, merge is the function of the entry and hides the one of the same name that
    // the second entry calls.
    for (const auto& [way, merge] : ways) {
        for (const bool soft : {false, true}) {
            outline(world, *boxes[0], red, {.width = 20, .soft = soft});
            // The third way hides the boxes, and its second round would otherwise begin without
            // them and compare two pictures that lack them.
            for (Thing* const box : boxes) call.setObjectVisible(nullptr, box->id(), true);
            const auto single = picture();
            EXPECT_GT(count(red), 20);
            const Undo undo = merge();
            EXPECT_LT(difference(single, picture()), 0.01) << way << (soft ? ", soft" : ", hard");
            undo();
            // Needed before the next round, whose line would not replace this one and so would not
            // be drawn with the other value of soft.
            call.hideSelectionOutline(nullptr, boxes[0]->id());
        }
    }
    settings::runtimeValue().isSeparating = true;
    for (Thing* const box : boxes) call.setObjectVisible(nullptr, box->id(), true);
    // The last argument tells a line of an editor from one of a game. It comes out blue although
    // the colour passed is empty, and it has a width although 0 is passed.
    call.showSelectionOutline(nullptr, boxes[0]->id(), {}, 0, true, true, true);
    const Undo undo = mergeByEngine(engine, things);
    EXPECT_GT(count(blue), 20) << "of an editor";
    undo();
    world.release();
}

// More than there ever were places for, on objects that go and come.
TEST_F(Outlines, EndWithTheirThings) {
    const auto fill = [&](World& world, std::vector<Thing*>& things) {
        // Ten to a row: ball 37 lies at x = 7 - 5 = 2 and y = 3, the last one, 69, at x = 4 and y
        // = 6.
        for (int i = 0; i < 70; ++i)
            things.push_back(&world.shape(kShapeSphere, "ball", white).at({float(i % 10) - 5, float(i / 10), 2}));
        world.show();
    };
    for (const bool soft : {false, true}) {
        std::vector<Thing*> things;
        {
            World world(engine);
            fill(world, things);
            picture();
            // Only the last ball gets a red line. If places ran out on the way, the red would be
            // what is missing.
            for (const Thing* thing : things)
                outline(world, *thing, thing == things.back() ? red : blue, {.width = 10, .soft = soft});
            EXPECT_GT(count(red), 3) << soft;
            world.release();
        }
        // The pointers lead to things of the world that has just ended, and fill() appends to what
        // is there.
        things.clear();
        World next(engine);
        fill(next, things);
        // New things can get the ids of ended ones. A line that was kept by id alone would now
        // turn up round a new ball.
        EXPECT_EQ(count(red) + count(blue), 0) << soft;
        next.release();
    }
}

TEST_F(Outlines, GoRoundEffects) {
    const auto glowing = makeAsset<stage::Material>(Shader::find("Vorko/Particle"));
    const auto withLine = [&](const render_host::Object& object) {
        const auto line = object->add<LineRenderer>();
        line->points = {{-3, 1, 0}, {3, 1, 0}};
        line->setSharedMaterial(glowing);
    };
    const auto withTrail = [&](const render_host::Object& object) {
        const auto trail = object->add<TrailRenderer>();
        trail->setSharedMaterial(glowing);
        // Lays the first point of the trail where the object is now. The move after it then draws
        // the trail out to x = 3.
        trail->step(0);
        object->setPosition({3, 1, 0});
    };
    const auto withParticles = [&](const render_host::Object& object) {
        const auto system = object->add<ParticleSystem>();
        // No speed, no rate and a single particle emitted by hand: it stays where it is, and all
        // counts see the same picture.
        system->main.startSpeed = 0;
        system->main.startSize[0] = 2;
        system->emission.rateOverTime = 0;
        system->object()->component<ParticleRenderer>()->setSharedMaterial(glowing);
        system->emit(1);
    };
    const auto withParticlesBelow = [&](const render_host::Object& object) { // as older effects have them
        // Here the particles belong to a child while the registered object has just the block, so
        // the line has to look below the object it is given.
        object->add<render_host::MaterialBlockComponent>()->areParticles = true;
        withParticles(newObject("particles", object));
    };
    const std::function<void(const render_host::Object&)> effects[] = {withLine, withTrail, withParticles,
                                                                       withParticlesBelow};
    int id = 0;
    for (const auto& add : effects) {
        // This also raises id, from which the object gets its number two lines on. Without the
        // trace all effects would be registered as 0.
        SCOPED_TRACE(++id);
        const auto object = newObject("effect");
        add(object);
        render_host::addRenderObject({.sandboxId = id, .gameObject = object});
        EXPECT_GT(count(white), 100);
        call.showSelectionOutline(nullptr, id, record(red), 3, true, true, false);
        EXPECT_GT(count(red), 20) << "of a game";
        call.hideSelectionOutline(nullptr, id);
        settings::runtimeValue().isSeparating = true;
        call.showSelectionOutline(nullptr, id, {}, 0, true, true, true);
        EXPECT_GT(count(blue), 20) << "of an editor";
        // Released without hiding the line first: it has to end with its object.
        call.releaseObject(nullptr, {}, id);
        EXPECT_EQ(count(blue), 0);
        // The reference is empty if the release has destroyed the object already.
        if (object) stage::destroy(object);
        // Otherwise the next effect would begin with an editor's settings, and its first line is
        // to be one of a game.
        settings::runtimeValue().isSeparating = false;
    }
}

TEST_F(Outlines, GoAwayWithEffects) {
    const auto object = newObject("beam");
    const auto line = object->add<LineRenderer>();
    line->points = {{-3, 1, 0}, {3, 1, 0}};
    line->setSharedMaterial(makeAsset<stage::Material>(Shader::find("Vorko/Particle")));
    render_host::addRenderObject({.sandboxId = 1, .gameObject = object});
    picture();
    call.showSelectionOutline(nullptr, 1, record(red), 3, true, true, false);
    EXPECT_GT(count(red), 20);
    // The effect lives on and its line is still asked for, but nothing of it is in view. A line
    // made from former points would stay in the picture.
    for (Vector3& point : line->points) point.y += 100;
    EXPECT_EQ(count(red), 0);
    call.releaseObject(nullptr, {}, 1);
}

TEST_F(Outlines, LeaveOutCanvases) {
    startUi(app);
    const auto sign = newObject("sign");
    sign->add<Canvas>()->setMode(CanvasMode::world);
    const auto image = makeImage(sign);
    image->rect().setSizeDelta({3, 3});
    image->object()->setPosition({0, 1, 0});
    render_host::addRenderObject({.sandboxId = 1, .gameObject = sign});
    // Shows that the sign is in view. Without this, finding no blue below would prove nothing.
    EXPECT_GT(count(white), 100);
    settings::runtimeValue().isSeparating = true;
    call.showSelectionOutline(nullptr, 1, {}, 0, true, true, true);
    for (const LightShadows shadows : {LightShadows::none, LightShadows::hard}) {
        sun->shadows = shadows;
        EXPECT_EQ(count(blue), 0);
    }
    call.releaseObject(nullptr, {}, 1);
}

// Two things fill the picture: all that is blue is the line between them.
TEST_F(Outlines, AreAsWideOnFinerScreens) {
    World world(engine);
    std::vector<const Thing*> things;
    // Each wall is 10 wide, so they meet at x = 0, and their outer edges lie beyond the narrow
    // picture.
    for (const float x : {-5.f, 5.f})
        things.push_back(&world.shape(kShapeBox, "wall", white).at({x, 0, 0}).size({10, 40, 1}));
    world.show();
    settings::runtimeValue().isSeparating = true;
    for (const Thing* thing : things) call.showSelectionOutline(nullptr, thing->id(), {}, 0, true, true, true);
    const auto blueOn = [&](int times) {
        camera->target = makeAsset<RenderTarget>(32 * times, 720 * times, 24);
        return count(blue);
    };
    const int usual = blueOn(1);
    EXPECT_GT(usual, 700);
    EXPECT_NEAR(blueOn(2), 4 * usual, usual / 2);
    world.release();
}

TEST_F(Outlines, ShowWhatAnEditorHasChosen) {
    const auto choose = [this](int id) { call.showSelectionOutline(nullptr, id, {}, 0, true, true, true); };
    World world(engine);
    std::vector<const Thing*> things;
    // The boxes overlap in the picture, one behind the other, so the second adds a line across the
    // first and not just a longer one round both.
    for (int i = 0; i < 2; ++i)
        things.push_back(&world.shape(kShapeBox, "box", white).at({float(i), 1, float(i)}).size({4, 2, 1}));
    world.show();
    const auto plain = picture();
    choose(things[0]->id());
    EXPECT_EQ(difference(plain, picture()), 0) << "a game runs";
    // The thing is not chosen again: the earlier choice was kept while it was hidden, and shows as
    // soon as the editor counts.
    settings::runtimeValue().isSeparating = true;
    const int one = count(blue);
    EXPECT_GT(one, 20);
    choose(things[1]->id());
    EXPECT_GT(count(blue), one) << "a line between them, too";
    call.hideSelectionOutline(nullptr, things[1]->id());
    EXPECT_EQ(count(blue), one);

    // Copied now, because the things end with their world in the next line.
    const int id = things[0]->id();
    world.release();
    EXPECT_EQ(count(blue), 0);

    for (const bool before : {true, false}) { // whether it is chosen before it is there
        World next(engine);
        auto& thing = next.shape(kShapeBox, "box", white).size({4, 2, 1});
        if (before) choose(id);
        next.show();
        ASSERT_EQ(thing.id(), id) << "of one that has ended";
        // In the first round the choice waits for a thing that is yet to come. In the second, the
        // choice made for the former thing of that id must have ended with it.
        EXPECT_EQ(count(blue) > 20, before);
        if (!before) choose(id);
        EXPECT_GT(count(blue), 20);
        graphics::editingSoftOutline().Clear();
        EXPECT_EQ(count(blue), 0);
        call.hideSelectionOutline(nullptr, id);
        choose(id);
        EXPECT_GT(count(blue), 20);
        next.release();
    }
}

} // namespace
