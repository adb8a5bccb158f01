/*
 * Moves box and mesh colliders about and checks which changes Contacts reports for one of them,
 * the ball. Contacts remembers what touched at the previous look, so each result depends on the
 * looks before it. A test therefore has to look after each move whose changes it wants to tell
 * apart.
 */
#include "stage/physics/contacts.h"
#include "support/app.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using testing::IsEmpty;
using enum Contacts::Change;

namespace {

class ContactsTest : public AppTest {
protected:
    static Ref<BoxCollider> box(const Vector3& position, const char* tag = "") {
        const auto object = newObject("Box");
        object->setPosition(position);
        object->tag = tag;
        return object->add<BoxCollider>();
    }
    std::vector<Contacts::Change> look(std::string_view tag = "") {
        std::vector<Contacts::Change> changes;
        contacts.look(*ball->object(), tag, [&](Contacts::Change change) { changes.push_back(change); });
        return changes;
    }

    const Ref<BoxCollider> ball = box({});
    Contacts contacts;
};

} // namespace

TEST_F(ContactsTest, BeginAndEndOnce) {
    const auto wall = box({5, 0, 0});
    EXPECT_THAT(look(), IsEmpty());
    // The unit boxes are now 0.5 apart in x and 0.9 in y, so they still overlap by 0.1 in height.
    ball->object()->setPosition({4.5f, 0.9f, 0});
    EXPECT_THAT(look(), ElementsAre(collisionEnter));
    EXPECT_THAT(look(), IsEmpty());
    const auto gate = box({4, 0, 0});
    gate->isTrigger = true;
    EXPECT_THAT(look(), ElementsAre(triggerEnter));
    ball->object()->setPosition({});
    EXPECT_THAT(look(), ElementsAre(collisionExit, triggerExit));
    ball->object()->setPosition({4.5f, 0, 0});
    // This look only records both contacts, so that the next one has something to end.
    look();
    destroy(wall->object());
    gate->object()->setActive(false);
    EXPECT_THAT(look(), ElementsAre(collisionExit, triggerExit));
}

TEST_F(ContactsTest, CountOnlyWithTheTag) {
    box({0.5f, 0, 0}, "player");
    // A contact passed over for its tag is not remembered either, or the next look would find
    // nothing new.
    EXPECT_THAT(look("enemy"), IsEmpty());
    EXPECT_THAT(look("player"), ElementsAre(collisionEnter));
}

// Where the boxes round two things overlap, the things themselves may not.
TEST_F(ContactsTest, FollowTheShapes) {
    // The centres are 1.56 apart, but the ball's edge reaches 0.71 and the turned face 0.5 along
    // that line, 1.21 in all. At 0.8 the centres are only 1.13 apart.
    const auto turned = box({1.1f, 0, 1.1f});
    turned->object()->setRotation(Quaternion::euler(0, 45, 0));
    EXPECT_THAT(look(), IsEmpty());
    turned->object()->setPosition({0.8f, 0, 0.8f});
    EXPECT_THAT(look(), ElementsAre(collisionEnter));

    const auto slope = newObject("Slope")->add<MeshCollider>();
    const Vector3 corners[] = {{-9, -9, -9}, {-9, -9, 9}, {9, 9, -9}, {9, 9, 9}};
    slope->setTriangles(corners, std::array{0u, 1u, 2u, 2u, 1u, 3u});
    EXPECT_THAT(look(), ElementsAre(collisionEnter));
    // The ball stays within the bounds of the slope but is about 4.2 from its surface.
    ball->object()->setPosition({-3, 3, 0});
    EXPECT_THAT(look(), ElementsAre(collisionExit, collisionExit));
}

TEST_F(ContactsTest, BeginAlsoWhereThinThingsCrossAtASmallAngle) {
    ball->size = {10, 0.01f, 0.01f};
    const auto bar = box({});
    bar->size = ball->size;
    // Near 10000 neighbouring floats are about 0.001 apart, a tenth of the thickness of these
    // bars.
    for (const Vector3& place : {Vector3(), Vector3{10000, 0, 3000}})
        for (const float angle : {5.f, 2.f}) {
            ball->object()->setPosition(place);
            bar->object()->setPlacement(place + Vector3{0, 0.1f, 0}, Quaternion::euler(0, 0, angle));
            EXPECT_THAT(look(), ElementsAre(collisionEnter)) << angle << " degrees, at " << place.x;
            // Each bar reaches 0.005 from its middle in z, so a shift of 0.02 leaves a gap of
            // 0.01.
            bar->object()->setPosition(place + Vector3{0, 0.1f, 0.02f});
            EXPECT_THAT(look(), ElementsAre(collisionExit)) << "they pass each other";
        }
}
