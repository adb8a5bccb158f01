// A small regatta in a bay. The player rigs a boat on a page with every control there is, and sails it with the
// joystick, or holds the phone like a helm.
#include "native/engine/builders/hand.h"
#include "native/engine/builders/page_controls.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <array>
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color navy = rgb(0x1d3a57), cream = rgb(0xfff6e4), red = rgb(0xe2574c), gold = rgb(0xf2b84b),
                green = rgb(0x3fa58a), blue = rgb(0x4c8fd0), wood = rgb(0x9a6a42), iron = rgb(0x4a4f57);

// Only references to things in the world, so a copy still moves and paints the same boat. The
// callbacks in yard() and eachStep rely on that, as they keep copies after regatta() has returned.
struct Boat {
    Thing &body, &sail, &pennant, &lantern, &top;

    void rig(float height) const {
        // The lower edge stays on the boom whatever the height. The slider's 1 gives 3.4, which
        // ends at 4.3, just under the top of the mast at 4.4.
        constexpr float boom = 0.9f;
        sail.at({0.78f, boom + height / 2, 0}).size({0, height, 0.9f + height * 0.2f});
    }
};

Boat boat(World& world, const Resource& hull, Color paint, Color cloth) {
    auto& body = world.group("boat");
    world.instance(hull, "hull", paint).on(body).at({0, 0.25f, 0}).size({3.4f, 1.8f, 1.3f});
    world.shape(kShapeCylinder, "mast", iron).on(body).at({0, 2.3f, 0}).size({0.08f, 4.2f, 0.08f});
    Boat boat{body, world.shape(kShapeWedge, "sail", cloth).on(body).turned({0, -90, 0}),
              world.shape(kShapeBox, "pennant", gold).on(body).at({0.35f, 4.25f, 0}).size({0.7f, 0.28f, 0}),
              world.shape(kShapeSphere, "lantern", rgb(0xffe2a0)).on(body).at({-1.2f, 0.9f, 0}),
              world.group("top").on(body).at({0, 4.6f, 0})};
    // Size zero hides the lantern until the toggle in yard() gives it 0.4; that toggle starts
    // switched off to match.
    boat.lantern.glows(rgb(0xffd070), 1.5f).size({});
    boat.rig(2.6f);
    return boat;
}

// For paint that changes while the player looks on: here world.changed() follows the new look,
// which the code that builds the things does without.
void repaint(World& world, Thing& thing, Color color) {
    thing.look("_MainColor", color);
    world.changed(thing);
}

// ---- The race

constexpr Vector3 middle{1.2f, 0, 3.4f};                         // of the course, between the pier and the player
constexpr Vector3 marks[] = {{-0.4f, 0, 3.4f}, {2.8f, 0, 3.4f}}; // which it goes round

struct Sailor {
    Vector3 place;
    float heading; // in degrees: 0 is to the left, 90 away from the player

    Vector3 ahead() const {
        // The bow points along the boat's own -x, so the same heading can be given to turned() as
        // it is. Heading 0 gives {-1, 0, 0}, and 90 gives {0, 0, 1}.
        const float angle = heading * stage::degree;
        return {-std::cos(angle), 0, std::sin(angle)};
    }
};

// The boats sail round the buoys by themselves; the player's does as well, unless he steers.
struct Race {
    // Written by the joystick alone; eachStep adds the arrow keys and hands the sum to sail().
    Vector2 helm;
    float tilt = 0, wind = 0.5f; // to the right; both up to 1
    bool underWay = false;
    // In the order of `fleet` in regatta(), which finds each boat's place by its index here.
    std::array<Sailor, 3> boats{
        {{{0.6f, 0, 0.5f}, 25}, {{-2.4f, 0, 6.2f}, 150}, {{5.4f, 0, 2}, -15}}}; // his is the first

