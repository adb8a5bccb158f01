// A hall whose floor and treasures mirror it, in the last sun. The player looks at it through one lens after another.
#include "native/engine/builders/hand.h"
#include "native/engine/builders/lenses.h"
#include "native/engine/builders/page_controls.h"
#include "native/engine/builders/reflections.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

using enum ePrimitiveShape;
using Effect = ePostProcessingType;

// Builds a hall with four treasures on pedestals, then keeps changing the lens through which the
// camera sees it. build and treasures place what stands still; mirrorHall adds reflections, lights
// and camera and sets the function that runs in each step. That function and the Next button share
// one Pane: clock and button only raise its wanted count, and the step compares the count with
// what is shown, lists the lenses afresh and hands one to the viewfinder. The name on the pane
// follows the same change.
constexpr Color marble = rgb(0xe9e2d4), gold = rgb(0xf3c266), wine = rgb(0x8e2f3b), teal = rgb(0x1f6f74),
                night = rgb(0x262433), silver = rgb(0xf4f5f7), copper = rgb(0xe08a5e);
// Width, height and length. With start at -10 the hall runs to z 16 and has its middle at z 3.
constexpr Vector3 hall{12, 6, 26};
constexpr float start = -10; // where the hall begins; it is open at its far end

Thing& polished(Thing& thing, float smoothness, bool metal) {
    return thing.look("_Smoothness", smoothness).look("_Metallic", metal ? 1.f : 0.f);
}

void build(World& world) {
    const Color dark = rgb(0x39343f);
    std::vector<Color> squares;
    // Whole-number division makes four squares of 16 pixels. i / 16 is odd in the right half of a
    // row, i / 512 is 1 in the lower 16 rows: pixel 0 gives 0, marble; 16 gives 1, dark; 512 gives
    // 32 + 1, dark; 528 gives 33 + 1, marble again.
    for (int i = 0; i < 32 * 32; ++i) squares.push_back((i / 16 + i / (32 * 16)) % 2 ? dark : marble);
    const auto& tiles = world.texture(painted(32, squares));
    const float middle = start + hall.z / 2;
    // Half a unit thick with its centre at -0.25, so the upper face lies at y 0, from which all
    // heights in the hall are measured.
    polished(world.shape(kShapeBox, "floor", Color::white), 0.9f, false)
        .at({0, -0.25f, middle})
        .size({hall.x, 0.5f, hall.z})
        .look("_MainTex", tiles)
        .look("_UVSpaceType", 2)
        .look("_UVParams", stage::Vector4{0.5f, 0.5f, 0, 1});
    world.shape(kShapeBox, "ceiling", marble).at({0, hall.y + 0.25f, middle}).size({hall.x, 0.5f, hall.z});
    world.shape(kShapeBox, "back", teal).at({0, hall.y / 2, start}).size({hall.x, hall.y, 0.3f});
    for (const float side : {-1.f, 1.f}) {
        const Color paint = side < 0 ? wine : teal;
        world.shape(kShapeBox, "wall", paint).at({side * hall.x / 2, hall.y / 2, middle}).size({0.3f, hall.y, hall.z});
        world.shape(kShapeBox, "frieze", gold)
            .at({side * (hall.x / 2 - 0.25f), hall.y - 0.5f, middle})
            .size({0.3f, 0.35f, hall.z});
        // Six columns on each side, at z -6.5 to 15.5, the last one just inside the open end at
        // 16.
        for (int i = 0; i < 6; ++i) {
            const Vector3 foot{side * 4.3f, 0, start + 3.5f + float(i) * 4.4f};
            // y is the height of the part's centre. The parts overlap or touch so that no gap
            // shows: the plinth ends at 0.4 and the column begins at 0.35, the upper ring reaches
            // 5.3, where the capital begins, and the capital ends at the ceiling, 6.
            const auto part = [&](const char* name, ePrimitiveShape shape, float y, Vector3 size,
                                  Color color) -> Thing& {
                return world.shape(shape, name, color).at(foot + Vector3{0, y, 0}).size(size);
            };
            part("plinth", kShapeBox, 0.2f, {1, 0.4f, 1}, marble);
            polished(part("column", kShapeCylinder, 2.8f, {0.62f, 4.9f, 0.62f}, marble), 0.6f, false);
            polished(part("ring", kShapeCylinder, 0.5f, {0.8f, 0.2f, 0.8f}, gold), 0.8f, true);
            polished(part("ring", kShapeCylinder, 5.2f, {0.8f, 0.2f, 0.8f}, gold), 0.8f, true);
            part("capital", kShapeBox, 5.65f, {1.1f, 0.7f, 1.1f}, marble);
            // Pictures hang 2.2 behind their column, halfway to the next. Behind the last one that
            // would be z 17.7, outside the hall.
            if (i == 5) continue;
            world.shape(kShapeBox, "picture", side < 0 ? gold : copper)
                .at({side * (hall.x / 2 - 0.2f), 2.9f, foot.z + 2.2f})
                .size({0.12f, 2.4f, 1.7f});
            // The canvas sits 0.04 nearer to the room than its frame, or the frame would cover it,
            // and is 0.3 smaller both ways, which leaves a rim of 0.15. Hues run from 0.04 to 0.84
            // and differ by 0.12 between facing pictures.
            world.shape(kShapeBox, "canvas", stage::fromHsv({float(i) * 0.17f + side * 0.06f + 0.1f, 0.5f, 0.75f}))
                .at({side * (hall.x / 2 - 0.24f), 2.9f, foot.z + 2.2f})
                .size({0.12f, 2.1f, 1.4f});
        }
    }
}

