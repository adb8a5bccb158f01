// What stops somebody who walks, and a camera: things of the world, and the edge of the place.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

struct Walls {
    // All things of these names, with what is on them. One can step on what is low, and go below what is high.
    std::vector<std::string> things{};
    // What is no thing, like the trees of a crowd. It stops who walks, and hides him up to that height; no camera.
    struct Post {
        float x, z, radius, high = stage::infinity;
    };
    std::vector<Post> posts{};
    // Where it ends. Nobody goes where the ground is higher or lower than that, and no camera leaves it.
    stage::Bounds inside{{}, {60, 60, 60}};
    // How high it is; 0 where there is none. Nobody climbs or jumps down what is steeper than a stair.
    std::function<float(float x, float z)> ground{};
};

// The walls of a world that has been filled. The camera behind a walker enters all but houses: see sight.h.
class Way {
public:
    Way(World& world, Walls walls, const Thing* walker = nullptr);

    Vector3 onGround(Vector3 place) const { return {place.x, m_walls.ground(place.x, place.z), place.z}; }
    // Where somebody gets to who wants there: he slides along what is in his way.
    Vector3 go(Vector3 from, Vector3 to) const;
    // How far a camera can stand from a place, in a direction of length 1.
    float clear(Vector3 from, Vector3 way, float wanted) const;
    // Whether a post is in the way from one place to the other, or so near to it: crowns are wider than their trunks.
    bool hasPostBetween(Vector3 from, Vector3 to, float near) const;
    // Of a thing with all that is on it: whether it has a large wall that stands on the ground, so that a tree is no
    // house, and whether one sees over it, as over the ground.
    bool isHouse(const std::vector<const Thing*>& whole) const;
    bool isLow(const std::vector<const Thing*>& whole) const;

private:
    struct Wall {
        const Thing* thing;
        stage::Bounds room; // round its place, turned as it is seen from above
        bool stops, hides;  // somebody who walks; what a camera looks at
    };
    Vector2 heightsOf(const Thing& thing) const;
    bool isOpen(Vector3 place) const;
    Vector3 pushedOut(Vector3 place) const;

    Walls m_walls;
    std::vector<Wall> m_all;
};

} // namespace standin
