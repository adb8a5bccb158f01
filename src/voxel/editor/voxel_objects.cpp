/*
 * Creates, counts and deletes the objects that stand on spots, and turns them into lines of text
 * and back. A type name is resolved to a grass template, the template is copied into the scene,
 * and the result is filed under its spot in spotID2VoxelObjects. The grass manager is told which
 * spots gain or lose grass. WriteVoxelObjects walks the same map to write a count and then a line
 * for each object, in the form that TryParseVoxelObject reads.
 */
#include "voxel/editor/voxel_objects.h"
#include "stage/scene/copy.h"
#include "voxel/map/grass_manager.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/string_utils.h"
#include <charconv>
#include <istream>
#include <ostream>

namespace voxel {
namespace {

// Joins the numbers with four decimals each, so 1 and 0.5 give "(1.0000, 0.5000)". Finer detail is
// lost when the text is read back. The opening bracket comes with the first number, so the list
// must not be empty.
std::string shown(std::initializer_list<float> numbers) {
    std::string text;
    for (const float number : numbers) {
        // The largest float has 39 digits before the point; with sign, point and four decimals
        // that is 45 characters, so the conversion can't run out of room.
        char digits[64];
        const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 4).ptr;
        text.append(text.empty() ? "(" : ", ").append(digits, end);
    }
    return text + ')';
}

// By the number behind the prefix, from 1 on.
stage::Asset<stage::Template> templateOf(const std::string& type, const stage::Ref<GrassManager>& grass) {
    // The last prefix counts, and a type without one is read as a bare number: "3" asks for prefab
    // 2.
    const std::size_t prefix = type.rfind(GrassManager::GRASS_PREFIX);
    const auto number = stage::tryParse<std::int32_t>(
        prefix == std::string::npos ? type : type.substr(prefix + std::string_view(GrassManager::GRASS_PREFIX).size()));
    // Clamped before the subtraction, so 0 and any negative number all ask for -1, and the
    // smallest integer can't overflow.
    return number && grass ? grass->GetGrassPrefab(std::max(*number, 0) - 1) : nullptr;
}

} // namespace

std::string VoxelObject::SerializeAsString() const {
    const stage::Vector3 at = gameObject->position();
    const stage::Quaternion turn = gameObject->rotation();
    return shown({at.x, at.y, at.z}) + VoxelObjectManager::TRANSFORM_DELIMITER +
           shown({turn.x, turn.y, turn.z, turn.w});
}

int VoxelObjectManager::GetVoxelObjectsCount() const {
    int count = 0;
    // A spot whose objects were all deleted keeps an empty list and adds 0.
    for (const auto& [spot, objects] : spotID2VoxelObjects) count += int(objects.size());
    return count;
}
bool VoxelObjectManager::IsGrassType(const std::string& voxelObjectType) {
    return voxelObjectType.find(GrassManager::GRASS_PREFIX) != std::string::npos;
}

std::optional<VoxelObject> VoxelObjectManager::CreateVoxelObject(int spotID, const std::string& voxelObjectType,
                                                                 const stage::Vector3& position,
                                                                 const stage::Quaternion& rotation,
                                                                 const Parent& parent) {
    // Needs a GrassManager instance: without one no template is found, and the call ends in the
    // errors below.
    if (const Template prefab = templateOf(voxelObjectType, GrassManager::Instance()))
        return CreateVoxelObject(spotID, voxelObjectType, prefab, position, rotation, parent);
    stage::logError("Can not find voxel gameObejct prefab with type: {0}", voxelObjectType);
    stage::logError("Attempt to instantiate voxel object with null GameObject!");
    return std::nullopt;
}

VoxelObject VoxelObjectManager::CreateVoxelObject(int spotID, const std::string& voxelObjectType,
                                                  const Template& prefab, const stage::Vector3& position,
                                                  const stage::Quaternion& rotation, const Parent& parent) {
    const auto made =
        stage::copy(prefab->root.get(), parent ? parent : levelGenerator::instance()->GetVoxelObjectsRoot());
    made->setPlacement(position, rotation);
    const VoxelObject object(voxelObjectType, made);
    if (const auto& grass = GrassManager::instance(); grass && IsGrassType(voxelObjectType))
        grass->AddGrassSpotID(spotID);
    // The map gets a copy of the handle; the one returned refers to the same scene object.
    spotID2VoxelObjects[spotID].push_back(object);
    return object;
}

