// What hand.cpp gathers in each step for the view and the figure.
#pragma once
#include "native/engine/builders/hand.h"
#include "stage/device/input.h"
#include <array>
#include <map>

namespace standin {

// One that went down on the world, and on nothing that lies over it. In pixels.
struct WorldFinger {
    int id;
    Vector2 place, moved; // now, and since the last step
    Vector2 began;
    eTouchPhase phase = eTouchPhase::kBegan;
    bool taps = true; // it has hardly moved
    Thing* holds = nullptr;
    float depth = 0; // of the held thing, as seen from the camera
    Vector3 grip{};  // from the finger to its place
};

struct Hand::State {
    State(World& world, Thing& camera) : world(world), camera(camera) {}

    World& world;
    Thing& camera;
    std::vector<std::function<void(float seconds)>> tools;

    // What our side has told since the last step.
    std::vector<sTouch> told;
    std::map<int, Vector2> onWorld; // where fingers have gone down there
    std::array<stage::KeyState, stage::keyCount> keys{}, keysTold{};
    int wheel = 0, wheelTold = 0;
    // What the game makes of it.
    std::vector<WorldFinger> fingers;
    float seconds = 0; // since the last step
    bool begun = false, touched = false;
    Vector2 stick;

    struct Touchable {
        Thing* thing;
        std::function<void()> touched{}, letGo{};
        std::function<void(Vector3)> moved{};
    };
    std::vector<Touchable> touchables;
    std::function<void(const stage::Ray&)> pointed;
    struct Hop {
        Thing* thing;
        float high, since = 0;
    };
    std::vector<Hop> hops;

    bool isHeld(stage::Key key) const;
    Vector2 arrows() const;
    float closer() const {
        return float(isHeld(stage::Key('+')) || isHeld(stage::Key('='))) - float(isHeld(stage::Key('-')));
    }
    void step();
    void follow(const sTouch& touch);
    void lift(const WorldFinger& finger, bool taps);
    void hop();
    Touchable& touchable(Thing& thing);
    Touchable* below(Vector2 place, bool toHold);
    Vector2 screen() const;
    float pixel() const;
    Vector2 sees(Vector3 place) const; // from the middle of the screen
    float shorterSide() const { return std::min(screen().x, screen().y); }
    stage::Ray rayThrough(Vector2 place) const; // its direction goes 1 ahead, however far to the side
};

} // namespace standin