void treasures(World& world) {
    const auto& cup = world.mesh({{turnedShape({{0, 1.5f},
                                                {0.02f, 1.05f},
                                                {0.5f, 1.5f},
                                                {0.56f, 1.5f},
                                                {0.44f, 1},
                                                {0.12f, 0.72f},
                                                {0.08f, 0.4f},
                                                {0.16f, 0.25f},
                                                {0.4f, 0.1f},
                                                {0.42f, 0}},
                                               40)},
                                  {}});
    // Puts up a pedestal one high as a side effect and returns the middle of its top, so a
    // treasure needs only its own lift added.
    const auto stand = [&](Vector3 at) {
        world.shape(kShapeBox, "pedestal", night).at(at + Vector3{0, 0.5f, 0}).size({1.1f, 1, 1.1f});
        return at + Vector3{0, 1, 0};
    };
    // Lifted by half its height, as its place is its centre: the ball rests on the pedestal at y 1
    // with its centre at 1.75, the height the camera looks at. Pearl and spire follow the same
    // rule; the cup needs no lift, since its outline ends at height 0.
    polished(world.shape(kShapeSphere, "mirror ball", silver), 1, true)
        .at(stand({-1.9f, 0, -2.2f}) + Vector3{0, 0.75f, 0})
        .size({1.5f, 1.5f, 1.5f});
    polished(world.instance(cup, "cup", gold), 0.85f, true).at(stand({1.9f, 0, -2.2f}));
    polished(world.shape(kShapeSphere, "pearl", rgb(0x14121c)), 1, false)
        .at(stand({1.7f, 0, 2.6f}) + Vector3{0, 0.65f, 0})
        .size({1.3f, 1.3f, 1.3f});
    polished(world.shape(kShapeCone, "spire", copper), 0.7f, true)
        .at(stand({-1.7f, 0, 2.6f}) + Vector3{0, 0.8f, 0})
        .size({1, 1.6f, 1});
}