    void sail(float seconds, Vector2 steered) {
        constexpr float longest = 0.1f; // or they would leap over each other
        if (!underWay) return;
        // A slow frame of 0.25 seconds becomes steps of 0.1, 0.1 and 0.05. With no time passed
        // there is no step.
        for (; seconds > 0; seconds -= longest) step(std::min(seconds, longest), steered);
    }

private:
    // First each boat turns and moves, then all are pushed apart and back into the circle. For
    // each boat the own course comes first, and the player's steering is blended over it.
    void step(float seconds, Vector2 steered) {
        constexpr float fastest = 60, farthest = 4.9f; // degrees a second; there are the pier and the yard
        for (Sailor& boat : boats) {
            const Vector3 way = wayOn(boat);
            // The atan2 undoes Sailor::ahead(), so this is the wanted heading less the present
            // one.
            const float off = std::atan2(way.z, -way.x) / stage::degree - boat.heading;
            // Wraps the difference to between -180 and 180, so she turns the shorter way; the helm
            // is hard over from 30 degrees on. At heading 350 with 10 wanted, off is -340, which
            // becomes 20, and the turn is 0.67 or 40 degrees a second.
            float turn = stage::clamp((stage::repeat(off + 180, 360) - 180) / 30, -1, 1);
            // A boat that looks away from where she has to go slows down, but keeps a fifth of her
            // speed, as she cannot turn out of trouble on the spot.
            float speed = 0.6f * stage::clamp(dot(way, boat.ahead()), 0.2f, 1);
            if (&boat == &boats[0]) {
                const float own = stage::clamp(steered.x + tilt, -1, 1);
                // The harder he steers, the less the boat's own course counts: at 0 she sails by
                // herself, at 1 she is wholly his. With a turn of -1 and half a helm to the right,
                // -0.25 is left.
                turn = stage::lerp(turn, own, std::abs(own));
                // Pushing forward can only speed her up; pulling back leaves the speed of her own
                // course.
                speed = std::max(speed, steered.y);
            }
            boat.heading += turn * fastest * seconds;
            // The heading has already changed, so she moves along the new one. Wind multiplies the
            // speed by 1 when calm, 2 in a breeze and 3 in a gale.
            boat.place += boat.ahead() * (speed * (1 + 2 * wind) * seconds);
        }
        // Making room for one boat may take it from another, hence several rounds. Each boat moves
        // by half of what is lacking, as the other one moves too; beside a buoy, which stays, a
        // lack of 0.4 shrinks to 0.025 in four rounds.
        for (int i = 0; i < 4; ++i) // until all have room
            for (Sailor& boat : boats) {
                const Vector3 out = boat.place + aside(boat, 0) / 2 - middle;
                // Comes after the push, so the circle has the last word over the room. Out to 4.9
                // the end of a hull reaches z 10, short of the pier's planks at 10.2. A boat right
                // in the middle divides by zero, and min() then picks 1.
                boat.place = middle + out * std::min(1.f, farthest / length(out));
            }
    }

    // Clockwise as seen from above, and off whoever comes near.
    Vector3 wayOn(const Sailor& boat) const {
        constexpr float course = 4;
        const Vector3 out = boat.place - middle;
        const float away = std::max(length(out), 0.01f);
        // Three pulls are added up: along the circle with length 1, towards a distance of 4 from
        // the middle, and away from others. At 5 from the middle the second is 0.3 inwards, at 3
        // it is 0.3 outwards. The 1.2 of extra room lets her give way before hulls meet.
        return cross(Vector3::up, out) / away + out * (0.3f * (course / away - 1)) + aside(boat, 1.2f) / 2;
    }

    // Where she has to go for so much room between her and the nearest boat or buoy.
    Vector3 aside(const Sailor& boat, float room) const {
        // Discs of radius 0.65, the outer ones 1.05 from the middle, reach 1.7 fore and aft: just
        // the hull of 3.4 by 1.3 that boat() builds. The buoy's 0.5 is the radius of its mesh in
        // buoys(). Change them together.
        constexpr float hull[] = {-1.05f, 0, 1.05f}, wide = 0.65f, buoy = 0.5f; // three discs
        Vector3 way;
        for (const float own : hull) {
            // Keeps only the largest lack and does not add them up, or a boat alongside would
            // count once for each pair of discs. Two hull discs 1 apart with no extra room lack
            // 0.65 + 0.65 - 1 = 0.3. The lower limit for `far` avoids a division by zero when two
            // middles coincide.
            const auto keepOff = [&, part = boat.place + boat.ahead() * own](Vector3 other, float thick) {
                const Vector3 away = part - other;
                const float far = std::max(length(away), 0.01f), lacks = wide + thick + room - far;
                if (lacks > length(way)) way = away * (lacks / far);
            };
            for (const Vector3& mark : marks) keepOff(mark, buoy);
            for (const Sailor& other : boats)
                for (const float its : hull)
                    if (&other != &boat) keepOff(other.place + other.ahead() * its, wide);
        }
        return way;
    }
};

