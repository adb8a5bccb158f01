/*
 * Checks casting rays and finding nearest points, both on single colliders and across the whole
 * scene through castRay. Boxes are compared with results worked out by hand. Meshes are compared
 * with a slow search over the same triangles, each in a collider of its own, so both sides must be
 * given the same placement.
 */
#include "stage/core/random.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/copy.h"
#include "support/app.h"
#include "support/print_maths.h"

using namespace stage;

namespace {

using RayCastTest = AppTest;

Ref<BoxCollider> box(const Vector3& position, int layer = 0) {
    const auto object = newObject("Box");
    object->setPosition(position);
    object->layer = layer;
    return object->add<BoxCollider>();
}

TEST_F(RayCastTest, TheNearestOfThoseThatCount) {
    const auto near = box({0, 0, 5}), far = box({0, 0, 10}, 3), ignored = box({0, 0, 2}, 2);
    // The direction has length 7, yet the distance expected below is 4.5, from the origin to the
    // near face, so distances do not scale with the direction.
    const Ray forward{{}, {0, 0, 7}};
    // The box on layer 2 is closer, but the default mask passes over it.
    const auto first = castRay(forward);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->collider, near);
    EXPECT_EQ(first->point, Vector3(0, 0, 4.5f));
    EXPECT_EQ(first->normal, Vector3(0, 0, -1));
    EXPECT_FLOAT_EQ(first->distance, 4.5f);
    EXPECT_EQ(castRay(forward, infinity, 1 << 3)->collider, far);
    EXPECT_FALSE(castRay(forward, 4));
    // Asking a collider directly takes no account of its layer.
    EXPECT_TRUE(ignored->cast(forward));
    near->setEnabled(false);
    EXPECT_EQ(castRay(forward)->collider, far);
    destroy(far->object());
    EXPECT_FALSE(castRay(forward));
    // From inside, and along nothing.
    EXPECT_FALSE(ignored->cast({{0, 0, 2}, Vector3::forward}));
    EXPECT_FALSE(ignored->cast({{}, {}}));
}

TEST_F(RayCastTest, FollowsTurnedAndStretchedObjects) {
    const auto collider = box({0, 0, 10});
    collider->object()->setRotation(Quaternion::euler(0, 45, 0));
    collider->object()->setLocalScale({2, 2, 4});
    const auto hit = castRay({{0, 0.5f, 0}, Vector3::forward});
    ASSERT_TRUE(hit);
    // The half sizes are 1, 1 and 2. Turned by 45 degrees, the side at local x = 1 crosses the ray
    // √2 before the centre, at about 8.59.
    EXPECT_NEAR(hit->distance, 10 - std::sqrt(2.f), 1e-4f);
    EXPECT_EQ(hit->normal, normalized(Vector3(1, 0, -1)));
    EXPECT_EQ(collider->nearest({0, 5, 10}), Vector3(0, 1, 10));
    // A point inside the box is its own nearest point.
    EXPECT_EQ(collider->nearest({0, 0.5f, 10}), Vector3(0, 0.5f, 10));
}

// Sorting the triangles of a mesh takes its time.
TEST_F(RayCastTest, EndlessRaysAskOnlyWhatTheyMeet) {
    struct Asked : BoxCollider {
        // Counting here shows whether the exact test was reached, which castRay should avoid for a
        // collider whose bounds the ray misses. The method is const, hence the mutable counter.
        Hit castLocally(const Ray& ray) const override { return ++times, BoxCollider::castLocally(ray); }
        mutable int times = 0;
    };
    const auto met = newObject("Met")->add<Asked>(), missed = newObject("Missed")->add<Asked>();
    met->object()->setPosition({0, 0, 5});
    missed->object()->setPosition({5, 0, 5});
    EXPECT_TRUE(castRay({{}, Vector3::forward}));
    EXPECT_EQ(met->times, 1);
    EXPECT_EQ(missed->times, 0);
}

// Against every triangle, one by one.
TEST_F(RayCastTest, FindsWhatAPatientSearchFinds) {
    Random random(7);
    const auto point = [&](float size) {
        return Vector3{random.between(-size, size), random.between(-size, size), random.between(-size, size)};
    };
    // The first triangle uses one NaN corner three times. It must neither be hit nor spoil the
    // search for the others.
    std::vector<Vector3> positions{{NAN, 0, 0}};
    std::vector<std::uint32_t> indices{0, 0, 0};
    const auto all = newObject("All");
    std::vector<Ref<MeshCollider>> each;
    const auto placed = [](const Ref<SceneObject>& object) {
        object->setPosition({1, 2, 3});
        object->setRotation(Quaternion::euler(20, 30, 40));
        // The negative factor mirrors the mesh and the uneven ones stretch it, so normals and
        // distances cannot simply be carried over from local space.
        object->setLocalScale({1, -2, 0.5f});
        return object->add<MeshCollider>();
    };
    for (int i = 0; i < 150; ++i) {
        const Vector3 corner = point(3), triangle[] = {corner, corner + point(2), corner + point(2)};
        for (const Vector3& position : triangle) {
            indices.push_back(std::uint32_t(positions.size()));
            positions.push_back(position);
        }
        each.push_back(placed(newObject("One")));
        each.back()->setTriangles(triangle, std::array{0u, 1u, 2u});
    }
    placed(all)->setTriangles(positions, indices);
    // The copy is searched rather than the original, so the triangles have to survive copying too.
    const auto tree = copy(all)->component<MeshCollider>();
    int hits = 0;
    for (int i = 0; i < 100; ++i) {
        const Vector3 from = point(20);
        const Ray ray{from, all->position() + point(2) - from};
        float nearestHit = infinity, nearestPoint = infinity;
        for (const auto& one : each) {
            if (const auto hit = one->cast(ray)) nearestHit = std::min(nearestHit, hit->distance);
            nearestPoint = std::min(nearestPoint, distance(one->nearest(from), from));
        }
        const auto hit = tree->cast(ray);
        hits += hit.has_value();
        // Infinity minus infinity is NaN and would fail the comparison, so a miss on either side
        // becomes 1e9.
        EXPECT_NEAR(hit ? hit->distance : 1e9f, std::min(nearestHit, 1e9f), 1e-3f);
        // Triangles are hit from both sides, and the normal faces against the ray whichever side
        // that is.
        if (hit) EXPECT_LT(dot(hit->normal, ray.direction), 0);
        EXPECT_NEAR(distance(tree->nearest(from), from), nearestPoint, 1e-3f);
    }
    // Without enough hits the comparisons above would mostly match one miss with another.
    EXPECT_GT(hits, 20);
    // There are 1 + 150 * 3 = 451 positions, so index 5000 is out of range.
    EXPECT_THROW(tree->setTriangles(positions, std::array{0u, 1u, 5000u}), IndexError);
}

} // namespace
