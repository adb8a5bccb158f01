/*
 * Tries out the descriptions that DESCRIBE attaches to types: finding and assigning fields by
 * path, calling operations by name, copying fields and parsing enumerations. The types form a
 * small family, in which Chair takes in the fields of Part and lists its own, while Seat stays
 * undescribed. A name that is not found usually gives null or false, whereas a wrong type throws
 * CastError.
 */
#include "stage/core/describe.h"
#include "stage/core/value.h"
#include <gtest/gtest.h>

namespace stage {
namespace {

// Counting goes on after the explicit 5, so ONLY_INVITE is 6, while 3 and 4 have no name.
ENUMERATION(Privacy, NONE, PASSWORD, ONLY_FRIEND = 5, ONLY_INVITE)

struct Shape {
    float radius = 1;
    DESCRIBE(Shape, radius)
};

// Something with an interface, so that a Ref to that does not begin where the object does.
struct Seat {
    virtual ~Seat() = default;
    int number = 0;
};

struct Part : Referable {
    OptText name;
    DESCRIBE(Part, name)
};

class Chair : public Part, public Seat {
public:
    MEMBER_ENUMERATION(Wood, oak, ash)

    Shape shape;
    std::optional<Shape> spare;
    std::shared_ptr<Shape> extra;
    std::vector<Ref<Part>> neighbours;
    std::array<Ref<Part>, 2> arms;
    Ref<Seat> seat;
    std::string heard;

    void move(float radius) { shape.radius = radius; }
    void say(std::string_view text) { heard = text; }
    void stop() { throw NotSupported("no"); }
    int secretCode() const { return m_secret; }

private:
    // Private, yet within reach of assign as it is listed in DESCRIBE. secretCode is not listed
    // and so cannot be called by name.
    int m_secret = 7;

    DESCRIBE(Chair, base(Part), shape, spare, extra, neighbours, arms, seat, obsolete(m_secret), operation(move),
             operation(say), operation(stop))
};

struct Nothing {
    DESCRIBE(Nothing)
};

// Without a description of its own it is treated as a Chair: inherited fields are found, legs is
// not.
struct Stool : Chair {
    int legs = 3; // nobody described it
};

TEST(Described, IsFoundByPath) {
    Stool stool;
    stool.name = "red";
    EXPECT_EQ(*find<float>(stool, "shape.radius"), 1);
    // An optional text is found as the text it holds, so the caller need not know that the field
    // can be absent.
    EXPECT_EQ(*find<std::string>(stool, "name"), "red");
    EXPECT_FALSE(find<std::string>(stool, "legs"));
    EXPECT_FALSE(find<OptText>(static_cast<Chair&>(stool), "name", Bases::ignored));
    EXPECT_FALSE(find<Shape>(stool, "spare")) << "there, but absent";
    // A path that ends at something absent gives null, but one that has to go on through it
    // throws.
    EXPECT_THROW(find<float>(stool, "spare.radius"), NullReference);
    EXPECT_THROW(find<float>(stool, "missing.radius"), NullReference);
    EXPECT_THROW(find<float>(stool, "shape.radius.more.still"), NullReference);
    EXPECT_THROW(find<int>(stool, "shape.radius"), CastError);

    EXPECT_TRUE(assign(stool, "shape.radius", 2.5f));
    // Assigning to an absent optional fills it. The path through the null extra further down
    // creates nothing and gives false.
    EXPECT_TRUE(assign(stool, "spare", Shape{4}));
    EXPECT_TRUE(assign(stool, "m_secret", 8));
    EXPECT_EQ(stool.shape.radius, 2.5f);
    EXPECT_EQ(stool.spare->radius, 4);
    EXPECT_EQ(stool.secretCode(), 8);
    EXPECT_FALSE(assign(stool, "shape.colour", 1));
    EXPECT_FALSE(assign(stool, "extra.radius", 1.f));
    // Types must match exactly; an int is not converted to the float of the field.
    EXPECT_THROW(assign(stool, "shape.radius", 2), CastError);
}

TEST(Described, HearsMessages) {
    Stool stool;
    EXPECT_TRUE(call(described(stool), "move", 3.f));
    EXPECT_TRUE(call(described(stool), "say", "hello"));
    EXPECT_EQ(stool.shape.radius, 3);
    EXPECT_EQ(stool.heard, "hello");
    EXPECT_FALSE(call(described(stool), "secretCode", {}));
    EXPECT_THROW(call(described(stool), "move", "far"), CastError);
    // An exception thrown inside the operation reaches the caller unchanged.
    EXPECT_THROW(call(described(stool), "stop", {}), NotSupported);
    Nothing nothing;
    EXPECT_FALSE(call(described(nothing), "stop", {}));
}

TEST(Described, CopiesKeepTheirTreeTogether) {
    const auto chair = std::make_shared<Chair>(), copy = std::make_shared<Chair>();
    const auto outside = std::make_shared<Part>();
    chair->name = "red";
    chair->number = 1;
    chair->extra = std::make_shared<Shape>(Shape{9});
    chair->neighbours = {chair.get(), outside.get(), nullptr};
    chair->arms = {outside.get(), chair.get()};
    chair->seat = chair.get();
    copy->number = 2;

    // The function answers for each identity met in a Ref with the pair of original and copy, or
    // with an empty Twin for objects outside the copied tree. References to the chair are thus
    // turned to the copy, while those to outside and null stay as they are.
    copyFields(described(*chair), described(*copy), [&](std::uint64_t identity) {
        return identity == chair->identity() ? Twin{chair.get(), copy.get()} : Twin{};
    });
    EXPECT_EQ(copy->name, "red");
    EXPECT_EQ(copy->neighbours, (std::vector<Ref<Part>>{copy.get(), outside.get(), nullptr}));
    EXPECT_EQ(copy->arms, (std::array<Ref<Part>, 2>{outside.get(), copy.get()}));
    // number tells the two chairs apart: Seat is not described, so the copy kept its 2. The
    // Ref<Seat> must also point at the Seat part within the copy, not at its beginning.
    EXPECT_EQ(copy->seat->number, 2);
    EXPECT_EQ(chair->seat->number, 1);

    // The shape behind the shared pointer was copied too, so a change to one leaves the other
    // alone.
    copy->extra->radius = 5;
    EXPECT_EQ(chair->extra->radius, 9);
}

TEST(Described, EnumerationsGoByName) {
    EXPECT_EQ(parseEnum<Privacy>("ONLY_INVITE"), Privacy(6));
    EXPECT_EQ(parseEnum<Privacy>("password", Case::ignored), Privacy::PASSWORD);
    EXPECT_EQ(parseEnum<Privacy>("5", Case::ignored), Privacy::ONLY_FRIEND);
    // With exact matching, neither another case nor a number is accepted; Case::ignored above
    // allows both.
    for (const char* unknown : {"password", "5", "", "ONLY_FRIEND = 5"})
        EXPECT_THROW(parseEnum<Privacy>(unknown), ArgumentError) << unknown;
    // A value without a name is written as its number.
    EXPECT_EQ(format("{0} {1} {2}", Privacy::NONE, Privacy::ONLY_FRIEND, Privacy(3)), "NONE ONLY_FRIEND 3");
    EXPECT_EQ(parseEnum<Chair::Wood>(toText(Chair::Wood::ash)), Chair::Wood::ash);
}

} // namespace
} // namespace stage
