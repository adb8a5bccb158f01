// Whatever a game hears of its page, it may answer by changing it, and hears of that again. That may go on for ever,
// but the picture must not stop for it.
#include "any_change.h"
#include "stage/ui/canvas_picture.h"

namespace {

using stage::TouchPhase;
using stage::Vector2;
using standin::Arguments;

class AnsweredPage : public AnyChange {
protected:
    static constexpr int most = 5000; // questions in a frame

    AnsweredPage() {
        const auto hear = [this](const Arguments& told) {
            if (++m_asked < most) answer();
            return told.size() == 3 ? told[2] : Value(); // a letter that the player writes
        };
        things = {&page()};
        // Two of each kind, so that one can answer for the other. Each has a part that it refers to.
        for (const Kind& kind : kinds)
            for (int i = 0; i < 2; ++i) {
                Thing& part = world.vorkoWidget("part", {}, {10, 10}).with(kType_sVorkoUITextComponent);
                const Vector2 corner = middle(things.size()) - size / 2;
                Thing& thing = element(
                    kind, {corner.x, corner.y, size.x, size.y}, *things[0], [&] { return Value(part.entity); }, hear);
                part.on(thing);
                things.push_back(&thing);
                for (const eSandboxType component : kind) m_having[component].push_back(&thing);
            }
        addPlaces();
        world.show();
    }

    // Which elements a change is for.
    const std::vector<Thing*>& changedBy(const Change& change) const {
        const auto found = m_having.find(change.component);
        return found == m_having.end() ? things : found->second;
    }

    // As the game has made it.
    void restore() {
        const auto& our = call.sMirelRenderApi;
        for (const Thing* const thing : things) {
            our.createVorkoUI(caller, thing->id(), thing == things[0] ? 0 : things[0]->id(), thing->entity);
            our.setVorkoUIActive(caller, thing->id(), true);
        }
        for (const Thing* const thing : things) our.postCreateVorkoUI(caller, thing->id(), thing->entity);
        frame();
    }

    // A finger on each element.
    void touch(TouchPhase phase, float offset) {
        for (std::size_t i = 1; i < things.size(); ++i)
            platform.input.touch(
                {.position = middle(i) + Vector2{200 + offset, 100}, .phase = phase, .fingerId = int(i)});
        frame();
    }

    void frame() {
        m_asked = 0;
        step();
        system->step();
        lateUpdate();
        for (stage::Canvas* const canvas : std::vector(stage::Canvas::all()))
            if (canvas->isRoot()) canvas->picture().prepare();
        asked = std::max(asked, m_asked);
    }

    std::function<void()> answer = [] {};
    int asked = 0; // in the frame with the most questions

private:
    static constexpr Vector2 size{36, 48};
    static Vector2 middle(std::size_t element) { // from that of the screen
        const int place = int(element) - 1, columns = 11;
        return (Vector2{float(place % columns), float(place / columns)} + Vector2{0.5f, 0.5f}) * size -
               Vector2{200, 100};
    }

    void addPlaces() {
        const auto& our = call.sMirelRenderApi;
        const auto add = [&](const char* name, auto make) { changes.push_back({name, kType_maxValue, make}); };
        add("create", [&](int id) {
            const Thing& thing = **std::ranges::find(things, id, &Thing::id);
            our.createVorkoUI(caller, id, things[0]->id(), thing.entity);
            our.postCreateVorkoUI(caller, id, thing.entity);
        });
        add("remove", [&](int id) { our.removeVorkoUI(caller, id); });
        add("switch", [&](int id) { our.setVorkoUIActive(caller, id, below(2)); });
        add("move", [&](int id) { our.setVorkoUIParent(caller, id, pick(things)->id(), 0); });
    }

    std::map<eSandboxType, std::vector<Thing*>> m_having;
    int m_asked = 0;
};

TEST_F(AnsweredPage, GoesOnWhateverTheAnswersChange) {
    for (const Change& change : changes) {
        answer = [] {};
        restore();
        answer = [&] {
            for (const Thing* const thing : changedBy(change)) change.make(thing->id());
        };
        asked = 0;
        answer();
        touch(TouchPhase::began, 0);
        platform.input.type("several letters");
        touch(TouchPhase::moved, 12);
        touch(TouchPhase::ended, 12);
        frame();
        EXPECT_LT(asked, most) << change.name;
    }
}

} // namespace
