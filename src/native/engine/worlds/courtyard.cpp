// A courtyard to be heard: the player walks along a brook up to a fountain, a minstrel plays until a herald calls two
// knights to fight, and goes on where he stopped; then the lamps are lit, one click after the other. The player may
// turn off what he does not want to hear.
#include "audio/controller/sound_static.h"
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/page_controls.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;
using Do = audio::BGMControllCommand;
using When = audio::BGMControlCommandCondition;
using Track = audio::BGMTrackIndex;

constexpr Color sand = rgb(0xe8cda2), light = rgb(0xf6e6c8), dark = rgb(0x5b4a42), tile = rgb(0xb9583f),
                stone = rgb(0xcdbb9d), leaves = rgb(0x6f8f4a), water = rgb(0x7cc3cf), steel = rgb(0xaab4c0),
                red = rgb(0xb8323c), blue = rgb(0x2f6f9a), gold = rgb(0xf0b64a), skin = rgb(0xedc09a),
                glow = rgb(0xffd27a);

// What happens, in seconds. The knights fight again and again.
constexpr float arrives = 5.5f, called = 5.7f, stepsEvery = 0.5f, fights = 6.5f, fightLasts = 4, fightsAgain = 24,
                lit = 12;

// The two overloads differ in what starts the commands: a condition known to the sound controller
// here, or a named event below, which world.fire sends. The commands are taken by value and moved
// into the result.
AudioCommandEvent when(When condition, std::vector<AudioCommand> commands) {
    return {.condition = int(condition), .customEventName = nullptr, .commands = std::move(commands)};
}
AudioCommandEvent when(Text event, std::vector<AudioCommand> commands) {
    return {.condition = int(When::OnCustomEvent), .customEventName = event, .commands = std::move(commands)};
}
AudioCommand play(Text sound, Track track) { return {int(Do::PlayBGM), sound, int(track)}; }

// An opening with a round top, in a wall that looks at the court.
void arch(World& world, const Thing& wall, float x, float width, float height) {
    // The box ends where the round top has its middle, so both together reach exactly the given
    // height. An arch 1.7 wide and 3.2 high has a box of 2.35 and a circle of radius 0.85 around
    // that height.
    world.shape(kShapeBox, "opening", dark)
        .on(wall)
        .at({x, (height - width / 2) / 2, 0})
        .size({width, height - width / 2, 0.1f});
    // Turned by 90 degrees, the cylinder shows its flat end to the court, and its 0.1 becomes the
    // depth, equal to that of the box.
    world.shape(kShapeCylinder, "top", dark)
        .on(wall)
        .at({x, height - width / 2, 0})
        .size({width, 0.1f, width})
        .turned({90, 0, 0});
}

// The front looks along the negative z axis of the group, so the turn must point that side at the
// court. The bricks begin at 0.05 behind the origin, and openings, ledge and columns stand out
// before them. The group is returned so that a caller can change the wall as a whole.
Thing& wall(World& world, Vector3 place, float turn, float width, const Resource& bricks) {
    auto& wall = world.group("wall").at(place).turned({0, turn, 0});
    world.shape(kShapeBox, "bricks", Color::white)
        .on(wall)
        .at({0, 3, 0.55f})
        .size({width, 6, 1})
        .look("_MainTex", bricks)
        .look("_UVSpaceType", 2)
        .look("_UVParams", stage::Vector4{0.35f, 0.35f, 0, 1});
    world.shape(kShapeBox, "ledge", light).on(wall).at({0, 3.75f, 0}).size({width, 0.2f, 0.3f});
    world.shape(kShapeWedge, "roof", tile).on(wall).at({0, 6.5f, 0.2f}).size({width + 0.6f, 1, 2.2f});
    // The division is cut to a whole number: 21 gives 8 arches, 18 gives 6 and 6.5 gives 2. A wall
    // narrower than 2.6 gets none.
    const int arches = int(width / 2.6f);
    for (int i = 0; i < arches; ++i) {
        // Centres the row on the wall. With 8 arches x runs from -9.1 to 9.1 in steps of 2.6, and
        // each column stands 1.3 further, half way to the next arch.
        const float x = (float(i) - float(arches - 1) / 2) * 2.6f;
        arch(world, wall, x, 1.7f, 3.2f);
        world.shape(kShapeCylinder, "column", light).on(wall).at({x + 1.3f, 1.6f, -0.1f}).size({0.34f, 3.2f, 0.34f});
        world.shape(kShapeBox, "window", dark).on(wall).at({x, 4.9f, 0.03f}).size({0.6f, 1, 0.1f});
        world.shape(kShapeBox, "sill", light).on(wall).at({x, 4.35f, 0}).size({0.8f, 0.12f, 0.25f});
    }
    return wall;
}