// Cracks between crystals, on a veil of white.
Texture ice() {
    constexpr unsigned side = 128, cells = 9;
    std::vector<Color> colors;
    for (unsigned i = 0; i < side * side; ++i) {
        // Measured in cells, not pixels: x and y run from 0 to just under 9, and their whole part
        // names the cell.
        const float x = float(i % side) * cells / side, y = float(i / side) * cells / side;
        // 9 is only a start larger than any distance met here; a point in the neighbouring cells
        // is less than 3 away.
        float nearest = 9, next = 9;
        // These nine are the cell itself and its eight neighbours, and have nothing to do with the
        // constant cells.
        for (int cell = 0; cell < 9; ++cell) {
            const float left = std::floor(x) + float(cell % 3) - 1, low = std::floor(y) + float(cell / 3) - 1;
            // Gives each cell a fixed number from 0 up to 1, one seed for each direction. Cells
            // outside the picture borrow the number of the opposite edge: -1 becomes 8 and 9
            // becomes 0. Adding cells first keeps fmod from a negative remainder.
            const auto by = [&](float seed) { // the same on both sides of the picture
                const float number =
                    std::sin(std::fmod(left + cells, cells) * 127.1f * seed + std::fmod(low + cells, cells) * 311.7f) *
                    4375;
                return number - std::floor(number);
            };
            const float away = std::hypot(x - left - by(1), y - low - by(2));
            // next has to be worked out while nearest still holds the old value. With nearest 0.5,
            // next 0.8 and a new distance of 0.3, next becomes 0.5 and then nearest 0.3; the other
            // way round both would be 0.3, which reads as a crack.
            next = std::min(next, std::max(nearest, away));
            nearest = std::min(nearest, away);
        }
        // Brightest where two points are equally far: a gap of 0 gives 1, a gap of 0.1 about 0.41,
        // a gap of 0.5 about 0.01.
        const float crack = std::exp((nearest - next) * 9),
                    veil = 0.35f + 0.25f * noise(x * 5, y * 5) + 0.15f * nearest;
        colors.push_back(Color::white * std::min(1.f, veil + 0.4f * crack));
    }
    return picture(side, colors);
}

Texture ripples() {
    constexpr unsigned side = 64;
    std::vector<Color> colors;
    for (unsigned i = 0; i < side * side; ++i) {
        // 64 pixels make one full turn. The factors of x and y in the sines below are whole
        // numbers, so the pattern meets itself at the edges; any fraction would leave a seam.
        const float turn = 2 * stage::pi / side, x = float(i % side) * turn, y = float(i / side) * turn;
        colors.push_back(
            {0.5f + 0.5f * std::sin(2 * x + std::sin(3 * y)), 0.5f + 0.5f * std::sin(3 * y - std::sin(x)), 0.5f});
    }
    return picture(side, colors);
}

// Writes three numbers and leaves a fourth, if there is one, as it was.
void tint(float* color, Color to) { std::tie(color[0], color[1], color[2]) = std::tie(to.r, to.g, to.b); }

struct NamedLens {
    const char* name;
    Lens lens;
};

