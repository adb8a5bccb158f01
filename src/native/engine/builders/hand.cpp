/*
 * Turns touches, keys and the wheel, as the client tells them between steps, into fingers on the
 * world, taps, held things and hops. The callbacks mostly store what they hear; step then takes
 * it, follows the fingers, runs the tools and lifts the fingers that are done. A finger counts as
 * being on the world only if the glass below the pages has told its id, which follow looks up at a
 * later report than the first. Copies of a Hand share one State through a plain pointer.
 */
#include "native/engine/builders/hand_state.h"
#include "native/engine/builders/widgets.h"
#include <utility>

namespace standin {
namespace {

// With a shorter side of 1080 pixels a finger may stray just under 27 before it no longer taps.
constexpr float stillATap = 0.025f; // of the screen's shorter side
constexpr float thickness = 0.03f;  // of a finger, likewise

// Lies below all pages and fills the screen: a finger that goes down on it is on nothing else, and our side tells its
// touches to nobody else.
void addGlass(World& world, std::function<void(int finger, Vector2 place)> touched) {
    constexpr float far = 4000;
    constexpr int belowAll = -10000, last = 1 << 20;
    const Thing& whole = page(world, "hand").set("api_getOrder", last); // other pages keep their numbers
    picture(world, whole, {-far, -far, 3 * far, 3 * far}, Color::clear)
        .set("_overrideOrder", true)
        .set("api_getOrder", belowAll)
        .with(kType_sUiTouchEventComponent,
              {{"receiveTouchInfo", [touched](const Arguments& told) {
                    // Parallel lists: x, y, ids and phases, with their common length in the last
                    // argument used. Only beginnings matter here, as the later way of a finger
                    // comes through sendCommandTouch.
                    const float *const x = told[0].as<float*>(), *const y = told[1].as<float*>();
                    const int *const ids = told[8].as<int*>(), *const phases = told[9].as<int*>();
                    for (int i = 0; i < told[10].as<int>(); ++i)
                        if (phases[i] == int(eTouchPhase::kBegan)) touched(ids[i], {x[i], y[i]});
                    return Value();
                }}});
}

} // namespace

Hand::Hand(World& world, Thing& camera) : m_state(new State(world, camera)) {
    // This pointer owns the state, and the function kept in afterEachStep keeps it alive. Every
    // other user, the Hand included, has a bare pointer and must not outlast that function.
    const std::shared_ptr<State> state(m_state);
    world.afterEachStep.push_back([state] { state->step(); });
    addGlass(world, [this_ = m_state](int finger, Vector2 place) { this_->onWorld[finger] = place; });

    Control& engine = world.engine();
    // An empty function stores an empty value, which is how a command is unset.
    const auto hear = [&engine](const char* command, std::function<void(const Arguments&)> heard) {
        Value hears;
        if (heard) hears = [heard](const Arguments& told) { return heard(told), Value(); };
        engine.set(engine.get(nullptr, "ssMirelApi._instance").as<void*>(), command, std::move(hears));
    };
    const auto listen = [this_ = m_state, hear] {
        hear("sendCommandTouch", [this_](const Arguments& told) {
            this_->told.push_back(told[0].as<sTouch>());
            // Is told at once, whereas the hand itself waits for its next step.
            if (this_->world.onTouch) this_->world.onTouch(this_->told.back());
        });
        hear("sendCommandKeycodeArray", [this_](const Arguments& told) {
            // Numbers come in pairs of key and state, and told[1] counts numbers, not pairs. A
            // last one without a partner is ignored, and a key out of range is skipped because it
            // becomes an index.
            const int* const numbers = told[0].as<int*>();
            for (int i = 0; i + 1 < told[1].as<int>(); i += 2)
                if (numbers[i] >= 0 && numbers[i] < stage::keyCount)
                    this_->keysTold[std::size_t(numbers[i])] = stage::KeyState(numbers[i + 1]);
        });
        hear("sendCommandMouseWheel", [this_](const Arguments& told) { this_->wheelTold += told[0].as<int>(); });
    };
    // The last function unsets what listen sets, so a command added there needs its name here as
    // well.
    world.other(kType_cFolderObject, kType_sRenderComponent, "hand", listen, [hear] {
        for (const char* const command : {"sendCommandTouch", "sendCommandKeycodeArray", "sendCommandMouseWheel"})
            hear(command, {});
    });
}

void Hand::touches(Thing& thing, std::function<void()> touched) const {
    m_state->touchable(thing).touched = std::move(touched);
}
void Hand::points(std::function<void(const stage::Ray&)> pointed) const { m_state->pointed = std::move(pointed); }
// Having a moved function is what lets below find the thing for holding. It shares its entry with
// touches, so one thing can have both.
void Hand::holds(Thing& thing, std::function<void(Vector3)> moved, std::function<void()> letGo) const {
    State::Touchable& held = m_state->touchable(thing);
    held.moved = std::move(moved);
    held.letGo = std::move(letGo);
}
Hand::State::Touchable& Hand::State::touchable(Thing& thing) {
    // Things are told apart by address, so a registered one must stay where it is in memory.
    const auto known = std::ranges::find(touchables, &thing, &Touchable::thing);
    return known != touchables.end() ? *known : touchables.emplace_back(Touchable{&thing});
}

Vector2 Hand::arrows() const { return m_state->arrows(); }
void Hand::steer(Vector2 way) const { m_state->stick = way; }
bool Hand::hasBegun() const { return m_state->begun; }
void Hand::begin() const { m_state->begun = true; }
bool Hand::isThere() const { return m_state->begun || m_state->touched; }
Vector2 Hand::screen() const { return m_state->screen(); }
Vector2 Hand::sees(Vector3 place) const { return m_state->sees(place); }

// ---- Each step

bool Hand::State::isHeld(stage::Key key) const {
    const stage::KeyState state = keys.at(std::size_t(key));
    return state == stage::KeyState::wentDown || state == stage::KeyState::held;
}
Vector2 Hand::State::arrows() const {
    using enum stage::Key;
    // The arrow and its letter together count once, and opposite keys cancel out. Up and right
    // give {1, 1}, which is longer than 1.
    const auto either = [this](stage::Key key, char letter) { return isHeld(key) || isHeld(stage::Key(letter)); };
    return {float(either(right, 'd') - either(left, 'a')), float(either(up, 'w') - either(down, 's'))};
}

void Hand::State::step() {
    seconds = float(secondsOfFrame(world.engine()));
    // Keys, wheel and touches are taken out and emptied, so that each report counts in one step
    // only.
    keys = std::exchange(keysTold, {}); // nothing is told while the player writes
    wheel = std::exchange(wheelTold, 0);
    for (WorldFinger& finger : fingers) finger.moved = {};
    const std::vector<sTouch> now = std::exchange(told, {});
    touched |= !now.empty();
    // Goes over a copy, since lift erases from the list.
    for (const WorldFinger& finger : std::vector(fingers)) // those that nobody has seen go up
        if (std::ranges::find(now, finger.id, &sTouch::touchId) == now.end()) lift(finger, false);
    for (const sTouch& touch : now) follow(touch);
    begun |= stick + arrows() != Vector2();
    for (const auto& tool : tools) tool(seconds);
    // A phase after kEnded also takes the finger away, but never as a tap.
    for (const WorldFinger& finger : std::vector(fingers)) // now that the tools have seen how far they went
        if (finger.phase >= eTouchPhase::kEnded) lift(finger, finger.taps && finger.phase == eTouchPhase::kEnded);
    hop();
}

// Only after the step in which it went down our side tells on what.
void Hand::State::follow(const sTouch& touch) {
    auto finger = std::ranges::find(fingers, touch.touchId, &WorldFinger::id);
    if (touch.phase == eTouchPhase::kBegan) {
        // Ids can come again, so a place left over from an earlier touch must not make this one
        // count as on the world.
        onWorld.erase(touch.touchId);
        if (finger != fingers.end()) lift(WorldFinger(*finger), false);
        return;
    }
    if (finger == fingers.end()) {
        const auto began = onWorld.extract(touch.touchId);
        // Went down on something other than the glass, so its reports are passed over.
        if (!began) return;
        // Starts where it went down, so the first movement is not lost: down at x = 100 and next
        // told at 130, it has moved by 30.
        finger = fingers.insert(fingers.end(), {touch.touchId, began.mapped(), {}, began.mapped()});
        if (const Touchable* const held = below(finger->place, true)) {
            const Vector3 stands = held->thing->pose().place;
            finger->holds = held->thing;
            // Measured along the view and not straight to the thing, because rays from rayThrough
            // go 1 ahead per unit. The grip then keeps the thing from jumping to the finger's
            // middle.
            finger->depth = dot(stands - camera.pose().place, camera.pose().turn * Vector3::forward);
            finger->grip = stands - rayThrough(finger->place).at(finger->depth);
        }
        begun |= !finger->holds;
    }
    finger->phase = touch.phase;
    const Vector2 place{touch.position_x, touch.position_y};
    finger->moved = place - std::exchange(finger->place, place);
    // Once false it stays so, even if the finger returns to where it began.
    finger->taps &= distance(place, finger->began) < stillATap * shorterSide();
    const WorldFinger own = *finger;
    if (own.holds && !own.taps) {
        // A copy, as the called function may register things or replace itself.
        const Touchable held = touchable(*own.holds);
        if (held.moved) held.moved(rayThrough(place).at(own.depth) + own.grip);
    }
}

// Wants a copy of the finger, not the one in the list, which is erased first. letGo is called even
// if the finger never moved the thing.
void Hand::State::lift(const WorldFinger& finger, bool taps) {
    std::erase_if(fingers, [&](const WorldFinger& each) { return each.id == finger.id; });
    if (finger.holds)
        if (const auto letGo = touchable(*finger.holds).letGo) letGo();
    const Touchable* const found = taps ? below(finger.place, false) : nullptr;
    if (!found && taps && pointed) pointed(rayThrough(finger.place));
    if (!found) return;
    const Touchable heard = *found;
    // 10 away gives a hop of 0.3, so far things still visibly move.
    const float away = distance(heard.thing->pose().place, camera.pose().place);
    if (std::ranges::find(hops, heard.thing, &Hop::thing) == hops.end())
        hops.push_back({heard.thing, stage::clamp(away * 0.03f, 0.05f, 0.5f)});
    if (heard.touched) heard.touched();
}

// Up and down, and once more by less.
void Hand::State::hop() {
    constexpr float first = 0.28f, second = 0.16f;
    for (Hop& each : hops) {
        each.since += seconds;
        const bool again = each.since > first;
        // Each arc peaks at its half: full height after 0.14 seconds, 0.3 of it after 0.36. From
        // part 1 on the height is 0, which sets the thing down before its hop is erased.
        const float part = again ? (each.since - first) / second : each.since / first;
        each.thing->lifted(part < 1 ? 4 * part * (1 - part) * each.high * (again ? 0.3f : 1) : 0);
    }
    std::erase_if(hops, [](const Hop& each) { return each.since >= first + second; });
}

// ---- What lies below a finger

Vector2 Hand::State::screen() const {
    const auto size = world.engine().get(nullptr, "screenSize").as<sVector2>();
    // At least 1, since pixel divides by the height.
    return {std::max(size.x, 1.f), std::max(size.y, 1.f)};
}

// How wide one ahead of the camera a pixel is.
float Hand::State::pixel() const {
    const float angle = world.engine().get(camera.part, "_fieldOfView").as<float>() * stage::degree;
    return 2 * std::tan(angle / 2) / screen().y;
}
Vector2 Hand::State::sees(Vector3 place) const {
    const auto [stands, turn] = camera.pose();
    const Vector3 way = turn.inverse() * (place - stands);
    // Undoes rayThrough, but counts from the middle. At 60 degrees and 1080 pixels, 2 to the right
    // and 10 ahead is about 187 pixels. The lower limit avoids dividing by zero and swapping sides
    // behind the camera.
    return Vector2{way.x, way.y} / (std::max(way.z, 0.01f) * pixel());
}
stage::Ray Hand::State::rayThrough(Vector2 place) const {
    const Vector2 way = (place - screen() / 2) * pixel();
    const auto [stands, turn] = camera.pose();
    return {stands, turn * Vector3{way.x, way.y, 1}};
}

// The nearest that the finger's middle meets; if there is none, the nearest that it touches at all.
Hand::State::Touchable* Hand::State::below(Vector2 place, bool toHold) {
    const stage::Ray ray = rayThrough(place);
    // The finger's width one ahead of the camera; it is multiplied by the distance to each part
    // below.
    const float wide = distance(rayThrough(place + Vector2{thickness * shorterSide(), 0}).direction, ray.direction);
    Touchable* found = nullptr;
    float nearest = stage::infinity;
    for (const bool exactly : {true, false}) {
        for (Touchable& each : touchables)
            for (const Thing* const part : world.whole(*each.thing)) {
                if ((toHold && !each.moved) || !part->isDrawn()) continue;
                const auto [stands, turn] = part->pose();
                // Turning the ray into the part's own axes lets a plain box test do. Turning keeps
                // lengths, so what is met can be compared between parts.
                const stage::Ray own{turn.inverse() * (ray.origin - stands), turn.inverse() * ray.direction};
                const float around = exactly ? 0 : wide * length(own.origin);
                const stage::Bounds room{part->bounds().center * part->size(),
                                         part->bounds().extents * part->size() + Vector3::one * around};
                if (room.extents == Vector3()) continue;
                const float met = hit(own, room); // 0 where the camera is in it, which sees it from no side
                if (met > 0 && met < nearest) nearest = met, found = &each;
            }
        if (found) break;
    }
    return found;
}

} // namespace standin