// Where the boat is rigged. What is new stands on the board. Answers what sets sail, or drops the anchor.
std::function<void()> yard(const Pages& pages, const Thing& screen, const Boat& own, const Thing& ownName,
                           const Thing& news, const std::shared_ptr<Race>& race) {
    // The callbacks below run long after this function has returned. They copy `own`, `pages` and
    // `race`, and take by reference only things that live in the world, and the world itself.
    World& world = pages.world;
    auto& yard = from({1, 0}, pages.panel("yard", {-152, 344}, {264, 580}, faint(navy, 0.85f), 20)).on(screen);
    const auto caption = [&](const char* text, float y) { pages.text(text, {0, y}, {216, 24}, 15, cream).on(yard); };
    pages.text("Your boat", {0, 254}, {216, 40}, 24, cream).on(yard);
    inputField(pages, {0, 206}, {216, 42}, "Heron", "Name her", 10, [=, &ownName](const std::string& name) {
        pages.write(ownName, name);
    }).on(yard);

    caption("Sail", 162);
    // The dropdown answers with an index into this list. Red is first because the player's boat is
    // built with a red sail.
    const std::vector<ColorOption> cloths{
        {"Poppy", red}, {"Honey", gold}, {"Reed", green}, {"Sky", blue}, {"Linen", cream}};
    dropdown(pages, {0, 128}, {216, 42}, cloths, [=, &world](int chosen) {
        repaint(world, own.sail, cloths.at(std::size_t(chosen)).color);
    }).on(yard);
    // The slider starts at 0.6, which gives 1.4 + 1.2 = 2.6, the height that boat() has already
    // rigged.
    slider(pages, {0, 80}, {200, 14}, gold, 0.6f, [=](float value) { own.rig(1.4f + 2 * value); }).on(yard);

    caption("Wind", 44);
    auto& winds = toggleGroup(pages).on(yard);
    float x = -74;
    // The toggle that starts switched on is found by comparing with Race::wind exactly, so the
    // wind at the start has to be one of these three values.
    for (const auto& [name, strength] : {std::pair{"Calm", 0.f}, {"Breeze", 0.5f}, {"Gale", 1.f}}) {
        toggle(pages, name, {x, 12}, {68, 34}, blue, strength == race->wind, &winds, [=, &news](bool on) {
            // The toggle that goes off when another is chosen has nothing to say: only the new one
            // may set the wind.
            if (!on) return;
            race->wind = strength;
            pages.write(news, std::string("Wind: ") + name);
        }).on(yard);
        x += 74;
    }

    caption("Flag", -24);
    auto& flags = world.vorkoWidget("flags", {0, -88}, {216, 100}).on(yard);
    // Four cells of 48 and three gaps of 8 fill the width of 216 exactly, so the eight colours
    // make two rows, 96 high.
    flags
        .with(kType_sVorkoUIGridLayoutGroupComponent, {{"__cellSize", sVector2{48, 44}}, {"__spacing", sVector2{8, 8}}})
        .with(kType_sVorkoUILayoutGroupComponent, {{"__childAlignment", eLayoutGroupChildAlignment::kUpperLeft}});
    for (const Color color : {gold, red, green, blue, cream, wood, navy, iron})
        button(pages, "", {}, {48, 44}, color, [=, &world] { repaint(world, own.pennant, color); }).on(flags);

    toggle(pages, "Lantern", {0, -176}, {216, 38}, gold, false, nullptr, [=](bool on) {
        const float size = on ? 0.4f : 0;
        own.lantern.size({size, size, size});
    }).on(yard);
    // Made before the button it stands on, since setSail has to know the text it rewrites.
    auto& sets = pages.text("Set sail", {}, {216, 54}, 20, Color::white, eUITextAlignment::kMiddleCenter);
    // Hoists and drops in turn. The button and the first move of the helm both go through here, so
    // the news, the button's text and the race stay in step.
    const auto setSail = [=, &news, &sets] {
        race->underWay = !race->underWay;
        pages.write(news, race->underWay ? "They are off!" : "At anchor");
        pages.write(sets, race->underWay ? "Drop anchor" : "Set sail");
    };
    const auto soundHorn = [=, &news] { pages.write(news, "Toot toot!"); };
    sets.on(button(pages, "", {0, -236}, {216, 54}, red, setSail, soundHorn).on(yard));
    return setSail;
}

