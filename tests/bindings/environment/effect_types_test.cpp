/*
 * Checks that effectTypesOf takes its length from postProcessingCount and its values from the
 * array the engine fills.
 */
#include "bindings/environment/classes.h"
#include "bindings/environment/effect_types.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

namespace engine {
namespace {

TEST(EffectTypes, TheListIsAsLongAsTheEngineSays) {
    const TestEngine engine;
    void* const entity = engine->create(kType_cPostProcessingNode);
    engine->set(entity, "getPostProcessingTypeList", [](const standin::Arguments& arguments) -> standin::Value {
        const int written[] = {9, 13, 99};
        std::memcpy(arguments[0].as<int*>(), written, sizeof written);
        return {};
    });
    // No count is set yet, so the list is empty although the function would write three numbers.
    EXPECT_TRUE(effectTypesOf(cPostProcessing(entity)).empty());
    engine->set(entity, "postProcessingCount", 3);
    // 99 passes through unchanged, as a cast value.
    EXPECT_THAT(
        effectTypesOf(cPostProcessing(entity)),
        testing::ElementsAre(ePostProcessingType::kBloom, ePostProcessingType::kGlitch, ePostProcessingType(99)));
}

} // namespace
} // namespace engine
