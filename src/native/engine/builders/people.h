// People in a game. Each wears what his look says, and does something:
//
//     People people(world);
//     Person& anna = people.add({.hair = rgb(0x6b4226), .cut = Hair::bob, .top = rgb(0xd9534a)});
//     anna.walks({{0, 0, 0}, {0, 0, 20}, {8, 0, 20}}, 1.1f);
//     people.add({.isChild = true}).stands({2, 0, 5}, {0, 0, 9}).waves();
//
// They are avatars: the engine moves their bones, and our side bends their meshes.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

enum class Hair { shortCut, bob, longHair, ponytail, bun, curls, bald };
enum class Cloth { plain, striped, checked, dotted };
enum class Worn { trousers, shorts, skirt };
enum class Extra { none, hat, cap, backpack, scarf };

struct PersonLook {
    Color skin = rgb(0xf0c4a0), hair = rgb(0x4a3226), eyes = rgb(0x4a6a8a);
    Hair cut = Hair::shortCut;
    Color top = rgb(0x3f7fa8), trim = rgb(0xf4eee0); // the second colour of stripes and dots
    Cloth cloth = Cloth::plain;
    bool shortSleeves = false;
    Worn worn = Worn::trousers;
    Color below = rgb(0x3d4a66), shoes = rgb(0x6a4632);
    Extra extra = Extra::none;
    Color extraColor = rgb(0xc8552f);
    bool isChild = false, isOld = false, laughs = false;
};

// Somebody in a crowd: for each number always the same.
PersonLook somebody(int number);

// How far somebody goes aside of his way who meets another, and has gone so far already: on the side where he is.
Vector3 roundOther(const Pose& walks, Vector3 other, Vector3 aside);

class Person {
public:
    // There and back, or round when the way ends where it begins; from so far along it, at so many units a second.
    Person& walks(std::vector<Vector3> way, float speed = 1, float from = 0);
    Person& stands(Vector3 place, Vector3 lookingAt);
    Person& sits(Vector3 seat, Vector3 lookingAt);
    // Has come there, and goes on so fast in the direction of these degrees: for who leads him step by step.
    Person& goes(Vector3 place, float heading, float speed);
    Person& talks() { return m_talks = true, *this; }
    Person& waves() { return m_waves = true, *this; }
    Person& holds() { return m_holds = true, *this; } // something, up in his right hand
    Person& appears(bool allAtOnce = false);          // before the others' eyes; else from his feet on
    Vector3 hand() const;                             // that one's place in the world
    Thing& avatar() const { return *m_avatar; }

private:
    friend class People;
    enum class Does { stand, walk, sit, follow };

    float stepLength(float speed) const { return 0.2f + 0.13f * speed / m_size; } // on the ground, of his size
    void step(float seconds, World::Bones& bones);

    Thing* m_avatar = nullptr;
    std::vector<Thing*> m_parts; // head, clothes and hair
    float m_size = 1, m_headSize = 1;
    float m_own = 0; // makes him move a little differently
    Does m_does = Does::stand;
    bool m_talks = false, m_waves = false, m_holds = false;
    Vector3 m_hand; // from where he stands
    std::vector<Vector3> m_way;
    float m_speed = 0, m_from = 0;
    float m_steps = 0;                   // which he has made, where he is led
    std::shared_ptr<const Thing*> m_led; // who is, of all of them
    Vector3 m_aside;                     // from his way, round that one
    float m_seconds = 0;                 // at the last step
};

class People {
public:
    explicit People(World& world);
    Person& add(const PersonLook& look);

private:
    const Resource& eyesOf(Color color);

    World& m_world;
    const std::shared_ptr<const Thing*> m_led = std::make_shared<const Thing*>(nullptr);
    const Resource &m_head, &m_skinMap, &m_cheeks, &m_smile, &m_laugh, &m_brows, &m_oldBrows; // what all share
    std::vector<std::pair<Color, const Resource*>> m_eyes;
};

} // namespace standin