// Below what the phone says of other players.
void times(const Pages& pages, const Thing& screen) {
    auto& panel = from({0, 1}, pages.panel("times", {140, -322}, {240, 300}, faint(navy, 0.85f), 20)).on(screen);
    pages.text("Best times", {0, 120}, {200, 40}, 22, cream).on(panel);
    constexpr struct {
        const char *place, *who, *time;
    } rows[] = {{"🥇", "Otto 🇩🇪", "2:41"}, {"🥈", "Anna 🇸🇪", "2:44"}, {"🥉", "Pim 🇳🇱", "2:58"},
                {"4", "Noor 🇳🇱", "3:02"},  {"5", "Ida 🇩🇰", "3:10"},   {"6", "Luca 🇮🇹", "3:15"},
                {"7", "Maud 🇫🇷", "3:31"},  {"8", "Sven 🇸🇪", "4:05"}};
    constexpr float height = 36, gap = 6;
    // Eight rows of 36 with gaps of 6 between and around them make 342, more than the 226 that can
    // be seen, so the list scrolls.
    auto& list = scrollView(pages, panel, {0, -20}, {216, 226}, std::size(rows) * (height + gap) + gap);
    // The array above hides the function of the same name, hence the full name.
    standin::rows(list, kType_sVorkoUIVerticalLayoutGroupComponent, {gap, gap, gap, gap}, gap);
    for (const auto& [place, who, time] : rows) {
        // Compares pointers, not texts: it holds for the first row only, which shines more.
        const float shine = place == rows[0].place ? 0.35f : 0.12f;
        auto& row = pages.panel("row", {}, {0, height}, faint(cream, shine), 10).on(list);
        pages.text(place, {-74, 0}, {24, height}, 16, cream, eUITextAlignment::kMiddleCenter).on(row);
        pages.text(who, {-4, 0}, {100, height}, 16, cream).on(row);
        pages.text(time, {60, 0}, {50, height}, 16, gold, eUITextAlignment::kMiddleRight).on(row);
    }
}

Thing& board(const Pages& pages) {
    World& world = pages.world;
    constexpr Vector3 middle{4.4f, 4.1f, 11};
    world.shape(kShapeBox, "pier", wood).at({middle.x, 0.45f, 11}).size({7.4f, 0.2f, 1.6f});
    for (const float x : {-3.3f, -1.1f, 1.1f, 3.3f})
        for (const float z : {10.1f, 11.9f})
            world.shape(kShapeCylinder, "pile", wood * 0.8f).at({middle.x + x, 0.1f, z}).size({0.26f, 1.9f, 0.26f});
    for (const float x : {-2.3f, 2.3f})
        world.shape(kShapeCylinder, "post", cream).at({middle.x + x, 2.3f, 11.1f}).size({0.16f, 3.6f, 0.16f});
    auto& sign = pages.canvas("sign", eCanvasRenderMode::kWorldSpace, {middle.x, middle.y}, {560, 240});
    // The canvas was given x and y alone; this adds the depth. At a scale of 0.01 the 560 by 240
    // units become a sign of 5.6 by 2.4.
    sign.set("__anchoredPosition3D", record(middle)).set("__localScale", sVector3{0.01f, 0.01f, 0.01f});
    auto& face = pages.panel("board", {}, {560, 240}, cream, 24).on(sign);
    pages.panel("rim", {}, {540, 220}, navy, 18).on(face);
    pages.text("REGATTA", {0, 42}, {520, 110}, 92, cream, eUITextAlignment::kMiddleCenter).on(face);
    return pages.text("Rig your boat", {0, -52}, {520, 60}, 56, gold, eUITextAlignment::kMiddleCenter).on(face);
}

// ---- The bay

// Sand that rises out of the sea, and dunes behind it.
Vector3 onShore(float x, float z) {
    // How far behind the waterline a place lies, below 0 out at sea. The square makes the shore
    // recede on both sides of x = 4; from z 60 on it is dropped, so that land closes the view
    // across the whole width.
    const float inland = z - 31 - 7 * noise(x * 0.05f, 3) + 0.012f * (x - 4) * (x - 4) * (z < 60 ? -1 : 0);
    const float dunes = stage::clamp(inland / 12, 0, 1) * 5 * noise(x * 0.09f + 2, z * 0.12f);
    // The beach rises by 0.14 a unit up to 1.6, and the sea bed falls faster, by 0.5: 5 inland is
    // 0.7 high before dunes, 4 out at sea is 2 deep. Dunes reach full height 12 inland.
    return {x, std::min(inland * (inland > 0 ? 0.14f : 0.5f), 1.6f) + dunes, z};
}