// Those of which the phone shows something. Textures have their numbers once they are shown.
std::vector<NamedLens> lenses(const Viewfinder& viewfinder, int ice, int ripples) {
    std::vector<NamedLens> all;
    // fill gets the new entry at once and must not keep the reference, as the next add may move
    // the whole list.
    const auto add = [&](const char* name, auto fill) { fill(all.emplace_back(NamedLens{name, {}}).lens); };
    add("Sunbeams", [](Lens& lens) {
        auto& data = lens.with(Effect::kLightShaft);
        data.lightShaft_bloomScale = 1;
        data.lightShaft_bloomRadius = 0.9f;
        data.lightShaft_bloomThreshold = 0.4f;
        tint(data.lightShaft_bloomTint, rgb(0xffd9a0));
        data.lightShaft_occlusionDepthRange = 30;
        data.lightShaft_occlusionMaskDarkness = 0.75f;
        data.lightShaft_resolution = int(eLightShaftTexScale::Two);
        data.lightShaft_blurCount = int(eLightShaftBlurCount::Two);
        // The radius and the lines after it go through data, taken before this second call. That
        // works because one record holds the fields of all effects of a lens.
        lens.with(Effect::kAO).ambientOcclusion_intensity = 1;
        data.ambientOcclusion_radius = 0.9f;
        data.ambientOcclusion_fallOff = 1;
        data.ambientOcclusion_quality = int(eQuality::kHigh);
    });
    add("Portrait", [](Lens& lens) {
        auto& data = lens.with(Effect::kDepthOfField);
        data.depthOfField_dofMode = int(eDofMode::kBokeh);
        // Fixed, and near the front pair of treasures, which stand 6.4 beyond the camera's first
        // place. It does not follow when the player moves.
        data.depthOfField_focusDistance = 6.2f;
        data.depthOfField_focalLength = 85;
        data.depthOfField_aperture = 1.4f;
        data.depthOfField_bladeCount = 6;
    });
    // ice is the texture's number here; the parameter hides the function of that name.
    add("Frost", [=](Lens& lens) {
        auto& data = lens.with(Effect::kIce);
        data.ice_radius = 0.6f;
        data.ice_distortIntensity = 1;
        data.ice_iceTexture = ice;
    });
    add("Under water", [=](Lens& lens) {
        auto& data = lens.with(Effect::kWater);
        data.water_radius = 1;
        data.water_distortIntensity = 0.7f;
        data.water_waterSpeed = 1;
        tint(data.water_waterColor, rgb(0x2c8fa0));
        data.water_waterColorIntensity = 0.85f;
        data.water_waterColorRadius = 1;
        data.water_waterTexture = ripples;
    });
    add("Old film", [](Lens& lens) {
        auto& data = lens.with(Effect::kColorGrading);
        data.colorGrading_saturation = -85;
        data.colorGrading_contrast = 20;
        tint(data.colorGrading_colorFilter, rgb(0xffe6bf)); // sepia
        lens.with(Effect::kGrain).grain_intensity = 0.4f;
        data.grain_size = 2;
        data.grain_lumcontribution = 0.5f;
        lens.with(Effect::kVignette).vignette_intensity = 1.1f;
    });
    add("Dream", [](Lens& lens) {
        auto& data = lens.with(Effect::kBloom);
        data.bloom_intensity = 0.9f;
        data.bloom_threshold = 0.55f;
        data.bloom_softKnee = 0.8f;
        data.bloom_clamp = 60;
        data.bloom_size = 8;
        tint(data.bloom_color, rgb(0xffd0e0));
        lens.with(Effect::kGaussianBlur).gaussionBlur_intensity = 0.12f;
    });
    add("Full speed", [](Lens& lens) {
        auto& data = lens.with(Effect::kRadialBlur);
        data.radialBlur_radius = 0.12f;
        data.radialBlur_sample = 12;
        data.radialBlur_center[0] = data.radialBlur_center[1] = 0.5f;
        lens.with(Effect::kChromaticAberration).chromaticAberration_intensity = 0.7f;
    });
    add("Broken line", [](Lens& lens) {
        auto& data = lens.with(Effect::kGlitch);
        data.glitch_speed = 1;
        data.glitch_offset = 0.25f;
        data.glitch_fade = 1;
        data.glitch_rgbSplit_Intensity = 1;
    });
    // left counts the lenses taken out, not those that remain. The plain lens is added only
    // afterwards, so it is never sifted out and the list is never empty, which the remainder in
    // mirrorHall relies on.
    const auto left = std::erase_if(all, [&](const NamedLens& named) { return !viewfinder.shows(named.lens); });
    add(left ? "More in Medium quality" : "Plain glass", [](Lens&) {});
    return all;
}

// What the player chooses lenses with: a pane of ground glass, which shows the hall behind it.
struct Pane {
    // Null until show has built the pane; the step reads this as the sign that it still has to be
    // built.
    Thing* name = nullptr;
    // Only ever grows; the remainder by the number of lenses is taken when one is picked.
    int wanted = 0;
};
void show(const Pages& pages, const std::shared_ptr<Pane>& pane, const Viewfinder& viewfinder) {
    constexpr Vector2 middle{0, -296}, size{420, 56}, screen{1280, 720};
    // From places counted from the screen's middle to places counted from its corner: 0 - 210 +
    // 640 = 430 and -296 - 28 + 360 = 36. Divided by the screen's size this picks the part of the
    // blurred picture that lies behind the pane.
    const Vector2 corner = middle - size / 2 + screen / 2;
    viewfinder.blurScreen(2);
    World& world = pages.world;
    auto& canvas = pages.canvas("pages", eCanvasRenderMode::kScreenSpaceOverlay);
    auto& bar = pages.panel("pane", middle, size, Color::white, size.y / 2).on(canvas);
    bar.with(kType_sVorkoUIMaskComponent, {{"__enabled", true}, {"__showMaskGraphic", true}});
    world.vorkoWidget("glass", {}, size)
        .on(bar)
        .with(kType_sVorkoUIRawImageComponent,
              {{"__renderTexture", viewfinder.blurredScreen()},
               {"__texture", -1},
               {"__uvRect", sVector4{corner.x / screen.x, corner.y / screen.y, size.x / screen.x, size.y / screen.y}},
               {"__color", record(rgb(0xc8c4d4))}});
    pane->name = &pages.text("", {-45, 0}, {270, 40}, 22, Color::white).on(bar);
    // Only counts. The lens changes in the next step, so button and clock share one way through
    // the code.
    button(pages, "Next", {152, 0}, {100, 40}, wine, [=] { ++pane->wanted; }).on(bar);
    world.showLate(canvas);
}

} // namespace

