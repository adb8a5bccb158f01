// Makes the engine's material sets, for tests and demo worlds.
#pragma once
#include "native/engine/builders/list.h"
#include <memory>

namespace standin {

// Answers the engine's questions about a material from a plain description. createMaterial moves
// the description into shared storage and sets members on a new engine object: lookups by index,
// by the name of a shader property and by array element, with keyword objects and plain settings
// beside them. The lookups read that one constant copy, so a parameter changes later only if its
// Value is a function. An index past the end or an unknown name yields an empty Value.
struct MaterialParameter {
    std::string name; // of the shader's property
    eMaterialParamType type;
    Value value; // or a function that is asked at each read
};
struct MaterialArray {
    std::string name;
    eMaterialParamType type;
    std::vector<Value> values;
};

struct Material {
    std::string shader = "Vorko/Scene/Base";
    std::string name = "Scene/Base";
    std::vector<MaterialParameter> parameters = {};
    std::vector<MaterialArray> arrays = {};
    std::vector<std::pair<std::string, bool>> keywords = {}; // on or off
    std::vector<std::string> disabledPasses = {};
    int srcBlend = 1, dstBlend = 0; // 5 and 10 blend by alpha
    int cullMode = 2;               // 0 neither side, 1 front, 2 back
    int renderQueue = 2000;
    std::string renderType = "Opaque";
    float transparency = -1; // below 0 the set has none
    bool hasTemplate = true; // without, the engine answers to entries of their own
};

// The set ends with its owner, if it has one.
inline void* createMaterial(Control& engine, Material content, void* owner = nullptr) {
    void* const set = engine.create(kType_sMaterialParamSet, owner);
    // The closures below copy this pointer, so the content lives as long as one of them does, also
    // after this function has returned.
    const auto held = std::make_shared<const Material>(std::move(content));
    // Sets a member that takes an index as its first argument. list is a pointer to a member of
    // Material, so the same code serves parameters and arrays.
    const auto at = [&](const std::string& member, auto list, auto answer) {
        engine.set(set, member, [=](const Arguments& arguments) -> Value {
            const auto& all = (*held).*list;
            const auto index = arguments[0].as<std::size_t>();
            return index < all.size() ? answer(all[index], arguments) : Value();
        });
    };
    const auto called = [&](const char* member, auto answer) {
        engine.set(set, member, [=](const Arguments& arguments) -> Value {
            // Searches in order, so of two parameters with the same name the first one answers.
            for (const auto& parameter : held->parameters)
                if (parameter.name == arguments[0].as<std::string>()) return answer(parameter, arguments);
            return {};
        });
    };
    using To = const Arguments&;
    const auto type = [](const auto& parameter, To) { return Value(parameter.type); };
    const auto name = [](const auto& parameter, To) { return Value(parameter.name); };
    const auto value = [](const MaterialParameter& parameter, To) {
        // A function is called anew at each read, without arguments; anything else is returned as
        // it was given.
        const auto function = parameter.value.function();
        return function ? (*function)({}) : parameter.value;
    };

    engine.set(set, "paramNum", held->parameters.size());
    // Only one of the two spellings is set: with a template getParamTypeByID, without one
    // getParamTypeByIDNoneTemplate.
    const std::string kind = held->hasTemplate ? "" : "NoneTemplate";
    at("getParamTypeByID" + kind, &Material::parameters, type);
    at("getShaderValueNameByID" + kind, &Material::parameters, name);
    // Unlike the two above, these are set whether or not there is a template.
    for (const char* member :
         {"getFloatByIDNoneTemplate", "colorByIDNoneTemplate", "getTexturePlatformIDByIDNoneTemplate"})
        at(member, &Material::parameters, value);
    called("getParamTypeByShaderValueName", type);
    engine.set(set, "arrayParamCount", held->arrays.size());
    at("getArrayParamTypeByID", &Material::arrays, type);
    at("getShaderValueNameOfArrayParamByID", &Material::arrays, name);
    at("getArrayParamValueCount", &Material::arrays, [](auto& array, To) { return Value(array.values.size()); });

    // The second argument is -1 for a parameter, else it names an element of an array.
    for (const char* member :
         {"getIntByID", "getFloatByID", "getBoolByID", "vector2ByID", "vector3ByID", "vector4ByID", "colorByID",
          "hDRColorByID", "getTexturePlatformIDByID", "floatCurveByID", "colorCurveByID"})
        engine.set(set, member, [=](const Arguments& arguments) -> Value {
            const auto index = arguments[0].as<std::size_t>(), element = arguments[1].as<std::size_t>();
            // The sign is tested on the int, since element is unsigned and cannot show it.
            // Arguments (2, -1) read the third parameter, (0, 3) the fourth element of the first
            // array.
            if (arguments[1].as<int>() < 0)
                return index < held->parameters.size() ? value(held->parameters[index], arguments) : Value();
            // The index has to be tested first, as the second test already reaches into that
            // array. An element goes back as stored: a function in it is not called here, as it
            // would be for a parameter.
            const bool isThere = index < held->arrays.size() && element < held->arrays[index].values.size();
            return isThere ? held->arrays[index].values[element] : Value();
        });
    // All of these give the same answer. The member's name does not convert anything, so the Value
    // has to hold what its reader expects.
    for (const char* member :
         {"getIntByShaderValueName", "getFloatByShaderValueName", "getBoolByShaderValueName",
          "vector2ByShaderValueName", "vector3ByShaderValueName", "vector4ByShaderValueName", "colorByShaderValueName",
          "hDRColorByShaderValueName", "getTexturePlatformIDByShaderValueName"})
        called(member, value);

    std::vector<Value> keywords;
    for (const auto& [keyword, enable] : held->keywords) {
        // Each keyword is an engine object of its own. The set is its owner, so it needs no other
        // clean-up here.
        keywords.push_back(engine.create(kType_sMaterialKeyword, set));
        engine.set(keywords.back().as<void*>(), "keyword", keyword);
        engine.set(keywords.back().as<void*>(), "enable", enable);
    }
    setList(engine, set, "keywordNum", "getKeywordByIndex", std::move(keywords));
    // The names are copied into Values of their own; with no disabled passes the length is 0.
    setList(engine, set, "disablePassesNum", "getDisablePassName",
            std::vector<Value>(held->disabledPasses.begin(), held->disabledPasses.end()));

    // From here on the values are copied once, at creation, and no closure is asked for them.
    engine.set(set, "shaderName", held->shader);
    engine.set(set, "materialName", held->name);
    engine.set(set, "srcBlend", held->srcBlend);
    engine.set(set, "dstBlend", held->dstBlend);
    engine.set(set, "cullMode", held->cullMode);
    engine.set(set, "renderQueue", held->renderQueue);
    engine.set(set, "renderType", held->renderType);
    engine.set(set, "transparency", held->transparency);
    return set;
}

} // namespace standin