void shore(World& world) {
    // The cell divides both lengths, into 72 by 22. Otherwise int() would cut the ground short,
    // and it would no longer match the picture, which is drawn for the full size.
    constexpr float wide = 180, deep = 55, near = 8, cell = 2.5f;
    const auto& look = world.texture(drawn(256, [](float right, float up) {
        // Turns a point of the picture, -1 to 1 each way, into its place on the ground, so that
        // grass grows where onShore() is really high.
        const float x = right * wide / 2, z = near + (up + 1) / 2 * deep, high = onShore(x, z).y;
        const float green = stage::clamp((high - 1 - 0.8f * noise(x, z)) * 2, 0, 1);
        return lerp(rgb(0xecd8a8), rgb(0x8fae62), green) * (0.94f + 0.1f * noise(x * 0.6f, z * 0.9f));
    }));
    const auto high = [](float x, float z) { return onShore(x, z).y; };
    world
        .instance(world.mesh({{relief({-wide / 2, near}, cell, int(wide / cell), int(deep / cell), high)}, {}}),
                  "shore")
        .look("_MainTex", look);

    auto& lighthouse = world.group("lighthouse").at(onShore(-15, 46));
    const auto& tower = world.mesh({{turnedShape({{0.9f, 9}, {1.5f, 0}}, 24)}, {}});
    world.instance(tower, "tower")
        .on(lighthouse)
        .look("_MainTex", world.texture(painted(1, {red, cream, red, cream, red})));
    world.shape(kShapeCylinder, "gallery", iron).on(lighthouse).at({0, 9.1f, 0}).size({2.6f, 0.25f, 2.6f});
    world.shape(kShapeCylinder, "light", gold).on(lighthouse).at({0, 9.8f, 0}).size({1.2f, 1.3f, 1.2f});
    world.shape(kShapeCone, "roof", red).on(lighthouse).at({0, 11, 0}).size({2, 1.1f, 2});
    for (const auto& [x, z, color] :
         {std::tuple{-8.f, 47.f, cream}, {14.f, 46.f, gold}, {20.f, 48.f, cream}, {27.f, 47.f, blue}}) {
        auto& house = world.group("house").at(onShore(x, z));
        world.shape(kShapeBox, "walls", color).on(house).at({0, 1.2f, 0}).size({4.4f, 3, 3});
        // Two wedges back to back, each 1.7 deep, make a gable roof that overhangs the walls by
        // 0.2 in front and behind.
        for (const float side : {0.f, 180.f})
            world.shape(kShapeWedge, "roof", rgb(0xb5523f))
                .on(house)
                .at({0, 3.5f, side ? 0.85f : -0.85f})
                .size({4.8f, 1.6f, 1.7f})
                .turned({0, side, 0});
        for (const float at : {-1.2f, 1.2f})
            world.shape(kShapeBox, "window", navy).on(house).at({at, 1.5f, -1.5f}).size({0.8f, 0.9f, 0.1f});
    }
    const auto& bushes = world.mesh(bush());
    for (const auto& [x, z, size] :
         {Vector3{-22, 47, 5}, {-3, 49, 6}, {1.5f, 50, 5}, {8, 49, 6.5f}, {33, 48, 6}, {-29, 48, 6}})
        leafyTree(world, bushes, onShore(x, z), size, rgb(0x7fa050));
}

// Where the course turns. Answers what the waves move.
std::vector<Thing*> buoys(World& world) {
    std::vector<Thing*> all;
    const auto& body = world.mesh(
        {{turnedShape({{0, 1.25f}, {0.09f, 1.2f}, {0.2f, 0.5f}, {0.5f, 0.3f}, {0.5f, 0}, {0.3f, -0.3f}}, 20)}, {}});
    // The first two stand on `marks`, which the boats keep off. The other two are only scenery,
    // and lie beyond the circle that step() allows.
    for (const auto& [x, z, color] : {std::tuple{marks[0].x, marks[0].z, red},
                                      {marks[1].x, marks[1].z, gold},
                                      {-2.f, 14.f, gold},
                                      {9.f, 7.f, red}}) {
        all.push_back(&world.group("buoy").at({x, 0, z}));
        world.instance(body, "buoy", color).on(*all.back());
        world.shape(kShapeSphere, "knob", cream).on(*all.back()).at({0, 1.3f, 0}).size(Vector3::one * 0.26f);
    }
    return all;
}

} // namespace

