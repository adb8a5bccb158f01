/*
 * Checks the copying of object trees, messages sent by name, and the loading and keeping of
 * assets, on the app that AppTest sets up. Door serves the first two: its described fields show
 * what a copy takes over, and its described operations are what messages call. Lamp is data read
 * from JSON. The steps of the asset test depend on their order, since later ones count on what is
 * still held in memory.
 */
#include "stage/core/files.h"
#include "stage/core/value.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"
#include "support/app.h"
#include "support/print_maths.h"
#include "support/temporary_folder.h"
#include <thread>

using namespace stage;

namespace {

struct Door : Script {
    int width = 1;
    Ref<SceneObject> handle, outside;
    Ref<Door> other;
    // Left out of DESCRIBE, so a copy does not take it over: house() sets 5, and the copied door
    // has 1 again.
    int notDescribed = 1;
    std::string heard;
    int widthWhenWoken = 0;

    void onWake() override { widthWhenWoken = width; }
    void open(const std::string& text) { heard = text; }
    void fail(const std::string&) { throw Error("a handler that throws"); }
    void leave(const std::string&) { destroy(object()); }
    DESCRIBE(Door, width, handle, outside, other, operation(open), operation(fail), operation(leave))
};

struct ResourcesTest : AppTest {
    // Lets go of assets that nobody holds, so that they do not reach the next test. It runs before
    // the AppTest base is torn down.
    ~ResourcesTest() override { dropUnused(); }

