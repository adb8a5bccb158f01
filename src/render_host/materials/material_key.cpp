/*
 * Boils the settings of a material down to a key, so that objects whose settings agree can share
 * one material. A key comes from an engine set or is read back from an existing material, and both
 * ways end by computing a sum that is kept in the key. The sum is not unique, so equality looks at
 * the settings themselves. Code that changes a setting afterwards has to clear the sum, because
 * one other than 0 is returned as it stands.
 */
#include "render_host/materials/material_key.h"
#include "bindings/render/classes.h"
#include "stage/graphics/material.h"
#include <tuple>

namespace render_host {
namespace {

// The views point into the key, which must outlive them. The map keeps its names sorted, so keys
// compare alike whatever order their keywords came in.
std::vector<std::string_view> keywordsOn(const MaterialKey& key) {
    std::vector<std::string_view> on;
    for (const auto& [keyword, enable] : key.keyWords)
        if (enable) on.push_back(keyword);
    return on;
}

} // namespace

MaterialKey MaterialKey::FromMaterialParamSet(const engine::sMaterialParamSet& set) {
    return FromMaterialParamSet(set, set.transparency());
}

MaterialKey MaterialKey::FromMaterialParamSet(const engine::sMaterialParamSet& set, float transparency) {
    MaterialKey key;
    key.shaderName = set.shaderName().value_or("");
    key.cullMode = ValidCullMode(set.cullMode()) ? set.cullMode() : 2;

    // A transparency of 0.5 takes blending 5 and 10 whatever the set says; 1 or -1 goes to the
    // other branch, where zwrite stays 0.
    if (transparency >= 0 && transparency < 1) {
        // Writing depth keeps the object's own far side from showing through.
        std::tie(key.srcBlend, key.dstBlend, key.zwrite) = std::tuple(5, 10, 1);
    } else {
        // The pair stands or falls with dstBlend: 11 gives 1 and 0, whatever srcBlend holds.
        const bool valid = ValidBlendMode(set.dstBlend());
        key.srcBlend = valid ? set.srcBlend() : 1;
        key.dstBlend = valid ? set.dstBlend() : 0;
    }

    key.renderQueue = set.renderQueue();
    key.renderType = set.renderType().value_or(key.renderType);
    for (int i = 0; i < set.disablePassesNum(); ++i)
        key.disablePasses.push_back(set.getDisablePassName(i).value_or(""));
    for (unsigned i = 0; i < set.keywordNum(); ++i) {
        const auto keyword = set.getKeywordByIndex(i);
        key.keyWords[keyword.keyword().value_or("")] = keyword.enable();
    }
    GenerateMaterialKey(key);
    return key;
}

MaterialKey MaterialKey::FromMirelMaterial(const stage::Material& material) {
    const auto setting = [&](const char* name, int otherwise) {
        return material.has(name) ? int(material.number(name)) : otherwise;
    };
    MaterialKey key;
    if (material.shader()) {
        key.shaderName = material.shader()->name;
        for (const stage::ShaderPass& pass : material.shader()->passes)
            if (!material.passOn(pass.name)) key.disablePasses.push_back(pass.name);
    }
    key.cullMode = setting("_Cull", 2);
    key.dstBlend = setting("_DstBlend", 0);
    key.srcBlend = setting("_SrcBlend", 1);
    key.zwrite = setting("_ZWrite", 1);
    key.renderQueue = material.queue();
    if (const auto type = material.tag("RenderType"); !type.empty()) key.renderType = type;
    for (const std::string& keyword : material.keywords()) key.keyWords[keyword] = true;
    GenerateMaterialKey(key);
    return key;
}

std::int64_t MaterialKey::GenerateMaterialKey(MaterialKey& key) {
    if (key.keyValue) return key.keyValue;
    std::uint64_t sum = KeywordId(key.shaderName); // may wrap
    for (const std::string_view keyword : keywordsOn(key)) sum += KeywordId(keyword);
    for (const std::string& pass : key.disablePasses) sum += KeywordId(pass);
    sum += KeywordId(key.renderType);
    // For srcBlend 5, dstBlend 10, cullMode 2 and zwrite 1 this is 0x829 ^ 0x210 ^ 0x41A = 0xE23.
    // Blending 2 and 0 gives the same as 0 and 1, one of the cases that operator== tells apart.
    sum += ((key.srcBlend + 2 * key.dstBlend) ^ 0x830) ^ (2 * key.cullMode + 0x20C) ^ (2 * key.zwrite + 0x418);
    // The product comes before the xor: 3000 gives 6000 ^ 0x1060 = 1808. A negative queue adds
    // nothing.
    if (key.renderQueue >= 0) sum += std::int32_t(std::uint32_t(key.renderQueue) * 2 ^ 0x1060);
    return key.keyValue = std::int64_t(sum);
}

std::int64_t MaterialKey::KeywordId(std::string_view text) {
    std::uint64_t id = 0;
    // The place of a unit counts: "ab" gives 97 * 131 + 98 = 12805, and an empty text gives 0.
    for (const char16_t unit : stage::toUtf16(text)) id = id * 131 + unit;
    return std::int64_t(id);
}

void MaterialKey::SetKeywordEnable(const std::string& keyword, bool enable) {
    const auto [entry, added] = keyWords.try_emplace(keyword, enable);
    if (!added && entry->second == enable) return;
    entry->second = enable;
    // Without this, GenerateMaterialKey would hand back the old sum.
    keyValue = 0;
    GenerateMaterialKey(*this);
}

bool MaterialKey::operator==(const MaterialKey& other) const {
    const auto settings = [](const MaterialKey& key) {
        // The disabled passes compare in order, so the same passes listed differently make unequal
        // keys, although their sums agree.
        return std::tie(key.shaderName, key.srcBlend, key.dstBlend, key.cullMode, key.renderQueue, key.renderType,
                        key.disablePasses, key.zwrite);
    };
    return settings(*this) == settings(other) && keywordsOn(*this) == keywordsOn(other);
}

} // namespace render_host