// The feet are at the origin of the group and the face looks along negative z: the hair sits a
// little higher and further back than the head, which leaves the face free. Whatever is held in
// front needs a negative z.
Thing& person(World& world, std::string name, Color coat, Color hair) {
    auto& person = world.group(std::move(name));
    world.shape(kShapeCone, "coat", coat).on(person).at({0, 0.7f, 0}).size({0.85f, 1.4f, 0.85f});
    world.shape(kShapeSphere, "head", skin).on(person).at({0, 1.45f, 0}).size({0.44f, 0.48f, 0.44f});
    world.shape(kShapeSphere, "hair", hair).on(person).at({0, 1.53f, 0.05f}).size({0.5f, 0.44f, 0.48f});
    return person;
}

// In its stone bed, from the fountain out into the street. Its sources are alike: one hears the nearest of them.
void brook(World& world) {
    constexpr float x = -1.25f, from = 0.35f, to = -16, wide = 0.5f;
    // Lays a bar flat on the ground along the whole brook. Size is its width and height, and half
    // the height lifts it so that its underside is at 0.
    const auto bar = [&](const char* name, float at, Color color, Vector2 size) -> Thing& {
        return world.shape(kShapeBox, name, color)
            .at({x + at, size.y / 2, (from + to) / 2})
            .size({size.x, size.y, from - to});
    };
    bar("brook", 0, water, {wide, 0.05f}).look("_Smoothness", 0.85f);
    // The sides are halves, so a kerb is centred 0.33 from the middle of the brook. Less half its
    // own width that is 0.25, just the edge of the water.
    for (const float side : {-0.5f, 0.5f}) bar("kerb", side * (wide + 0.16f), stone, {0.16f, 0.1f});
    // One source for each metre, from 0.35 down to -15.65, which makes 17.
    for (float z = from; z > to; z -= 1)
        world
            .sound("brook",
                   {when(When::ObjectStart, {{int(Do::SetClosetGameObject),
                                              "SetObject brook;ClosetGOTag brook;ClosetType closet;PrefabKey brook;",
                                              int(Track::Default)}})})
            .at({x, 0, z});
}

// What the player chooses here holds for other games, too.
void soundSwitches(World& world) {
    const Pages pages{world};
    auto& screen = pages.screen();
    float y = -40;
    for (const auto& [text, group] :
         {std::pair{"Music", "vca:/Music"}, {"Effects", "vca:/SFX"}, {"Voices", "vca:/Voice"}}) {
        Control& engine = world.engine();
        // A player who has never chosen has no stored value, and then the toggle starts switched
        // on.
        const Value chosen = engine.get(nullptr, group);
        // The handler outlives this loop. It holds a reference to the engine itself and its own
        // copy of the group, which points to a literal.
        from({1, 1}, toggle(pages, text, {-70, y}, {100, 34}, tile, chosen.none() || chosen.as<bool>(), nullptr,
                            [&engine, group](bool on) {
                                // Both calls are needed: the first stores the choice, which is
                                // read above when the toggles are built again, and the second
                                // changes the volume at once.
                                engine.set(nullptr, group, on);
                                engine.callbacks().sMirelRenderApi.setAudioVcaVolume(nullptr, group, on ? 1 : 0);
                            }))
            .on(screen);
        y -= 44;
    }
}

