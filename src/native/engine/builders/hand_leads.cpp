// What the hand does with the camera: it turns the view, or leads somebody.
#include "native/engine/builders/orbit.h"
#include "native/engine/builders/page_controls.h"
#include "native/engine/builders/sight.h"
#include <utility>

namespace standin {
namespace {

// Adds tools to the hand that turn the camera about a point, or walk a figure and bring the camera
// round behind it. Each tool sets up its View or Walker late, on the first input or once the hand
// has begun, so it starts from the poses of that moment. From then on a call runs from the input
// through the orbit, and for a figure first through Walker::go, to the camera. The tools keep
// references to the hand's state and to whom they lead, so these must outlive them. Angles are in
// degrees.
float aboutOf(const Quaternion& turn) {
    const Vector3 ahead = turn * Vector3::forward;
    return std::atan2(ahead.x, ahead.z) / stage::degree;
}

struct View {
    View(Hand::State& hand, const Turns& how)
        : way(hand.world, how.walls)
        , orbit(way, {how.nearest, how.farthest, how.lowest, how.highest}) {
        const auto [place, turn] = hand.camera.pose();
        const Vector3 ahead = turn * Vector3::forward;
        // Of how.middle only the depth along the line of sight counts, so the pivot lies in the
        // centre of the present picture. From the origin, looking along z, a middle of (3, 0, 10)
        // gives 10 and the pivot (0, 0, 10); one behind the camera gives 0.5.
        const float away = std::max(dot(how.middle - place, ahead), 0.5f);
        middle = place + ahead * away;
        orbit.begin(turn, away);
    }

    const Way way;
    Orbit orbit;
    Vector3 middle;
};

// Somebody who is led, and the camera behind him.
struct Walker {
    Walker(Hand::State& hand, const Thing& figure, const Leads& how)
        : way(hand.world, how.walls, &figure)
        , view(hand.world, wider(how.walls), &figure)
        , sight(hand, figure, view)
        , orbit(view, {1.5f, how.farthest, -5, 70})
        , from(hand.camera.pose()) {
        place = figure.pose().place;
        heading = aboutOf(figure.pose().turn);
        orbit.begin(Quaternion::euler(14, aboutOf(from.turn), 0), how.away);
    }

    // To what is right and ahead of a camera, also of one that looks straight down.
    void go(Vector2 wish, const Quaternion& camera, float speed, float seconds) {
        // The share of a gap that this step closes, independent of the frame rate: 0.1 s closes
        // about 63 percent, and so do two steps of 0.05 s.
        const float soon = 1 - std::exp(-10 * seconds);
        const Vector3 right = camera * Vector3::right, ahead = cross(right, Vector3::up);
        const Vector3 wanted = (right * wish.x + ahead * wish.y) * speed;
        pace = lerp(pace, wanted, soon);
        const Vector3 next = way.go(place, place + pace * seconds);
        // Somebody who has walked into him does not push him: he goes out of that one by himself.
        const float gone = std::hypot(next.x - place.x, next.z - place.z), most = length(pace) * seconds;
        // The step is cut to what his pace allows: with 0.06 allowed and 0.3 gone he takes a fifth
        // of the way. The shortened point lies between two heights, hence onGround. As gone
        // exceeds most here, it cannot be 0.
        place = gone > most ? way.onGround(lerp(place, next, most / gone)) : next;
        // Taken from the step he made and not from the wish, so it sinks towards 0 against a wall.
        // The caller keeps seconds above 0 for this division.
        fast = stage::lerp(fast, std::min(gone, most) / seconds, soon);
        if (length(wish) < 0.1f) return;
        const float left = std::atan2(wanted.x, wanted.z) / stage::degree - heading;
        // Takes the shorter way round: from 350 to 10, left is -340 and becomes 20. The heading
        // itself is not wrapped and may pass 360.
        heading += (stage::repeat(left + 180, 360) - 180) * soon;
    }

    // The camera still finds room behind somebody at the edge of the place.
    static Walls wider(Walls walls) {
        walls.inside.extents += Vector3{3.5f, 0, 3.5f};
        return walls;
    }