void mirrorHall(World& world) {
    build(world);
    treasures(world);
    const auto reflections = std::make_shared<Reflections>(world, Vector3{0, 2.6f, start + hall.z / 2}, hall);
    const auto viewfinder = std::make_shared<Viewfinder>(world);
    const auto &frozen = world.texture(ice()), &wet = world.texture(ripples());

    const Pages pages{world};
    const auto pane = std::make_shared<Pane>();

    world.air.above = rgb(0x8d88a0);
    world.air.around = rgb(0x8a7f86);
    world.air.below = rgb(0x6b5a52);
    clearSky(world, rgb(0x5f78b8), rgb(0xffc98f));
    // The hall's longest diagonal is about 29, so fog begins well beyond everything in it.
    world.air.fogStart = 60;
    world.air.fogEnd = 200;
    // Turned by 186 degrees, the light comes in low through the open end, towards the viewer.
    world.sun(rgb(0xffc58a), 1.7f).turned({5, 186, 0});
    for (const float z : {-6.f, 3.f}) world.light(eLightType::kPoint, "lamp", rgb(0xffdcb0), 5, 9).at({0, 5, z});
    // Plinths reach in to 3.8 and capitals to 3.75, so the camera stays just clear of both.
    constexpr float columns = 3.7f; // between which one looks round
    // The outermost corner of a pedestal is about 3.9 from the middle, less than the nearest
    // distance of 4.2, so the view can go round without entering one.
    Hand(world, world.camera().at({0, 2.1f, -8.6f}).facing({0, 1.75f, 0}))
        .turns({.middle = {0, 1.75f, 0},
                .nearest = 4.2f, // behind the treasures
                .farthest = 14,
                .lowest = -5,
                .highest = 40,
                .walls = {.inside = stage::Bounds::between({-columns, 0, start}, {columns, hall.y, start + hall.z})}});

    // The next lens comes by itself, too, but later once the player has chosen one.
    constexpr float patience = 2.5f, choice = 10;
    // In the first call shown is -1: the reflections are baked and the first lens is set, still
    // without a name. From then on shown is never negative at the start of a step, so the baking
    // is not repeated.
    world.eachStep = [=, &frozen, &wet, shown = -1, until = patience](float seconds) mutable {
        if (shown < 0) reflections->bake();
        const bool drawn = seconds > 0.1f;
        if (drawn && !pane->name) {
            show(pages, pane, *viewfinder);
            // Any negative number differs from wanted, so the change below runs again for the same
            // lens and this time writes its name.
            shown = -2; // the pane has no name yet
        }
        // True in every step before the time is up, but it matters only if wanted has changed,
        // which then can only be the button's doing. A tap at second 4 keeps its lens until 14;
        // the one that follows by itself stays 2.5 seconds.
        const bool chosen = shown >= 0 && seconds < until;
        if (seconds >= until) ++pane->wanted;
        if (pane->wanted == shown) return;
        shown = pane->wanted;
        until = seconds + (chosen ? choice : patience);
        // Built anew for each change, as the textures' numbers may not exist at first and the
        // viewfinder's answers decide how long the list is.
        const auto all = lenses(*viewfinder, frozen.id, wet.id);
        // With all eight lenses and the plain one the list has nine entries, so count 9 starts
        // again at the first.
        const auto& [title, lens] = all[std::size_t(shown) % all.size()];
        viewfinder->look(lens);
        if (pane->name) pages.write(*pane->name, title);
    };
}

} // namespace standin
