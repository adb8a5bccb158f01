// What the users of one material have in common: everything of a material set of the engine but the values of its
// parameters.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class sMaterialParamSet;
}
namespace stage {
class Material;
}

namespace render_host {

struct MaterialKey {
    std::string shaderName;
    std::map<std::string, bool> keyWords; // on or off
    int srcBlend = 0, dstBlend = 0;       // 0 to 10, see stage/graphics/shader.h
    int cullMode = 0;
    int renderQueue = -1; // 0 or below: the shader's
    std::string renderType = "Unknown";
    std::vector<std::string> disablePasses;
    int zwrite = 0;            // of what is blended by alpha
    std::int64_t keyValue = 0; // 0: not computed yet

    static MaterialKey FromMaterialParamSet(const engine::sMaterialParamSet& set);
    // With another transparency than the set's: 1 cannot be seen through, below 0 the set's blending decides.
    static MaterialKey FromMaterialParamSet(const engine::sMaterialParamSet& set, float transparency);
    static MaterialKey FromMirelMaterial(const stage::Material& material);

    // A sum of the settings, which different ones may share.
    static std::int64_t GenerateMaterialKey(MaterialKey& key);
    static std::int64_t KeywordId(std::string_view text);
    void SetKeywordEnable(const std::string& keyword, bool enable);

    static bool ValidCullMode(int mode) { return mode >= 0 && mode <= 2; }
    static bool ValidBlendMode(int mode) { return mode >= 0 && mode <= 10; }

    // The settings decide; a keyword that is off is as good as absent.
    bool operator==(const MaterialKey& other) const;
};

} // namespace render_host