// Refers to things that belong to the world. A copy, such as the one kept by eachStep, still moves
// the same knight.
struct Knight {
    Thing &body, &sword;
};
// A person whose hair, in steel, serves as a helmet. The knight gets no place here; eachStep sets
// it on every step.
Knight knight(World& world, Color color) {
    auto& body = person(world, "knight", color, steel);
    world.shape(kShapeCone, "plume", color).on(body).at({0, 1.95f, 0.05f}).size({0.18f, 0.5f, 0.18f});
    world.shape(kShapeCylinder, "shield", gold)
        .on(body)
        .at({-0.42f, 0.85f, -0.3f})
        .size({0.7f, 0.08f, 0.7f})
        .turned({90, 0, 0});
    world.shape(kShapeCylinder, "badge", color)
        .on(body)
        .at({-0.42f, 0.85f, -0.33f})
        .size({0.45f, 0.08f, 0.45f})
        .turned({90, 0, 0});
    // The origin of this group is at the hilt and the blade rises from there, so turning the group
    // swings the sword in the hand.
    auto& sword = world.group("sword").on(body).at({0.42f, 0.95f, -0.2f});
    world.shape(kShapeBox, "blade", rgb(0xe8eef4)).on(sword).at({0, 0.62f, 0}).size({0.09f, 1.1f, 0.03f});
    world.shape(kShapeBox, "guard", gold).on(sword).at({0, 0.08f, 0}).size({0.34f, 0.07f, 0.09f});
    return {body, sword};
}

} // namespace

