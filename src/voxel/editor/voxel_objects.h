// Things that stand on the spots of a map, such as tufts of grass, and their text form.
#pragma once
#include "stage/scene/resources.h"
#include "voxel/only_instance.h"
#include <iosfwd>
#include <map>

namespace voxel {

class VoxelObject {
public:
    VoxelObject(std::string type, const stage::Ref<stage::SceneObject>& gameObject)
        : type(std::move(type))
        , gameObject(gameObject) {}
    const std::string& GetVoxelObjectType() const { return type; }
    const stage::Ref<stage::SceneObject>& GetGameObject() const { return gameObject; }
    // Where it stands: "(1.0000, 0.5000, -2.0000)/(0.0000, 0.0000, 0.0000, 1.0000)".
    std::string SerializeAsString() const;

private:
    std::string type;
    stage::Ref<stage::SceneObject> gameObject;
};

class VoxelObjectManager : public OnlyInstance<VoxelObjectManager> {
public:
    static constexpr char DATA_DELIMITER = '^', TRANSFORM_DELIMITER = '/';
    using Parent = stage::Ref<stage::SceneObject>;
    using Template = stage::Asset<stage::Template>;

    int GetVoxelObjectsCount() const;
    const std::map<int, std::vector<VoxelObject>>& GetVoxelObjectsDict() const { return spotID2VoxelObjects; }
    static bool IsGrassType(const std::string& voxelObjectType);

    // From the template that the type names, "VoxelObject_Grass_1". None when there is no such template; without a
    // parent it goes to the level's root for such objects.
    std::optional<VoxelObject> CreateVoxelObject(int spotID, const std::string& voxelObjectType,
                                                 const stage::Vector3& position, const stage::Quaternion& rotation,
                                                 const Parent& parent = {});
    VoxelObject CreateVoxelObject(int spotID, const std::string& voxelObjectType, const Template& prefab,
                                  const stage::Vector3& position, const stage::Quaternion& rotation,
                                  const Parent& parent = {});
    // Not kept: for tools that try something out.
    std::optional<VoxelObject> CreateVoxelObjectInEditorMode(const std::string& voxelObjectType,
                                                             const stage::Vector3& position,
                                                             const stage::Quaternion& rotation, const Parent& parent);
    void DeleteVoxelObjectsOfType(int spotID, std::string voxelObjectType); // a copy: it may be that of one of them

    // Reads the next line. False, and an error in the log, for one that is no voxel object.
    static bool TryParseVoxelObject(std::istream& reader, int& spotID, std::string& voxelObjectType,
                                    stage::Vector3& position, stage::Quaternion& rotation);

private:
    std::map<int, std::vector<VoxelObject>> spotID2VoxelObjects;
};

} // namespace voxel
