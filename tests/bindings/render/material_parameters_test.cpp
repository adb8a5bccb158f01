/*
 * Checks how the parameters and arrays of a material set become plain values. The table everyKind
 * tells for each type which getter the reader must use and what it answers. makeSet() builds a set
 * from it whose getters fail the test when they are asked for a parameter of another type. The
 * tests then compare what parametersOf() and arraysOf() return, while sets without a template are
 * made and read in a way of their own.
 */
#include "bindings/render/classes.h"
#include "bindings/render/material_parameters.h"
#include "native/engine/builders/material.h"
#include "support/print_maths.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace engine {
using enum eMaterialParamType;

namespace {

// What a set answers for one plain parameter, or for each element of one array.
struct Given {
    eMaterialParamType type;
    const char* getter;
    // Empty for the types that have no getter.
    std::function<standin::Value(int element)> value;
};

// Shared by the curve and the gradient below. They are static because the answers hold pointers
// into them.
const float ends[] = {0, 1}, falling[] = {4, 2};

// A row's place is its parameter index, and for the known types it must also equal the number of
// the type, since the tests look values up by type. Rows 12 and 13 hold types that cannot be read.
const Given everyKind[] = {
    {kInt, "getIntByID", [](int i) { return 16777217 + i; }},
    {kFloat, "getFloatByID", [](int i) { return 0.5f + i; }},
    {kVector2, "vector2ByID", [](int i) { return sVector2{1, 2.f + i}; }},
    {kVector3, "vector3ByID", [](int i) { return sVector3{1, 2, 3.f + i}; }},
    {kVector4, "vector4ByID", [](int i) { return sVector4{1, 2, 3, 4.f + i}; }},
    {kColor, "colorByID", [](int i) { return sColor{0.1f, 0.2f, 0.3f, float(i)}; }},
    {kTexture, "getTexturePlatformIDByID", [](int i) { return i - 1; }},
    {kRange, "getFloatByID", [](int i) { return 0.25f + i; }},
    {kBool, "getBoolByID", [](int i) { return i % 2 == 0; }},
    {kHDRColor, "hDRColorByID", [](int i) { return sHDRColor{7, 0, 0, float(i)}; }},
    {kFloatCurve, "floatCurveByID",
     [](int) { return sMinMaxCurveVector2{1, 2, 0, 0, 3, falling, ends, 0, 0, 0, 0, nullptr, nullptr}; }},
    {kColorCurve, "colorCurveByID",
     [](int) {
         // ends + 1 leaves a single number, the 1 for red, so this channel can have one key only.
         // The other channels start at the 0 of ends.
         return sColorGradientVector2{
             0, {0, 1, ends + 1, ends, ends, ends, ends}, {}, {0, 0, 0.5f, nullptr, nullptr}, {}};
     }},
    {kUnknow, "", nullptr},
    {eMaterialParamType(12), "", nullptr},
};
constexpr int kinds = std::size(everyKind);

// Answers as the engine does: by index, and by sub-index for arrays, -1 for the whole.
void* makeSet(const TestEngine& engine) {
    void* const set = engine->create(kType_sMaterialParamSet);
    // Turns a function of the index into an answer. The first argument of these members is the
    // index.
    const auto answer = [&](const char* member, auto value) {
        engine->set(set, member,
                    [value](const standin::Arguments& a) -> standin::Value { return value(a[0].as<int>()); });
    };
    engine->set(set, "paramNum", kinds);
    engine->set(set, "arrayParamCount", kinds);
    answer("getParamTypeByID", [](int i) { return everyKind[i].type; });
    answer("getArrayParamTypeByID", [](int i) { return everyKind[i].type; });
    // The first parameter has no name, which must read as an empty one.
    answer("getShaderValueNameByID", [](int i) { return i ? "_P" + std::to_string(i) : standin::Value(); });
    answer("getShaderValueNameOfArrayParamByID", [](int i) { return "_A" + std::to_string(i); });
    // Array 1, the floats, is empty; the others have two elements.
    answer("getArrayParamValueCount", [](int i) { return i == 1 ? 0 : 2; });
    for (const Given& given : everyKind)
        if (given.value)
            engine->set(set, given.getter, [getter = std::string(given.getter)](const standin::Arguments& a) {
                // Looked up by index, not taken from the loop, because kFloat and kRange share
                // getFloatByID and the later answer replaces the earlier.
                const Given& asked = everyKind[a[0].as<int>()];
                EXPECT_EQ(asked.getter, getter);
                const int element = a[1].as<int>();
                // -1 asks for the whole parameter and is answered as element 5, so that it cannot
                // be mistaken for element 0 or 1 of an array.
                return asked.value(element < 0 ? 5 : element);
            });
    return set;
}

TEST(MaterialParameters, EveryKindOfValue) {
    const TestEngine engine;
    const auto parameters = parametersOf(sMaterialParamSet(makeSet(engine)));
    ASSERT_EQ(parameters.size(), std::size_t(kinds));
    EXPECT_EQ(parameters[0].name, "");
    EXPECT_EQ(parameters[3].name, "_P3");
    EXPECT_EQ(parameters[3].type, kVector3);

    const auto value = [&]<class T>(eMaterialParamType type, const T& wanted) {
        const T* const found = std::get_if<T>(&parameters.at(int(type)).value);
        // The kind of the value counts as well: a number of the wrong C++ type is not found. The
        // ASSERT leaves just this lambda, so the other types are still checked.
        ASSERT_TRUE(found) << "type " << int(type);
        EXPECT_EQ(*found, wanted) << "type " << int(type);
    };
    // 16777217 + 5, kept as a whole number.
    value(kInt, 16777222);
    value(kFloat, 5.5f);
    // Element 5 gives 2 + 5 = 7, and the places that a shorter vector lacks are 0.
    value(kVector2, stage::Vector4{1, 7, 0, 0});
    value(kVector3, stage::Vector4{1, 2, 8, 0});
    value(kVector4, stage::Vector4{1, 2, 3, 9});
    value(kColor, stage::Color{0.1f, 0.2f, 0.3f, 5});
    value(kTexture, TextureId{4});
    value(kRange, 5.25f);
    // A bool becomes a float. Element 5 is odd, hence false and 0.
    value(kBool, 0.f);
    value(kHDRColor, stage::Color{7, 0, 0, 5});
    // At time 1 the curve has fallen to 2, and the factor 3 makes it 6.
    EXPECT_EQ(std::get<stage::MinMaxCurve>(parameters[int(kFloatCurve)].value).at(1), 6);
    EXPECT_EQ(std::get<stage::MinMaxGradient>(parameters[int(kColorCurve)].value).at(0), (stage::Color{1, 0, 0, 0.5f}));
    // A type that cannot be read keeps its entry, with the first alternative of the variant as its
    // value, so the indices of the others do not shift.
    for (int unknown : {12, 13}) EXPECT_EQ(parameters[unknown].value.index(), 0u);
}

TEST(MaterialParameters, ASetWithoutTemplateHasEntriesOfItsOwn) {
    const TestEngine engine;
    const sMaterialParamSet set(
        standin::createMaterial(engine, {.parameters = {{"_Blush", kFloat, 0.5f},
                                                        {"_Skin", kColor, sColor{1, 0.5f, 0.25f, 1}},
                                                        {"_Lips", kTexture, 7},
                                                        {"_Age", kInt, 3}},
                                         .hasTemplate = false}));
    const auto parameters = parametersWithoutTemplate(set);
    ASSERT_EQ(parameters.size(), 4u);
    EXPECT_EQ(parameters[1].name, "_Skin");
    EXPECT_EQ(std::get<float>(parameters[0].value), 0.5f);
    EXPECT_EQ(std::get<stage::Color>(parameters[1].value), (stage::Color{1, 0.5f, 0.25f, 1}));
    EXPECT_EQ(std::get<TextureId>(parameters[2].value), TextureId{7});
    // Without a template an int parameter keeps its entry, but gets no value.
    EXPECT_EQ(parameters[3].value.index(), 0u) << "no whole numbers";
}

TEST(MaterialParameters, ArraysAreNumbersVectorsOrTextures) {
    const TestEngine engine;
    const auto arrays = arraysOf(sMaterialParamSet(makeSet(engine)));
    ASSERT_EQ(arrays.size(), std::size_t(kinds));
    EXPECT_EQ(arrays[0].name, "_A0");
    // A float cannot hold 16777217, which is 2^24 + 1, and rounds it to the even neighbour
    // 16777216. The next element, 16777218, fits.
    EXPECT_EQ(arrays[int(kInt)].numbers, (std::vector<float>{16777216, 16777218}));
    EXPECT_TRUE(arrays[int(kFloat)].numbers.empty());
    EXPECT_EQ(arrays[int(kBool)].numbers, (std::vector<float>{1, 0}));
    EXPECT_EQ(arrays[int(kVector2)].vectors, (std::vector<stage::Vector4>{{1, 2, 0, 0}, {1, 3, 0, 0}}));
    EXPECT_EQ(arrays[int(kHDRColor)].vectors, (std::vector<stage::Vector4>{{7, 0, 0, 0}, {7, 0, 0, 1}}));
    // i - 1 for the elements 0 and 1, so a negative id passes through unchanged.
    EXPECT_EQ(arrays[int(kTexture)].textures, (std::vector<TextureId>{{-1}, {0}}));
    // An array fills the one list that suits its type.
    EXPECT_TRUE(arrays[int(kTexture)].numbers.empty());
}

} // namespace
} // namespace engine
