/*
 * Takes numbers and ids out of text. Names are cut at underscores, and their last one or two
 * pieces give the id, which is then written back in one plain form, so that "Wall_007" and
 * "Roof_7" share a mesh id. Vectors and quaternions share one reader and differ in how many
 * numbers they ask for. The id functions return false on bad input, while the vector ones throw.
 */
#include "voxel/map/string_utils.h"
#include "stage/core/error.h"
#include "stage/core/text.h"
#include <array>

namespace voxel {
namespace {

template <std::size_t count> std::array<float, count> numbersIn(std::string_view text) {
    if (text.starts_with('(') && text.ends_with(')') && text.size() > 1) text = text.substr(1, text.size() - 2);
    const auto parts = stage::split(text, ',');
    // Surplus numbers are ignored: "1,2,3,4" read as a vector gives 1, 2 and 3.
    if (parts.size() < count) throw stage::FormatError(stage::format("'{0}' has fewer than {1} numbers", text, count));
    std::array<float, count> numbers;
    for (std::size_t i = 0; i < count; ++i) numbers[i] = stage::parse<float>(parts[i]);
    return numbers;
}

} // namespace

bool StringUtils::TryParsePrefabIDAndSubtypeID(std::string_view name, int& prefabID, char& subtypeID) {
    prefabID = -1;
    subtypeID = 0;
    const auto parts = stage::split(name, '_');
    if (parts.size() < 2) return false;
    const std::string_view last = parts.back();
    auto number = stage::tryParse<std::int32_t>(last);
    // In "Wall_3_b" the last piece is no number but a single character, so the piece before it
    // gives 3 and 'b' becomes the subtype. "Wall_3_bc" fails, as its last piece is too long for a
    // subtype.
    if (!number && last.size() == 1) {
        number = stage::tryParse<std::int32_t>(parts[parts.size() - 2]);
        if (number) subtypeID = last[0];
    }
    if (!number) return false;
    prefabID = *number;
    return true;
}

bool StringUtils::TryParseMeshID(std::string_view name, std::string& meshID) {
    int prefabID;
    char subtypeID;
    const bool named = TryParsePrefabIDAndSubtypeID(name, prefabID, subtypeID);
    meshID = named ? BuildMeshId(prefabID, subtypeID) : "";
    return named;
}

std::string StringUtils::BuildMeshId(int prefabID, char subtypeID) {
    std::string id = std::to_string(prefabID);
    if (subtypeID) (id += '_') += subtypeID;
    return id;
}

stage::Vector3 StringUtils::StringToVector3(std::string_view text) {
    const auto [x, y, z] = numbersIn<3>(text);
    return {x, y, z};
}
stage::Quaternion StringUtils::StringToQuaternion(std::string_view text) {
    const auto [x, y, z, w] = numbersIn<4>(text);
    return {x, y, z, w};
}

} // namespace voxel
