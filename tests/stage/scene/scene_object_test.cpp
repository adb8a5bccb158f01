/*
 * Checks the tree of scene objects: placement through parents, limits of depth, searches,
 * components found by interface, the news that components hear, sleeping templates and tweens.
 * Most tests build a small tree and look at it directly, since changes to the tree take effect at
 * once. The tests step the app where time has to pass or where destroyed and very deep trees have
 * to survive a frame. Listening writes down its news in order, and taken() empties that list
 * between two checks.
 */
#include "stage/core/describe.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"
#include "stage/scene/tween.h"
#include "support/app.h"
#include "support/print_maths.h"

using namespace stage;

namespace {

struct SceneObjectTest : AppTest {};

TEST_F(SceneObjectTest, PlacementFollowsTheTree) {
    const auto parent = newObject("parent");
    parent->setLocalPosition({1, 2, 3});
    parent->setLocalRotation(Quaternion::euler(0, 90, 0));
    parent->setLocalScale({2, 2, 2});
    const auto child = newObject("child", parent);
    child->setLocalPosition({0, 0, 1});
    // The child's (0, 0, 1) is doubled to (0, 0, 2), turned by 90 degrees about y to (2, 0, 0),
    // and moved by the parent's (1, 2, 3).
    EXPECT_EQ(child->position(), Vector3(3, 2, 3));
    EXPECT_EQ(child->scale(), Vector3(2, 2, 2));
    parent->setLocalPosition({0, 0, 0});
    EXPECT_EQ(child->position(), Vector3(2, 0, 0));

    child->setParent({}, Keep::worldPlacement);
    EXPECT_EQ(child->position(), Vector3(2, 0, 0));
    EXPECT_EQ(child->localScale(), Vector3(2, 2, 2));
    EXPECT_EQ(child->forward(), Vector3(1, 0, 0));
    child->setParent(parent, Keep::localPlacement);
    EXPECT_EQ(child->localPosition(), Vector3(2, 0, 0));
    // The local (2, 0, 0) was kept, so it now counts in the parent's space: doubled to (4, 0, 0)
    // and turned to (0, 0, -4).
    EXPECT_EQ(child->position(), Vector3(0, 0, -4));

    parent->setLocalScale({1, 1, 0}); // a widget has no depth
    child->setPlacement({5, 6, 7}, Quaternion());
    // Turning (5, 6, 7) back by 90 degrees gives (-7, 6, 5). Dividing the 5 by a scale of 0 must
    // give 0, not infinity.
    EXPECT_EQ(child->localPosition(), Vector3(-7, 6, 0));
    EXPECT_EQ(child->rotation(), Quaternion());
    // An object cannot go below its own child, as the tree would become a ring.
    EXPECT_THROW(parent->setParent(child, Keep::localPlacement), ArgumentError);
}

TEST_F(SceneObjectTest, TreesAreNotDeeperThanTheStack) {
    auto deepest = newObject("top");
    const auto build = [&] {
        // The limit has to come before 20,000 levels, and as an exception instead of an
        // overflowing stack.
        for (int i = 0; i < 20'000; ++i) deepest = newObject("below", deepest);
    };
    EXPECT_THROW(build(), ArgumentError);
    // From below, too.
    auto top = newObject("bottom");
    const auto raise = [&] {
        for (int i = 0; i < 20'000; ++i) {
            const auto above = newObject("above");
            // Here the new parent has no depth of its own; it is the tree hung below it that grows
            // too deep.
            top->setParent(above, Keep::localPlacement);
            top = above;
        }
    };
    EXPECT_THROW(raise(), ArgumentError);
    // Both trees are as deep as is allowed, and a frame has to cope with them.
    step();
}

TEST_F(SceneObjectTest, EveryMoveChangesThePlacementVersion) {
    const auto parent = newObject("parent");
    const auto child = newObject("child", parent);
    for (int i = 1; i < 4; ++i) {
        // The version is read again before each move, so a parent that told its child only of the
        // first move would be noticed.
        const auto before = child->placementVersion();
        EXPECT_EQ(child->placementVersion(), before);
        parent->setLocalPosition({float(i), 0, 0});
        EXPECT_NE(child->placementVersion(), before);
    }
}

TEST_F(SceneObjectTest, SearchesTheTree) {
    const auto panel = newObject("Panel");
    const auto row = newObject("Row", panel);
    const auto text = newObject("Text", row);
    const auto last = newObject("Text", panel);
    text->tag = "Label";
    EXPECT_EQ(panel->find("Row/Text"), text);
    // A plain name means a direct child, so the Text inside Row is not found, though it comes
    // earlier in the tree.
    EXPECT_EQ(panel->find("Text"), last);
    EXPECT_EQ(findObject("/Panel/Row"), row);
    // Without a leading slash any depth will do, and the first in the order of the tree wins. With
    // one, the path begins at a root.
    EXPECT_EQ(findObject("Text"), text);
    EXPECT_FALSE(findObject("/Row"));
    EXPECT_EQ(findTagged("Label"), text);
    // Indices out of range are brought to the nearest end: -3 becomes 0, and 9 becomes 1 among two
    // children.
    last->setSiblingIndex(-3);
    EXPECT_EQ(panel->child(0), last);
    last->setSiblingIndex(9);
    EXPECT_EQ(last->siblingIndex(), 1);
    row->setActive(false);
    // An inactive row hides what is below it from both searches.
    EXPECT_EQ(findObject("Text"), last);
    EXPECT_FALSE(findTagged("Label"));
    EXPECT_THROW(panel->child(2), IndexError);
}

struct Speaker {
    virtual ~Speaker() = default;
    virtual int volume() = 0;
};
// Speaker is no Component and is the second base, so its part of a Radio lies at another address
// than the Component part.
struct Radio : Component, Speaker {
    int volume() override { return 7; }
};

TEST_F(SceneObjectTest, FindsComponentsByInterface) {
    const auto top = newObject("top");
    const auto below = newObject("below", newObject("between", top));
    const auto radio = below->add<Radio>();
    const Ref<Speaker> speaker = top->componentBelow<Speaker>();
    EXPECT_EQ(speaker->volume(), 7);
    // Equal although the two references are of different types and may hold different addresses.
    EXPECT_EQ(speaker, radio);
    EXPECT_EQ(below->componentAbove<Speaker>(), speaker);
    EXPECT_FALSE(top->component<Speaker>());
    below->setActive(false);
    EXPECT_FALSE(top->componentBelow<Speaker>());
    EXPECT_EQ(findComponents<Speaker>(true).size(), 1u);
    // A Ref turns empty once its object is destroyed, but what hold() gives keeps the memory
    // alive, even beyond the next step.
    const auto held = hold(speaker);
    destroy(top);
    EXPECT_FALSE(speaker);
    EXPECT_THROW(speaker->volume(), NullReference);
    step();
    EXPECT_EQ(held->volume(), 7);
    EXPECT_FALSE(held == nullptr);
}

// The bases stand the other way round than in Radio, so finding a field from a Component must
// first get back to the start of the Tuner.
struct Tuner : Speaker, Component {
    int volume() override { return 3; }
    float frequency = 89;
    DESCRIBE(Tuner, frequency)
};

TEST_F(SceneObjectTest, KnowsTheFieldsOfItsComponents) {
    const auto object = newObject("radio");
    object->add<Radio>();
    object->add<Tuner>()->frequency = 101;
    const auto components = object->components();
    // Radio describes nothing, so there is no field to find.
    EXPECT_FALSE(find<float>(*components[0], "frequency"));
    EXPECT_EQ(*find<float>(*components[1], "frequency"), 101);
}

// Keeps its object on whole units, as a widget keeps itself within its parent.
struct Listening : Component {
    int size = 1, sizeWhenAdded = 0;
    std::vector<std::string> heard;

    void say(const char* what) { heard.push_back(what); }
    std::vector<std::string> taken() { return std::exchange(heard, {}); }

    // Notes the size at this moment, to show whether a copy's fields are set before it hears of
    // being added.
    void onAdded() override {
        sizeWhenAdded = size;
        say("added");
    }
    void onWake() override { say("wake"); }
    void onParentChanged() override { say(object()->parent() ? "parent" : "root"); }
    void onChildrenChanged() override { say("children"); }
    // Moving the object in here gives rise to the same news again. It comes to an end because a
    // position that is already whole does not change.
    void onPlaced() override {
        say("placed");
        const Vector3& at = object()->localPosition();
        object()->setLocalPosition({std::round(at.x), std::round(at.y), std::round(at.z)});
    }
    DESCRIBE(Listening, size)
};

TEST_F(SceneObjectTest, ComponentsHearWhatHappensToTheirObject) {
    using Heard = std::vector<std::string>;
    const auto original = newTemplate("template");
    const auto inTemplate = original->add<Listening>();
    const auto second = original->add<Listening>();
    newObject("part", original.get());
    EXPECT_EQ(inTemplate->taken(), Heard({"added", "children"}));
    second->taken();
    original->setLocalPosition({1.2f, 0, 0});
    EXPECT_EQ(original->localPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(inTemplate->taken(), Heard({"placed"}));
    // The first component rounds 1.2 to 1 during its own news. The second hears of that move, then
    // of the first one; the mover is not told of its own.
    EXPECT_EQ(second->taken(), Heard({"placed", "placed"})); // the other one places it too
    original->setLocalPosition({1, 0, 0});
    original->setLocalRotation({});
    original->setLocalScale(Vector3::one);
    EXPECT_EQ(inTemplate->taken(), Heard()) << "it is there already";
    second->taken();
    // Set only after the template's component was added, so the 5 below can only come from
    // copying.
    inTemplate->size = 5;

    const auto parent = newObject("parent");
    const auto above = parent->add<Listening>();
    const auto object = copy(original.get(), parent);
    const auto listening = object->component<Listening>();
    EXPECT_EQ(listening->sizeWhenAdded, 5);
    // No "placed", though the copy stands at (1, 0, 0): its position is not told as a move.
    EXPECT_EQ(listening->taken(), Heard({"added", "parent", "wake"}));
    EXPECT_EQ(above->taken(), Heard({"added", "wake", "children"}));

    object->setActive(false);
    object->setParent({}, Keep::worldPlacement);
    // Inactive objects hear this too, the placement before the new parent.
    EXPECT_EQ(listening->taken(), Heard({"placed", "root"}));
    EXPECT_EQ(above->taken(), Heard({"children"}));
    const auto last = newObject("last", object);
    last->setSiblingIndex(0);
    last->setSiblingIndex(0); // is there already
    destroy(last);
    parent->setLocalPosition({5, 0, 0}); // another object's
    // One for the new child, one for its move from behind the copied part to the front, one for
    // its end.
    EXPECT_EQ(listening->taken(), Heard({"children", "children", "children"}));
}

TEST_F(SceneObjectTest, TemplatesSleep) {
    struct Waking : Component {
        void onWake() override { ++woken; }
        int woken = 0;
    };
    const auto original = newTemplate("template");
    const auto part = newObject("part", original.get());
    const auto component = part->add<Waking>();
    EXPECT_EQ(component->woken, 0);
    EXPECT_EQ(original->find("part"), part);
    EXPECT_FALSE(findObject("part"));
    // Leaving the template wakes the component at once, without a step.
    part->setParent({}, Keep::localPlacement);
    EXPECT_EQ(component->woken, 1);
}

TEST_F(SceneObjectTest, TweensEndOnTheirTarget) {
    const auto object = newObject("moving");
    const auto gone = newObject("gone");
    tweenPosition(object, {10.4f, 0, 0}, 0.1, Snap::toWholeUnits);
    tweenScale(object, {3, 3, 3}, 0.05);
    tweenScale(gone, {3, 3, 3}, 0.05);
    const auto stopped = newObject("stopped");
    // Keeps the handle to stop this tween halfway; the other tweens run by themselves.
    Running stopping = tweenScale(stopped, {3, 3, 3}, 0.05);
    float number = 1;
    tweenNumber(object, 1, 0.3f, 0.05, [&](float value) { number = value; });
    step();
    // Its tween is still under way and has to end without its object.
    destroy(gone);
    EXPECT_TRUE(stopping);
    stopping.stop();
    const Vector3 left = stopped->localScale();
    const float x = object->localPosition().x;
    EXPECT_GT(x, 0);
    EXPECT_LT(x, 10);
    // Snapping holds along the way, too, not just at the end.
    EXPECT_EQ(x, std::floor(x));
    step(2);
    EXPECT_EQ(object->localScale().x, 3);
    // The target itself is set at the end, so there is no rounding error to allow for.
    EXPECT_EQ(number, 0.3f);
    EXPECT_FALSE(stopping);
    EXPECT_EQ(stopped->localScale(), left);
    step(3);
    EXPECT_EQ(object->localPosition().x, 10);
    // A finished tween must not write its target once more.
    object->setLocalPosition({});
    step();
    EXPECT_EQ(object->localPosition().x, 0);
}

} // namespace
