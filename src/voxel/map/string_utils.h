// What the names of pieces say. A mesh id is the number of a piece, "7", or with the letter of its subtype "7_b"; a
// name ends with one: "Wall_007", "Wall_3_b".
#pragma once
#include "stage/core/maths.h"
#include <string>
#include <string_view>

namespace voxel::StringUtils {

// "" on failure.
bool TryParseMeshID(std::string_view name, std::string& meshID);
// -1 and no subtype on failure.
bool TryParsePrefabIDAndSubtypeID(std::string_view name, int& prefabID, char& subtypeID);
// Without a subtype, the character is 0.
std::string BuildMeshId(int prefabID, char subtypeID);

// "(1.5, 2, -3)", the parentheses being optional. What is no number, or too little, is a format error.
stage::Vector3 StringToVector3(std::string_view text);
stage::Quaternion StringToQuaternion(std::string_view text);

} // namespace voxel::StringUtils
