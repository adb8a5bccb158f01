/*
 * Checks how wrappers are bound to engine objects: several may share one object, under different
 * classes, and they all become null when the engine deletes it. The tests delete objects after
 * wrapping them, without wrapping them, from several threads and from within a destructor. Counts
 * of destructions, live blocks and bound objects show that nothing ended twice or stayed behind.
 */
#include "bindings/host_api/classes.h"
#include "bindings/render/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"
#include "stage/core/error.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>
#include <thread>

using namespace native;

TEST(Wrapper, EachObjectEndsOnceByItsOwnDestructorHoweverItWasWrapped) {
    const TestEngine engine(TestEngine::notStarted);
    void* const folder = engine->create(kType_cFolderObject);
    void* const camera = engine->create(kType_cCamera);
    engine->set(camera, "name", "lens");

    const engine::cGameEntity first(folder), second(camera);
    const engine::cFolderObject again(folder);
    const engine::cCamera asCamera(camera);
    // A wrapper does not check its class against the object: this one holds a camera as a
    // transform. It is still equal to the others of that camera, as equality goes by object.
    const engine::sTransform asAnother(camera);
    EXPECT_EQ(first, again);
    EXPECT_EQ(second, asAnother);
    EXPECT_NE(first, second);
    EXPECT_EQ(second.type(), kType_cCamera);

    engine->destroy(camera);
    // Three wrappers share the camera, yet its destructor runs once, and the folder's is not
    // touched.
    EXPECT_EQ(engine->destructions(kType_cCamera), 1);
    EXPECT_EQ(engine->destructions(kType_cFolderObject), 0);
    EXPECT_TRUE(first);
    EXPECT_FALSE(second || asCamera || asAnother);

    engine->destroy(folder);
    EXPECT_EQ(engine->destructions(kType_cFolderObject), 1);
    EXPECT_EQ(engine->destructions(kType_cCamera), 1);
    EXPECT_EQ(engine->liveBlocks(), 0);
    // The table of bound objects must be empty again, or it would grow with each object ever
    // wrapped.
    EXPECT_EQ(engine::boundObjects(), 0u);

    // Using a wrapper whose object has ended throws in the same way as using one that never had an
    // object.
    EXPECT_THROW(second.name(), stage::NullReference);
    EXPECT_THROW(engine::cGameEntity().name(), stage::NullReference);
    EXPECT_THROW(first.type(), stage::NullReference);
}

// The engine's own deletions may come from any thread, and of objects that we never saw.
TEST(Wrapper, ManyThreadsWrapAndDelete) {
    const TestEngine engine(TestEngine::notStarted);
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&] {
            for (int i = 0; i < 500; ++i) {
                void* const object = engine->create(i % 2 ? kType_cCamera : kType_cFolderObject);
                engine::cGameEntity wrapper;
                // Every third object is never wrapped, so the deletion also meets objects that are
                // not in the table of bound objects. The wrapper is then empty from the start.
                if (i % 3) wrapper = engine::cGameEntity(object);
                engine->destroy(object);
                EXPECT_FALSE(wrapper);
            }
        });
    for (auto& thread : threads) thread.join();
    // Four threads with 500 objects each make 2000, each destroyed once.
    EXPECT_EQ(engine->destructions(kType_cCamera) + engine->destructions(kType_cFolderObject), 2000);
    EXPECT_EQ(engine->liveBlocks(), 0);
    EXPECT_EQ(engine::boundObjects(), 0u);
}

namespace {
// An engine object with a virtual table of its own.
struct HandMade {
    explicit HandMade(void (*destructor)(void*)) : slots{nullptr, nullptr, reinterpret_cast<void*>(destructor)} {}
    void end() { reinterpret_cast<void (*)(void*)>(table[1])(this); }

    // The first data member, so it lies where an object with virtual functions keeps the pointer
    // to its table.
    void** table = slots + 2;
    void* rest[2] = {};
    void* slots[4];
};
} // namespace

// An object that ends without its deleting destructor is not heard of; the next one in its block is another object.
TEST(Wrapper, ANewObjectInTheBlockOfAnotherIsBoundAfresh) {
    static int destroyed;
    destroyed = 0;
    HandMade object([](void*) { ++destroyed; });
    const engine::sBindingBase old(&object);
    // Puts the object's own table back, as constructing a new object in the same block would. This
    // is what tells the second wrapper that the address now belongs to another object.
    object.table = object.slots + 2;
    const engine::sBindingBase current(&object);
    // The old wrapper must not come to life again just because the address is the same.
    EXPECT_FALSE(old);
    EXPECT_EQ(current.__Instance(), &object);

    object.end();
    EXPECT_FALSE(current);
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(object.table, object.slots + 2);
}

// A destructor may call us, and whoever calls us is bound.
TEST(Wrapper, AnObjectThatIsWrappedInItsDestructorEndsAsWell) {
    // Static, so that the destructor below can store a wrapper in it without a capture.
    static engine::sBindingBase last;
    HandMade object([](void* self) { last = engine::sBindingBase(self); });
    const engine::sBindingBase first(&object);
    object.end();
    // The wrapper made inside the destructor differs from an empty one, so it really was bound. It
    // must nevertheless be null once the object has ended.
    EXPECT_NE(last, engine::sBindingBase());
    EXPECT_FALSE(first || last);
}