std::optional<VoxelObject> VoxelObjectManager::CreateVoxelObjectInEditorMode(const std::string& voxelObjectType,
                                                                             const stage::Vector3& position,
                                                                             const stage::Quaternion& rotation,
                                                                             const Parent& parent) {
    // Takes the grass manager from the manager's own object, not from the instance that
    // CreateVoxelObject asks.
    const Template prefab = templateOf(voxelObjectType, object()->component<GrassManager>());
    if (!prefab) {
        stage::logError("Attempt to instantiate voxel object with null GameObject!");
        return std::nullopt;
    }
    const auto made = stage::copy(prefab->root.get(), parent);
    made->setPlacement(position, rotation);
    // The object is not entered in spotID2VoxelObjects, so it is neither counted, written nor
    // found by DeleteVoxelObjectsOfType; the tag marks it as part of the map.
    made->tag = levelGenerator::voxelMapTag;
    return VoxelObject(voxelObjectType, made);
}

void VoxelObjectManager::DeleteVoxelObjectsOfType(int spotID, std::string voxelObjectType) {
    const auto spot = spotID2VoxelObjects.find(spotID);
    if (spot == spotID2VoxelObjects.end()) return;
    // The test also destroys the scene object. erase_if asks once per element, so no object is
    // destroyed twice.
    std::erase_if(spot->second, [&](const VoxelObject& object) {
        if (object.GetVoxelObjectType() != voxelObjectType) return false;
        stage::destroy(object.GetGameObject());
        return true;
    });
    if (const auto& grass = GrassManager::instance(); grass && IsGrassType(voxelObjectType))
        grass->RemoveGrassSpotID(spotID);
}

// Expects spot, type and transform, such as "12^VoxelObject_Grass_1^(1.0000, 0.5000,
// -2.0000)/(0.0000, 0.0000, 0.0000, 1.0000)". The line is consumed whatever the result, so the
// caller can go on with the next one.
bool VoxelObjectManager::TryParseVoxelObject(std::istream& reader, int& spotID, std::string& voxelObjectType,
                                             stage::Vector3& position, stage::Quaternion& rotation) {
    std::string line;
    std::getline(reader, line);
    // getline keeps the carriage return of files with Windows line ends, which would otherwise
    // stick to the rotation.
    if (line.ends_with('\r')) line.pop_back();
    const auto pieces = stage::split(line, DATA_DELIMITER);
    // A wrong number of pieces, as in an empty line, is reported by false with the results reset.
    // A type that contained the delimiter would end up here too.
    if (pieces.size() != 3) {
        stage::logError("Deserialize voxelObject failed!");
        spotID = -1;
        voxelObjectType.clear();
        position = {};
        rotation = {};
        return false;
    }
    const auto number = stage::tryParse<std::int32_t>(std::string(pieces[0]));
    const auto transform = stage::split(pieces[2], TRANSFORM_DELIMITER);
    // Three pieces with a bad spot number or an incomplete transform throw instead, before any
    // result is changed.
    if (!number || transform.size() < 2) throw stage::FormatError("this is no voxel object: " + line);
    spotID = *number;
    voxelObjectType = pieces[1];
    position = StringUtils::StringToVector3(transform[0]);
    rotation = StringUtils::StringToQuaternion(transform[1]);
    return true;
}

void levelGenerator::WriteVoxelObjects(std::ostream& writer) {
    const auto& manager = VoxelObjectManager::Instance();
    const int count = manager ? manager->GetVoxelObjectsCount() : 0;
    // With no objects nothing is written, not even a zero, so a reader has to cope with a missing
    // count.
    if (!count) return;
    writer << count << '\n';
    // Spots come in ascending order and objects in the order they were added. The lines match the
    // count because both come from the same lists.
    for (const auto& [spot, objects] : manager->GetVoxelObjectsDict())
        for (const VoxelObject& object : objects)
            writer << spot << VoxelObjectManager::DATA_DELIMITER << object.GetVoxelObjectType()
                   << VoxelObjectManager::DATA_DELIMITER << object.SerializeAsString() << '\n';
}

} // namespace voxel