    // Two doors that know each other, one on an inactive child.
    Ref<SceneObject> house(const Ref<SceneObject>& outside) {
        const auto house = newObject("house");
        const auto left = house->add<Door>();
        const auto child = newObject("child", house);
        child->setLocalPosition({1, 2, 3});
        child->setActive(false);
        const auto right = child->add<Door>();
        left->width = 7;
        left->notDescribed = 5;
        left->handle = child;
        left->outside = outside;
        left->other = right;
        right->other = left;
        return house;
    }
};

TEST_F(ResourcesTest, CopiesHoldTogether) {
    const auto outside = newObject("outside");
    const auto original = house(outside);
    // The copy becomes a child of what is being copied and must not be copied along. The original
    // ends with two children, its own and the twin.
    const auto twin = copy(original, original); // below itself, to make it hard
    const auto left = twin->component<Door>();
    EXPECT_EQ(twin->name, "house(Clone)");
    // Fields are set before onWake(); otherwise this would be the default 1.
    EXPECT_EQ(left->widthWhenWoken, 7);
    EXPECT_EQ(left->notDescribed, 1);
    // A reference that leads out of the tree stays as it is, while those within it are turned to
    // the copied objects and components.
    EXPECT_EQ(left->outside, outside);
    EXPECT_EQ(left->handle, twin->find("child"));
    EXPECT_EQ(left->handle->localPosition(), Vector3(1, 2, 3));
    EXPECT_FALSE(left->handle->activeSelf());
    EXPECT_EQ(left->other, left->handle->component<Door>());
    EXPECT_EQ(left->other->other, left);
    // The other door is on an inactive child, so it has not woken.
    EXPECT_EQ(left->other->widthWhenWoken, 0);
    const auto first = original->component<Door>();
    EXPECT_EQ(first->other, original->find("child")->component<Door>());
    EXPECT_EQ(original->childCount(), 2);

    struct Odd : Component {
        explicit Odd(int) {}
    };
    // Odd has no default constructor, so copy() cannot make one. It throws, and no half-made copy
    // may stay among the roots.
    outside->add<Odd>(1);
    const std::size_t before = rootObjects().size();
    EXPECT_THROW(copy(outside), NotSupported);
    EXPECT_EQ(rootObjects().size(), before);
}

TEST_F(ResourcesTest, MessagesReachWhatIsOpened) {
    const auto object = house({});
    broadcast(object, "open", "all");
    broadcast(object, "close", "nobody has it");
    broadcast(object, "fail", "is logged");
    EXPECT_EQ(object->find("child")->component<Door>()->heard, "all");
    platform.sceneMessage("house", "open", "one");
    platform.sceneMessage("nobody", "open", "missed");
    EXPECT_EQ(object->component<Door>()->heard, "one");
    // This namesake comes first but has no Door, so the message must go on to the house that can
    // hear it.
    newObject("house")->setSiblingIndex(0); // games name things, too
    platform.sceneMessage("house", "open", "two");
    EXPECT_EQ(object->component<Door>()->heard, "two");
    EXPECT_EQ(object->find("child")->component<Door>()->heard, "all");

    const auto second = house({});
    // The first house destroys itself while it handles the message, and the search must not go on
    // to the second because of that.
    platform.sceneMessage("house", "leave", "");
    EXPECT_FALSE(object);
    EXPECT_TRUE(second) << "a message is heard once, also by one that goes with it";
}

struct Lamp {
    std::string name;
    float power = 1;
    DESCRIBE(Lamp, name, power)
};

TEST_F(ResourcesTest, AssetsAreFoundByKindAndPath) {
    const TemporaryFolder assets;
    platform.facts.assetFolder = assets.path();
    const std::string folder = assets.path() + "/Test";
    writeText(folder + "/lamp.json", "\xEF\xBB\xBF{\"name\": \"desk\"}"); // some editors begin a file like that
    writeText(folder + "/deep/bad.json", "{");
    writeText(folder + "/note.txt", "words");

    const auto lamp = loadData<Lamp>("Test/lamp");
    EXPECT_EQ(lamp->data.name, "desk");
    // The file does not name it, so the default stays.
    EXPECT_EQ(lamp->data.power, 1);
    EXPECT_EQ(loadData<Lamp>("Test/lamp"), lamp);
    // Content that cannot be read gives an empty asset; a path that leads out of the folder
    // throws.
    EXPECT_FALSE(loadData<Lamp>("Test/deep/bad"));
    EXPECT_FALSE(loadData<Lamp>("Test/note"));
    EXPECT_THROW(loadData<Lamp>("../CMakePresets"), ArgumentError);
    EXPECT_EQ(assetsBelow(typeid(TextAsset), "Test"),
              std::vector<std::string>({"Test/deep/bad", "Test/lamp", "Test/note"}));
    EXPECT_EQ(assetsBelow(typeid(TextAsset), ""), assetsBelow(typeid(TextAsset), "Test/"));

    std::string answered;
    Asset<TextAsset> note;
    const auto ask = [&](const char* path, char who) {
        // Takes who by value, because ask() may have returned long before the answer comes.
        loadAssetLater<TextAsset>(path, [&, who](const Asset<TextAsset>& asset) {
            answered += who;
            note = asset;
        });
    };
    for (char who = 'a'; who <= 'z'; ++who) ask("Test/note", who);
    // While the file is still to be read, nothing is answered within the call. Answers come during
    // later steps, in the order of asking.
    EXPECT_EQ(answered, "");
    while (answered.size() < 26) step(), std::this_thread::yield();
    EXPECT_EQ(answered, "abcdefghijklmnopqrstuvwxyz");
    EXPECT_EQ(note->text, "words");
    answered.clear();
    ask("Test/note", '1');
    ask("Test/none", '2');
    // The note is held by now, so it is answered at once. So is the missing one, whose empty asset
    // replaces the note.
    EXPECT_EQ(answered, "12");
    EXPECT_FALSE(note);

    addAsset(typeid(Template), "Test/house", [] {
        auto house = newTemplate("house");
        house->add<Door>()->width = 3;
        return std::make_shared<Template>(house);
    });
    const auto house = copy(loadAsset<Template>("Test/house")->root.get());
    EXPECT_EQ(house->component<Door>()->widthWhenWoken, 3);
    // The lamp is still held and keeps its old data. The note was let go above, so it is dropped
    // here and read anew below.
    dropUnused();
    writeText(folder + "/lamp.json", R"({"name": "floor"})");
    writeText(folder + "/note.txt", "other words");
    EXPECT_EQ(loadData<Lamp>("Test/lamp")->data.name, "desk"); // still held
    EXPECT_EQ(loadAsset<TextAsset>("Test/note")->text, "other words");
}

} // namespace
