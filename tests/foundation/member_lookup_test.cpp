/*
 * Reads and writes members by a dotted path over types described with DESCRIBE, and checks when
 * members of a base are found.
 */
#include "foundation/member_lookup.h"
#include <gtest/gtest.h>

namespace {

using namespace foundation::SerializedPropertyExtensions;

struct Module {
    bool enabled = true;
    DESCRIBE(Module, enabled)
};
struct Shape : Module {
    float radius = 1;
    DESCRIBE(Shape, base(Module), radius)
};
struct System {
    Shape shape;
    DESCRIBE(System, shape)
};

TEST(MemberLookup, SearchesBasesOnlyWhenAsked) {
    System system;
    EXPECT_EQ(*GetValue<float>(system, "shape.radius"), 1);
    // The base's member is not found unless the last argument asks for bases.
    EXPECT_EQ(GetValue<bool>(system, "shape.enabled"), nullptr);
    EXPECT_TRUE(*GetNestedObject<bool>("shape.enabled", system, true));
    // Reading through a missing step throws, while writing through one, below, only returns false.
    EXPECT_THROW(GetValue<float>(system, "noise.scale.x"), stage::NullReference);

    EXPECT_TRUE(SetValue(system, "shape.radius", 2.0f));
    EXPECT_EQ(system.shape.radius, 2);
    EXPECT_FALSE(SetValue(system, "shape.enabled", false));
    EXPECT_FALSE(SetValue(system, "noise.scale.x", 2.0f));
    EXPECT_TRUE(SetFieldOrPropertyValue("enabled", system.shape, false, true));
    EXPECT_FALSE(system.shape.enabled);
    EXPECT_EQ(GetFieldOrPropertyType("radius", system.shape)->kind, stage::Type::floating);
}

} // namespace