    // These stand before sight and orbit because members are built in this order, and both of
    // those are built from view.
    const Way way, view;
    Sight sight;
    Orbit orbit;
    const Pose from; // the camera, until it has come to him
    float come = 0;
    Vector3 place, pace;
    float heading = 0, fast = 0;
};

// Before the player has touched the world, nobody sees it, and fingers pass through it.
Thing& addJoystick(Hand::State& hand, Vector2 corner) {
    // The offset points inwards from the chosen corner: (1, 0) gives (-140, 140).
    const auto in = [](float side) { return side > 0.5f ? -140.f : 140.f; };
    const Pages pages{hand.world};
    return from(corner, joystick(pages, {in(corner.x), in(corner.y)}, 92, Color::white,
                                 [&hand](Vector2 held) { hand.stick = held; }))
        .on(pages.screen())
        .with(kType_sVorkoUICanvasGroupComponent, {{"__alpha", 0}, {"__interactable", true}});
}
void fade(World& world, const Thing& element, float alpha) {
    const auto& change = world.engine().callbacks().sVorkoUICanvasGroupComponent;
    change.mirel_set_alpha(element.part, element.id(), alpha);
    // From the first call on the element takes fingers, even while it is still almost invisible.
    change.mirel_set_blocksRaycasts(element.part, element.id(), true);
}

} // namespace

void Hand::turns(Turns how) const {
    // std::function needs a closure that can be copied, so the view is held by a shared_ptr, and
    // copies share it.
    m_state->tools.push_back([&hand = *m_state, how, view = std::shared_ptr<View>()](float seconds) mutable {
        const Vector2 keys = hand.arrows();
        const bool drags =
            std::ranges::any_of(hand.fingers, [](const auto& each) { return !each.holds && !each.taps; });
        // Until the first input the camera stays where others put it. Once there is a view, the
        // tool sets the camera in each call, also without input.
        if (!view && !drags && !hand.wheel && !hand.closer() && keys == Vector2()) return;
        if (!view) view = std::make_shared<View>(hand, how);
        view->orbit.turn(Vector2{-keys.x, keys.y} * (70 * seconds));
        view->orbit.follow(hand);
        const auto [place, turn] = view->orbit.look(view->middle, seconds);
        hand.camera.at(place).turned(turn.euler());
    });
}

void Hand::leads(Person& person, Leads how) const {
    leads(
        person.avatar(), [&](Vector3 place, float heading, float speed) { person.goes(place, heading, speed); },
        std::move(how));
}
void Hand::leads(Thing& figure, Leads how) const {
    const auto hop = [&figure, way = 0.f, before = figure.pose().place](Vector3 place, float heading, float) mutable {
        // The height follows the distance covered and not the time, so he stops hopping when he
        // stops. One hop takes pi / 3, about 1.05 units, and is highest, at 0.07, halfway.
        way += distance(std::exchange(before, place), place);
        figure.at(place + Vector3{0, 0.07f * std::abs(std::sin(way * 3)), 0}).turned({0, heading, 0});
    };
    leads(figure, hop, std::move(how));
}

void Hand::leads(Thing& figure, std::function<void(Vector3, float, float)> go, Leads how) const {
    State& hand = *m_state;
    const auto show = [&world = hand.world, &figure](bool shown) {
        const auto& our = world.engine().callbacks().sMirelRenderApi;
        for (const Thing* const part : world.whole(figure))
            our.setObjectVisible(renderApi(world.engine()), part->id(), shown);
    };
    if (how.appears)
        hand.world.other(kType_cFolderObject, kType_sRenderComponent, "hidden", [show] { show(false); }, [] {});
    const Thing* const stick = how.joystick ? &addJoystick(hand, how.corner) : nullptr;

    hand.tools.push_back([=, &hand, &figure, walker = std::shared_ptr<Walker>()](float seconds) mutable {
        Vector2 wish = hand.stick + hand.arrows();
        if (!hand.begun) return;
        if (!walker) {
            walker = std::make_shared<Walker>(hand, figure, how);
            if (how.appears) show(true);
        }
        // Stick and keys add up: (1, 0) and (0, 1) together become about (0.71, 0.71). Shorter
        // wishes stay as they are, so a stick pushed halfway walks at half speed.
        if (length(wish) > 1) wish = normalized(wish);
        walker->go(wish, hand.camera.pose().turn, how.speed, std::max(seconds, 0.001f));
        go(walker->place, walker->heading, walker->fast);

        if (walker->come < 1) {
            walker->come = std::min(1.f, walker->come + seconds / 1.2f);
            if (stick) fade(hand.world, *stick, walker->come);
        }
        if (!how.camera) return;
        walker->orbit.turn({wish.x * 50 * seconds, 0}); // it comes round behind him by itself
        walker->orbit.follow(hand);
        const Vector3 head = walker->place + Vector3{0, how.eyes, 0};
        const auto [place, turn] = walker->orbit.look(head, seconds);
        // Eases the linear come at both ends: 0.25 gives about 0.16, 0.5 stays 0.5, and 1 leaves
        // the camera wholly to the orbit.
        const float share = walker->come * walker->come * (3 - 2 * walker->come);
        hand.camera.at(lerp(walker->from.place, place, share)).turned(slerp(walker->from.turn, turn, share).euler());
        walker->sight.clear(walker->place, how.eyes, seconds);
        // With his back to a house one sees what he sees.
        const bool isDrawn = distance(hand.camera.pose().place, head) > 1.2f;
        if (figure.isDrawn() != isDrawn) hand.world.draw(figure, isDrawn);
    });
}

} // namespace standin