// Builds the whole scene once, then leaves eachStep to move it by the clock. Sounds are tied to
// named events, so the moving part only fires names such as "fight" or "step" and does not handle
// tracks itself. A name fired must match one given to a sound here.
void courtyard(World& world) {
    world.bank("Courtyard");
    const auto& paving = world.texture(bricks(rgb(0xd9c4a0), rgb(0xc0a884), 8, 8, 4));
    const auto& masonry = world.texture(bricks(sand, rgb(0xd2b386), 8, 4, 8));
    // One thick and centred at -0.5, so the ground on which everything stands is at 0.
    world.shape(kShapeBox, "court", Color::white)
        .at({0, -0.5f, 0})
        .size({60, 1, 60})
        .look("_MainTex", paving)
        .look("_UVSpaceType", 2)
        .look("_UVParams", stage::Vector4{0.4f, 0.4f, 0, 1});
    wall(world, {0, 0, 9}, 0, 21, masonry);
    wall(world, {-10, 0, 0}, -90, 18, masonry);
    wall(world, {10, 0, 0}, 90, 18, masonry);
    // What one sees only after turning round. Its shadow would lie where the player walks in.
    wall(world, {0, 0, -15.5f}, 180, 21, masonry).withoutShadow();
    // These go on where the long side walls end: 6.5 wide around -12.25, they reach from -9 to
    // -15.5, where the wall behind the player stands.
    for (const float side : {-1.f, 1.f}) wall(world, {side * 10, 0, -12.25f}, side * 90, 6.5f, masonry).withoutShadow();
    auto& tower = world.group("tower").at({-6.5f, 0, 13});
    world.shape(kShapeCylinder, "walls", sand).on(tower).at({0, 3.7f, 0}).size({3.6f, 7.4f, 3.6f});
    world.shape(kShapeCone, "roof", tile).on(tower).at({0, 8.6f, 0}).size({4.6f, 2.4f, 4.6f});
    for (const auto& [x, color] : {std::pair{-2.6f, red}, {0.f, gold}, {2.6f, blue}}) {
        world.shape(kShapeBox, "banner", color).at({x + 1.3f, 4.6f, 8.9f}).size({0.8f, 2, 0.06f});
        // Turned upside down, the cone forms the tip of the banner. It overlaps the cloth by 0.05,
        // which leaves no gap.
        world.shape(kShapeCone, "end", color).at({x + 1.3f, 3.4f, 8.9f}).size({0.8f, 0.5f, 0.06f}).turned({0, 0, 180});
    }
    for (const auto& [x, z] : {std::pair{-7.4f, 6.2f}, {7.4f, 6.2f}}) {
        world.shape(kShapeCylinder, "pot", tile).at({x, 0.4f, z}).size({1.1f, 0.8f, 1.1f});
        world.shape(kShapeCylinder, "trunk", dark).at({x, 1.4f, z}).size({0.16f, 1.4f, 0.16f});
        world.shape(kShapeSphere, "crown", leaves).at({x, 2.6f, z}).size({1.7f, 1.8f, 1.7f});
    }

    // It sounds louder from near by.
    auto& fountain = world.group("fountain").at({0, 0, 2.5f});
    // The outline gives pairs of radius and height, from the inside over the rim and down the
    // outside. Eight sides make the basin angular, while the 40 of the bowls look round.
    const auto& basin = world.mesh(
        {{turnedShape({{1.9f, 0.5f}, {1.95f, 0.75f}, {2.3f, 0.75f}, {2.3f, 0.6f}, {2.15f, 0.5f}, {2.15f, 0}}, 8)}, {}});
    const auto& bowls = world.mesh({{turnedShape({{0, 2.5f},
                                                  {0.12f, 2.4f},
                                                  {0.55f, 2.45f},
                                                  {0.3f, 2.2f},
                                                  {0.12f, 2.1f},
                                                  {0.12f, 1.6f},
                                                  {1.1f, 1.65f},
                                                  {0.8f, 1.35f},
                                                  {0.22f, 1.2f},
                                                  {0.3f, 0.4f}},
                                                 40)},
                                    {}});
    world.instance(basin, "basin", stone).on(fountain);
    world.instance(bowls, "bowls", stone).on(fountain);
    // The lower water fills the basin up to 0.55, below the rim at 0.75. The upper one is a thin
    // disc just under the edge of the bowl at 1.65.
    for (const auto& [high, wide] : {std::pair{0.3f, 3.9f}, {1.6f, 1.95f}})
        world.shape(kShapeCylinder, "water", water)
            .on(fountain)
            .at({0, high, 0})
            .size({wide, high > 1 ? 0.06f : 0.5f, wide})
            .look("_Smoothness", 0.85f);
    world.sound("fountain", {when(When::ObjectStart, {play("event:/Courtyard/Fountain", Track::Self)})})
        .on(fountain)
        .at({0, 1, 0});
    // The world owns the drops and the list only points to them. They get their places in
    // eachStep.
    std::vector<Thing*> drops;
    for (int i = 0; i < 48; ++i)
        drops.push_back(&world.shape(kShapeSphere, "drop", rgb(0xe8f8fa)).on(fountain).size({0.08f, 0.12f, 0.08f}));
    brook(world);

    auto& minstrel = person(world, "minstrel", rgb(0x5f8f6a), rgb(0x7a4a2c)).at({-3.1f, 0.25f, 1.2f});
    world.shape(kShapeBox, "bench", dark).at({-3.1f, 0.25f, 1.35f}).size({1.5f, 0.5f, 0.6f});
    world.shape(kShapeCone, "hat", red)
        .on(minstrel)
        .at({0.05f, 1.85f, 0})
        .size({0.5f, 0.45f, 0.5f})
        .turned({0, 0, -14});
    auto& lute = world.group("lute").on(minstrel).at({0.05f, 0.85f, -0.42f}).turned({0, 0, 62});
    world.shape(kShapeSphere, "body", rgb(0xc98a4a)).on(lute).size({0.5f, 0.62f, 0.2f});
    world.shape(kShapeBox, "neck", dark).on(lute).at({0, 0.6f, 0}).size({0.08f, 0.75f, 0.05f});
    // The bass keeps in step with the melody. In the fight one hardly hears the water.
    constexpr const char *duel = "snapshot:/Courtyard/Duel", *solo = "snapshot:/Courtyard/Solo";
    // The fight takes the track of the melody and stops the bass on the other one. On "peace" the
    // melody comes first, since the bass is told to keep in step with what plays on that track.
    // Duel and solo are separate snapshots, so the player may touch the minstrel during a fight
    // and each is still ended by its own event.
    world
        .sound("music", {when(When::ObjectStart, {play("event:/Courtyard/Melody", Track::BGM),
                                                  play("event:/Courtyard/Bass", Track::Other)}),
                         when("fight", {play("event:/Courtyard/Fight", Track::BGM),
                                        {int(Do::StopBGM), nullptr, int(Track::Other)},
                                        {int(Do::StartSnapshot), duel, int(Track::Default)}}),
                         when("hush", {{int(Do::StartSnapshot), solo, int(Track::Default)}}),
                         when("all", {{int(Do::StopSnapshot), solo, int(Track::Default)}}),
                         when("peace", {{int(Do::StopSnapshot), duel, int(Track::Default)},
                                        play("Param event:/Courtyard/Melody;StartFromLastStop 1;", Track::BGM),
                                        play("Param event:/Courtyard/Bass;SyncPlay global.bgmTrack;", Track::Other)})})
        .on(minstrel);

    const Knight one = knight(world, red), other = knight(world, blue);
    // This is the point around which eachStep moves the knights. If they are to fight elsewhere,
    // both places must change.
    world.sound("swords", {once("clash", "event:/Courtyard/Clash")}).at({3.6f, 1, 1.2f});
    world.sound("herald", {once("call", "event:/Courtyard/Herald")}).at({6, 4.9f, 8});

    struct Lamp {
        Thing &flame, &shine;
    };
    // Their order in this list is the order in which they are lit.
    std::vector<Lamp> lamps;
    for (const auto& [x, z] : {std::pair{-4.6f, -1.8f}, {4.8f, -1.8f}, {-4.9f, 6.4f}, {4.9f, 6.4f}}) {
        auto& lamp = world.group("lamp").at({x, 0, z});
        world.shape(kShapeCylinder, "post", dark).on(lamp).at({0, 1.25f, 0}).size({0.12f, 2.5f, 0.12f});
        world.shape(kShapeCone, "hood", dark).on(lamp).at({0, 3, 0}).size({0.6f, 0.25f, 0.6f});
        world.shape(kShapeSphere, "glass", rgb(0xd8d0c0)).on(lamp).at({0, 2.7f, 0}).size({0.34f, 0.42f, 0.34f});
        // Flame and light exist from the start but wait below the court, whose box reaches down to
        // -1. To light the lamp is to lift them. The flame is slightly larger than the glass and
        // then covers it.
        auto& flame = world.shape(kShapeSphere, "flame", glow).on(lamp).at({0, -2, 0}).size({0.4f, 0.48f, 0.4f});
        flame.glows(glow, 1.5f);
        lamps.push_back({flame, world.light(eLightType::kPoint, "shine", glow, 4, 6).on(lamp).at({0, -9, 0})});
    }
    world.sound("lamps", {once("light", "event:/Courtyard/Lamp")}).at({0, 2, 0});

    constexpr Vector3 gate{1.4f, 1.9f, -12.5f}, square{0.3f, 1.9f, -5.5f}, ahead{0.2f, 1.9f, 3};
    // The camera starts exactly at the gate, because eachStep compares its place with that value
    // to see whether the walk may go on.
    auto& player = world.camera().at(gate).facing(ahead);
    world.listener().on(player);
    world.sound("feet", {once("step", "event:/Courtyard/Step")}).on(player);

    soundSwitches(world);
    // Whoever touches the minstrel hears him alone, until he touches him once more. Nobody fights meanwhile.
    const Hand hand(world, player);
    // The box keeps the eye off the scenery: it ends at 0, before the rim of the basin at 0.2, and
    // at -15.2, just before the columns of the rear wall. Going back 12 from the middle leads to
    // -15, still inside.
    hand.turns({.middle = {0.2f, 1.9f, -3}, // before the fountain, where nobody stands
                .nearest = 0.8f,
                .farthest = 12,
                .highest = 30,
                .walls = {.inside = stage::Bounds::between({-4.4f, 0, -15.2f}, {4.4f, 5.8f, 0})}});
    const Bubble bubble(world, hand);
    // Shared, because the touch handler and eachStep each keep their own copies of what they
    // capture and must see the same flag.
    const auto alone = std::make_shared<bool>(false);
    // The minstrel is captured by reference, as a plain copy would not be the figure in the scene.
    hand.touches(minstrel, [=, &world, &minstrel] {
        *alone = !*alone;
        world.fire(*alone ? "hush" : "all");
        bubble.over(minstrel, *alone ? "This one is for you" : "And now all together!");
    });

    clearSky(world, rgb(0x5f8fc4), rgb(0xf6d9b0));
    world.air.fogStart = 30;
    world.air.fogEnd = 200;
    world.air.above = rgb(0x8c98b8);
    world.air.around = rgb(0xb09a86);
    world.air.below = rgb(0x8a6f58);
    world.sun(rgb(0xffd29a), 1.2f).turned({34, 38, 0});

    // Gets the time since the start, not the length of the step. Three values last from one step
    // to the next: where the walk last put the player, the time of the last step, and whether
    // there was fighting then.
    world.eachStep = [=, &world, &player, &minstrel, stands = gate, before = 0.f,
                      fought = false](float seconds) mutable {
        // True in the one step that passes the given moment. The start is left out and the end
        // counted, so a moment is neither missed in a long step nor met twice: from 5.48 to 5.72
        // the call at 5.7 comes once.
        const auto comes = [&](float time) { return before < time && time <= seconds; };
        // The exact comparison works because stands holds the very value set last. As soon as the
        // view is moved elsewhere, the walk and its footsteps end and the place is no longer
        // overwritten.
        if (player.pose().place == stands) { // nobody has turned the view
            // Quick at first and slowing to a halt: after half the time, three quarters of the way
            // are done.
            const float way = std::min(seconds / arrives, 1.f), eased = way * (2 - way);
            // The head is lowest at every multiple of half a second, just when a step sounds. The
            // arrival at 5.5 is such a moment too, so the swaying ends without a jerk.
            const float sway = way < 1 ? 0.05f * std::abs(std::sin(seconds / stepsEvery * stage::pi)) : 0;
            player.at(stands = lerp(gate, square, eased) + Vector3{0, sway, 0}).facing(ahead);
            for (float time = stepsEvery; time < arrives; time += stepsEvery)
                if (comes(time)) world.fire("step");
        }

        // Seconds since the latest fight began. Adding one round keeps the value positive before
        // the first fight: at 0 it is 17.5, at 6.5 it is 0, and at 30.5 it is 0 again.
        const float sinceFight = std::fmod(seconds - fights + fightsAgain, fightsAgain);
        const bool fighting = sinceFight < fightLasts && seconds >= fights && !*alone;
        // Stores the new state and compares it with the old, so an event is fired only on a
        // change. A touch of the minstrel in mid-fight brings "peace" in the next step, and a
        // second touch within the four seconds brings "fight" again.
        if (std::exchange(fought, fighting) != fighting) world.fire(fighting ? "fight" : "peace");
        // A beat lasts half a second, like the time between clashes. The swing is 1 on each whole
        // beat and 0 between; the third power makes the blow short, with only 0.35 left a quarter
        // beat later.
        const float beat = sinceFight / 0.5f,
                    swing = fighting ? std::pow(std::abs(std::cos(beat * stage::pi)), 3.f) : 0;
        for (const auto& [knight, side] : {std::pair{&one, -1.f}, {&other, 1.f}}) {
            const float apart = fighting ? 0.75f + 0.25f * std::sin(beat * stage::pi) : 1.25f;
            // The feet touch the ground on each whole beat. Opposite turns make the two face each
            // other, both still partly towards the player.
            knight->body.at({3.6f + side * apart, fighting ? 0.08f * std::abs(std::sin(beat * stage::pi)) : 0, 1.2f})
                .turned({0, side * 66, 0});
            knight->sword.turned({-70 * swing, 0, 8});
        }
        // Calls fall at 5.7, 29.7 and so on, 0.8 before each fight. The loop starts from the first
        // call each time, but comes lets only a new one through.
        for (float call = called; call <= seconds; call += fightsAgain)
            if (comes(call) && !*alone) world.fire("call");
        for (float start = fights; start <= seconds; start += fightsAgain) {
            // Seven clashes in each fight, from half a second after its start to 3.5; the end
            // itself is left out.
            for (float time = start + 0.5f; time < start + fightLasts; time += 0.5f)
                if (comes(time) && fighting) world.fire("clash");
        }
        for (std::size_t i = 0; i < lamps.size(); ++i) {
            // The lamps follow at 12, 12.4, 12.8 and 13.2. Each is lifted in one step only and
            // then stays lit.
            if (!comes(lit + 0.4f * float(i))) continue;
            world.fire("light");
            lamps[i].flame.at({0, 2.7f, 0});
            lamps[i].shine.at({0, 2.5f, -0.4f});
        }

        minstrel.turned({0, -20 + 4 * std::sin(seconds * 1.6f), fighting ? 0 : 3 * std::sin(seconds * 3.1f)});
        for (std::size_t i = 0; i < drops.size(); ++i) {
            // Time runs from 0 to 1 for each drop and starts again. The share of the index spreads
            // the 48 evenly over the flight, and 2.4 radians between neighbours scatter them
            // around the fountain.
            const float time = std::fmod(seconds * 0.9f + float(i) / float(drops.size()), 1.f), turn = float(i) * 2.4f;
            const float out = 0.05f + time * 1.4f;
            // A throw from the top of the bowls at 2.5: highest at 2.75 after a quarter of the
            // flight, and at 0.5 at its end, just under the water of the basin.
            drops[i]->at({out * std::cos(turn), 2.5f + time * 2 - time * time * 4, out * std::sin(turn)});
        }
        // Must come last, since comes reads the old value throughout the step.
        before = seconds;
    };
}

} // namespace standin