// Race knows nothing of things, and the things know nothing of the race: controls write into the
// shared Race, and eachStep lets it sail and then copies places and headings to the fleet.
void regatta(World& world) {
    world.lake("sea", {500, 10, 400}, {.shallow = rgb(0x63c7c4), .deep = rgb(0x1f7396)}).at({0, -5, 0});
    shore(world);
    const std::vector<Thing*> floating = buoys(world);
    const auto& hull = world.mesh(
        {{turnedShape({{0, 0.2f}, {0.46f, 0.2f}, {0.5f, 0.26f}, {0.42f, 0}, {0.22f, -0.2f}, {0, -0.25f}}, 28)}, {}});
    const std::array fleet{boat(world, hull, cream, red), boat(world, hull, blue, cream),
                           boat(world, hull, green, gold)};
    const auto& [own, otto, anna] = fleet;

    const Pages pages{world};
    auto& screen = pages.screen();
    const auto plate = [&](const Boat& boat, const char* name, Color color) -> Thing& {
        auto& plate = pages.panel("plate", {}, {110, 30}, faint(color, 0.9f), 15).over(boat.top, {0, 16});
        return pages.text(name, {}, {104, 30}, 17, Color::white, eUITextAlignment::kMiddleCenter).on(plate);
    };
    plate(otto, "Otto", blue);
    plate(anna, "Anna", green);
    auto& ownName = plate(own, "Heron", red);
    auto& news = board(pages);
    const auto race = std::make_shared<Race>();
    world.onHold = [=](const sGyroscope& phone) {
        const float right = phone.gravity.x;
        // Tilting by 30 degrees gives 0.5, half a helm. From about 64 degrees on the phone counts
        // as upright.
        race->tilt = std::abs(right) < 0.9f ? right : 0; // upright it is no helm
    };

    const auto setSail = yard(pages, screen, own, ownName, news, race);
    times(pages, screen);
    from({0, 0}, joystick(pages, {140, 140}, 92, Color::white, [=](Vector2 held) { race->helm = held; })).on(screen);

    fineDay(world);
    world.air.wind = {0.4f, 0, 0.2f};
    world.sun(rgb(0xfff1d6), 1.2f).turned({38, 40, 0});
    Thing& camera = world.camera();
    const Hand hand(world, camera);

    // Runs at every step, as the screen may be turned. A wide screen keeps 14.4; one of 9 by 16
    // needs 11 * 16 / 9, about 19.6, to fit the width of the course, and then the camera looks
    // lower.
    const auto look = [=, &camera] { // at all of the course
        const Vector2 screen = hand.screen();
        const float away = std::max(14.4f, 11 * screen.y / screen.x);
        camera.at(middle + Vector3{0, 4.6f, -away}).facing({middle.x, 2 - (away - 14.4f) / 2, 4});
    };
    look();

    world.eachStep = [=, before = 0.f, steered = Vector2()](float seconds) mutable {
        look();
        const Vector2 helm = race->helm + hand.arrows();
        // Who takes the helm sets sail.
        if (std::exchange(steered, helm) == Vector2() && helm != Vector2() && !race->underWay) setSail();
        // `before` moves on at anchor too, so the boats do not catch up on that time when they set
        // sail.
        race->sail(seconds - std::exchange(before, seconds), helm);
        // From 0.4 when calm to 1.4 in a gale, where the boats heel by up to 5.6 degrees. The
        // phases keep them from rocking in step.
        const float waves = 0.4f + race->wind;
        for (std::size_t i = 0; i < fleet.size(); ++i) {
            const auto& [place, heading] = race->boats[i];
            const float phase = float(i);
            fleet[i]
                .body.at(place + Vector3{0, 0.1f * waves * std::sin(seconds * 1.3f + phase), 0})
                .turned({0, heading, 4 * waves * std::sin(seconds + phase)});
        }
        for (std::size_t i = 0; i < floating.size(); ++i) {
            const float phase = seconds * 1.6f + float(i) * 1.9f;
            floating[i]->turned({8 * std::sin(phase), 0, 8 * std::cos(phase * 0.8f)});
        }
    };
}

} // namespace standin
