// The player's hand in a game: it turns the view or leads a figure, and touches things. A line for each:
//
//     const Hand hand(world, world.camera().at({0, 4, -14}).facing({0, 2, 0}));
//     hand.turns({.middle = {0, 2, 0}, .nearest = 6, .farthest = 30});
//     hand.leads(anna, {.walls = {.things = {"house", "stall"}}});
//     hand.touches(bell, [=, &world] { world.fire("ring"); });
//     hand.holds(kite, [=, &kite](Vector3 place) { kite.at(place); });
//
// A game has one of the first two. What is touched hops by itself; bubble.h lets it answer, too.
//
// Until the player touches the world or presses a key, the picture is as the game has made it, and the game may move
// the camera; only then the joystick shows. A finger that goes down on a page, on a button or on what the client lays
// over the game stays theirs, and so do keys while he writes. A world has one hand; copies of it are the same.
#pragma once
#include "native/engine/builders/people.h"
#include "native/engine/builders/walls.h"

namespace standin {

// A drag takes the camera round a place, two fingers or the wheel bring it nearer; arrows, W A S D, plus and minus do,
// too.
struct Turns {
    Vector3 middle; // or what the camera sees in the middle of its picture, as far away as that
    float nearest = 4, farthest = 40;
    float lowest = -10, highest = 75; // degrees from which it looks down
    Walls walls{};                    // which the camera does not enter
};

// Somebody walks where the joystick or the keys lead him, and the camera goes behind him. What hides him is not drawn
// meanwhile: put things into one group that are to go together.
struct Leads {
    float speed = 2.6f;
    Walls walls{};
    float away = 5;       // the camera, until two fingers change it,
    float farthest = 15;  // and then at most
    float eyes = 1.5f;    // how high above the ground it looks at him
    bool appears = false; // nobody sees him before
    bool camera = true;   // else the game moves it by itself
    bool joystick = true; // else the game has one of its own, and tells `steer`
    Vector2 corner{0, 0}; // of the screen, where the joystick is: the left one below
};

class Hand {
public:
    Hand(World& world, Thing& camera);

    void turns(Turns how) const;
    void leads(Person& person, Leads how) const;
    void leads(Thing& figure, Leads how) const; // it hops along
    void steer(Vector2 way) const;              // to the right and ahead, 1 is as fast as he can

    // Anything that has a shape, and what is on it. The nearest one that is drawn below the finger hears it.
    void touches(Thing& thing, std::function<void()> touched) const;
    // Where none of them is: tells what the finger points to, from the camera on.
    void points(std::function<void(const stage::Ray& way)> pointed) const;
    // Tells where the finger takes it, as far away as it was, and when it is let go.
    void holds(Thing& thing, std::function<void(Vector3 place)> moved, std::function<void()> letGo = {}) const;

    // He has touched the world or pressed a key. A page that belongs to it may say so, too.
    bool hasBegun() const;
    void begin() const;
    bool isThere() const; // or has touched anything at all, be it the menu or the chat

    // The screen, and where on it a place of the world is seen, from its middle; in pixels.
    Vector2 screen() const;
    Vector2 sees(Vector3 place) const;

    // For games that steer something themselves: where the arrows and W A S D lead, to the right and up. Nowhere while
    // he writes.
    Vector2 arrows() const;

    struct State; // see hand_state.h

private:
    void leads(Thing& figure, std::function<void(Vector3 place, float heading, float speed)> go, Leads how) const;

    State* m_state; // the world's
};

} // namespace standin
