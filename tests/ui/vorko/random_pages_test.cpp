// Pages on which a game changes whatever it can at any time, also within what it is told. The number names the game.
#include "any_change.h"
#include "stage/scene/scenes.h"
#include "stage/ui/canvas_picture.h"
#include <set>

namespace {

using standin::Arguments;

class RandomPage : public AnyChange {
protected:
    // ---- What a game does

    void add() {
        // Keeps a game small enough to go on for many frames; adding stops at 61 things, the page
        // included.
        if (things.size() > 60) return;
        // Whatever it is told, the game may do something about it.
        const auto hear = [this](const Arguments& told) {
            // The game may act while it is being told something, and that act may lead to further
            // telling. The limit of 3 keeps this from nesting without end.
            if (below(2) && m_acting < 3) act();
            return told.size() == 3 ? told[2] : Value(); // a letter that the player writes
        };
        const stage::Rect place{float(below(400)) - 200, float(below(200)) - 100, float(below(200)), float(below(200))};
        Thing& thing = element(pick(kinds), place, *pick(things), [&] { return Value(pick(things)->entity); }, hear);
        // Entered before it is shown, so whatever the game does during the showing can already
        // pick this thing.
        things.push_back(&thing);
        world.showLate(thing);
    }

    void change() { pick(changes).make(pick(things)->id()); }

    void place() {
        const auto& our = call.sMirelRenderApi;
        const Thing& element = *pick(things);
        // One time in four the other is an id meant to name nothing. Otherwise it may be any
        // thing, also the element itself.
        const int id = element.id(), other = below(4) ? pick(things)->id() : 9999;
        // Thirteen of twenty cases go to the default, which brings back removed elements on the
        // page.
        switch (below(20)) {
        case 0:
        case 1:
            // The index runs from -1 to 3, so it may also lie outside the children that are there.
            return our.setVorkoUIParent(caller, id, other, below(5) - 1);
        case 2:
            return our.setVorkoUIActive(caller, id, below(2));
        case 3:
            return our.setVorkoUIExternalParent(caller, id, below(2) ? thing.id() : 9999);
        case 4:
            return our.setVorkoUIFollowTarget(caller, id, below(2) ? thing.id() : 9999);
        case 5:
            return our.createVorkoUI(caller, id, other, pick(things)->entity); // as another
        case 6:
            return our.removeVorkoUI(caller, id);
        default: // as it was
            return our.createVorkoUI(caller, id, things[0]->id(), element.entity);
        }
    }

    void act() {
        // Counts how many acts are running inside one another; `hear` reads it before it starts
        // another.
        ++m_acting;
        (this->*pick(std::array{&RandomPage::add, &RandomPage::change, &RandomPage::change, &RandomPage::change,
                                &RandomPage::place}))();
        --m_acting;
    }

    void touch() {
        // A touch begins, moves in three of four frames and then ends, so the phases come in an
        // order that a finger could produce.
        const stage::TouchPhase phase = !m_down    ? stage::TouchPhase::began
                                        : below(4) ? stage::TouchPhase::moved
                                                   : stage::TouchPhase::ended;
        m_down = phase != stage::TouchPhase::ended;
        platform.input.touch({.position = {float(below(400)), float(below(200))}, .phase = phase});
        // Besides plain letters there are frames without any, a letter beyond ASCII with a line
        // break, and two steps back that may find nothing to delete.
        static constexpr const char* letters[] = {"", "", "abc", "\u00e9\n", "\b\b"};
        platform.input.type(pick(letters));
    }

    // The number seeds all choices, so a failing game can be played again by itself.
    void play(unsigned number, int frames) {
        random.seed(number);
        things = {&page()};
        world.showLate(*things[0]);
        for (int i = 0; i < frames; ++i) {
            for (int actions = below(6); actions > 0; --actions) act();
            touch();
            if (below(30) == 0) platform.screen.resize(below(2) ? stage::Int2{400, 200} : stage::Int2{200, 400});
            step();
            system->step();
            lateUpdate();
            // Goes over a copy of the list, so that canvases entering or leaving it meanwhile do
            // not upset the loop.
            for (stage::Canvas* const canvas : std::vector(stage::Canvas::all()))
                if (canvas->isRoot()) canvas->picture().prepare();
        }
        // Some of these were removed during the game already, so removing an element twice has to
        // do no harm either.
        for (const Thing* const each : things) call.sMirelRenderApi.removeVorkoUI(caller, each->id());
        step();
    }

    Thing& thing = world.group("thing");

private:
    int m_acting = 0;
    // Not reset between games, so a game may begin in the middle of a touch.
    bool m_down = false;
};

TEST_F(RandomPage, GoesOn) {
    world.show();
    for (unsigned number = 1; number <= 20; ++number) {
        SCOPED_TRACE(number);
        log.lines.clear();
        play(number, 100);
        std::set<std::string> faults; // what is only said begins with the number of its kind
        // Putting an element below itself is one of the things `place()` tries, so that complaint
        // is expected and left out.
        for (const std::string& line : log.lines)
            if (!std::isdigit(line[0]) && line.find("cannot be put below itself") == line.npos) faults.insert(line);
        EXPECT_THAT(faults, testing::IsEmpty());
        // Looked for after each game, so that leftovers are reported under the number that caused
        // them.
        EXPECT_FALSE(stage::findComponent<stage::Graphic>(true)) << "nothing is left";
    }
}

} // namespace
