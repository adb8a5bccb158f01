/*
 * Opens, closes and saves the library's volumes on behalf of the data objects, and records which
 * data is stored at which path. The kinds of data differ mainly in the library call they wrap in a
 * lambda for open(), which keeps the handle or remembers the failure. release() goes the other
 * way: it settles the changes, deletes the volume, removes a temporary database and gives up the
 * path. Permissions have to be chosen before opening, since they are passed to the library there
 * and decide at closing whether changes are kept.
 */
#include "terrain/volumes/volume_data.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include <filesystem>
#include <utility>

namespace terrain {
namespace {

// Full paths, and the number of the data that is stored there.
struct PathsAndAssets {
    std::map<std::string, int> paths;
};
std::map<std::string, int>& pathsAndAssets() { return stage::ofApp<PathsAndAssets>().paths; }

std::uint32_t megabytes(std::uint32_t forPlayers, std::uint32_t forEditors) {
    // The shift turns megabytes into bytes: 64 becomes 67108864. In 32 bits the count must stay
    // below 4096.
    return (settings::setting().OnlyPlayer ? forPlayers : forEditors) << 20;
}

int nextInstanceId() {
    // The first number given is 1, and none is given twice in a run.
    static int last = 0;
    return ++last;
}

} // namespace

std::string Paths::voxelDatabases() {
    return settings::RuntimeValue::StreamingAssetsPath() + "/Terrafel/VoxelDatabases";
}
std::string Paths::SDK() { return settings::RuntimeValue::StreamingAssetsPath() + "/Terrafel/SDK"; }

VolumeData::VolumeData() : m_instanceId(nextInstanceId()) {}
// May follow an earlier release(): by then there is no handle to close and no path to give up.
VolumeData::~VolumeData() { VolumeData::release(); }

void VolumeData::release() {
    stage::guard("closing a volume", [this] {
        // The volume is closed before its file is removed, so the library is done with the
        // database by then.
        ShutdownTerrafelVolume();
        if (basePath == VoxelDatabasePaths::Temporary && !relativePathToVoxelDatabase.empty()) {
            // With an error code neither call throws. Whether to warn depends on the file still
            // being there, so one that never existed is no failure.
            std::error_code failed;
            const std::string path = fullPathToVoxelDatabase();
            std::filesystem::remove(path, failed);
            if (std::filesystem::exists(path, failed))
                stage::logWarning("Failed to delete voxel database from temporary cache");
        }
        UnregisterPath();
    });
}

void VolumeData::open(const std::function<VolumeHandle()>& make) {
    // One failure stops further attempts while the flag stands, so the same error is not logged
    // over and over.
    if (initializeAlreadyFailed) return;
    try {
        // Overwrites the handle, so an earlier volume must be closed first. Only library failures
        // are caught here; others, such as the ArgumentError for an empty relative path, reach the
        // caller.
        mVolumeHandle = make();
    } catch (const TerrafelException& failure) {
        mVolumeHandle = std::nullopt;
        initializeAlreadyFailed = true;
        stage::reportException("opening a volume");
        stage::logError("Failed to open voxel database '{0}'", fullPathToVoxelDatabase());
    }
}

void VolumeData::ShutdownTerrafelVolume() {
    if (!mVolumeHandle) return;
    // It counts as closed even if that fails, as it does when the engine has named a volume that is not there.
    struct Closing {
        std::optional<VolumeHandle>& handle;
        // Runs on leaving the function by return or by exception, and after DeleteVolume has read
        // the handle.
        ~Closing() { handle = std::nullopt; }
    } closing{mVolumeHandle};
    // Has to come before DeleteVolume, which is told not to save: what is not accepted here is
    // lost.
    mWritePermissions == WritePermissions::ReadWrite ? CommitChanges() : DiscardChanges();
    TerrafelDLL::DeleteVolume(*mVolumeHandle, false, true);
}

void VolumeData::CommitChanges() {
    if (!mVolumeHandle) return;
    if (mWritePermissions == WritePermissions::ReadOnly)
        throw stage::NotSupported("Cannot commit changes to read-only voxel database (" + fullPathToVoxelDatabase() +
                                  ")");
    TerrafelDLL::AcceptOverrideChunks(*mVolumeHandle);
    // Second on purpose: discarding first would leave nothing to accept.
    TerrafelDLL::DiscardOverrideChunks(*mVolumeHandle);
}

Region VolumeData::enclosingRegion() const {
    // Without a volume both corners are 0, which by the inclusive corners is one voxel, not none.
    return mVolumeHandle ? TerrafelDLL::GetEnclosingRegion(*mVolumeHandle) : Region();
}

std::string VolumeData::fullPathToVoxelDatabase() const {
    if (relativePathToVoxelDatabase.empty())
        throw stage::ArgumentError("The relative path to the voxel database must exist.");
    switch (basePath) {
    case VoxelDatabasePaths::Streaming:
        return Paths::voxelDatabases() + "/" + relativePathToVoxelDatabase;
    case VoxelDatabasePaths::Temporary:
        return stage::platform().facts.cacheFolder + "/" + relativePathToVoxelDatabase;
    // Any other base takes the relative path as it stands, with no folder in front.
    default:
        return relativePathToVoxelDatabase;
    }
}

void VolumeData::setWritePermissions(WritePermissions permissions) {
    if (permissions == mWritePermissions) return;
    // The library was given the permissions at opening, so a change now would make this object
    // disagree with it.
    if (mVolumeHandle) return stage::logError("Cannot change write permissions on open volume data");
    UnregisterPath();
    mWritePermissions = permissions;
    RegisterPath();
}

void VolumeData::RegisterPath() {
    if (relativePathToVoxelDatabase.empty()) return;
    const std::string path = fullPathToVoxelDatabase();
    // Set even if other data holds the path already. That does no harm later, as unregistering
    // erases by this object's number and leaves the other's entry.
    m_isRegistered = true;
    const auto [holder, isNew] = pathsAndAssets().try_emplace(path, m_instanceId);
    if (!isNew && holder->second != m_instanceId)
        stage::logWarning("Volume data {0} is stored where {1} is already: {2}", m_instanceId, holder->second, path);
}

void VolumeData::UnregisterPath() {
    // Searches by number rather than by path, because the path may have changed since it was
    // registered. The exchange lets only the first call after a registration search the map.
    if (std::exchange(m_isRegistered, false))
        std::erase_if(pathsAndAssets(), [this](const auto& entry) { return entry.second == m_instanceId; });
}

// Ground

void TerrainVolumeData::InitializeEmptyTerrafelVolume(const Region& region) {
    // The path is built inside the lambda, so data that has failed before returns from open()
    // without building it.
    open([&] {
        return TerrafelDLL::NewEmptyTerrainVolume(region, fullPathToVoxelDatabase(), writePermissions(),
                                                  DefaultBaseNodeSize);
    });
}
void TerrainVolumeData::InitializeTerrafelVolumeFromMemory(const Region& region, void* memory) {
    open([&] {
        // 64 megabytes when the settings say OnlyPlayer, otherwise 256.
        return TerrafelDLL::NewTerrainVolumeFromMemory(region, memory, writePermissions(), DefaultBaseNodeSize,
                                                       megabytes(64, 256));
    });
}
void TerrainVolumeData::InitializeExistingTerrafelVolume() {
    open([&] {
        return TerrafelDLL::NewTerrainVolumeFromVDB(fullPathToVoxelDatabase(), writePermissions(), DefaultBaseNodeSize);
    });
}

// Water

void TerrainWaterVolumeData::InitializeEmptyTerrafelVolume(const Region& region) {
    open([&] {
        // Water asks for an eighth of what ground does, 8 or 32 megabytes, and gives the same
        // figure for a volume made from memory.
        return TerrafelDLL::NewEmptyTerrainWaterVolume(region, fullPathToVoxelDatabase(), writePermissions(),
                                                       DefaultBaseNodeSize, megabytes(8, 32));
    });
}
void TerrainWaterVolumeData::InitializeTerrafelVolumeFromMemory(const Region& region, void* memory) {
    open([&] {
        return TerrafelDLL::NewTerrainWaterVolumeFromMemory(region, memory, writePermissions(), DefaultBaseNodeSize,
                                                            megabytes(8, 32));
    });
}

// Coloured cubes

void ColoredCubesVolumeData::DiscardChanges() {
    // Without an open volume there is nothing to discard, and the call does nothing.
    if (const auto handle = volumeHandle()) TerrafelDLL::DiscardOverrideChunks(*handle);
}
void ColoredCubesVolumeData::InitializeEmptyTerrafelVolume(const Region& region) {
    open([&] {
        return TerrafelDLL::NewEmptyColoredCubesVolume(region, fullPathToVoxelDatabase(), writePermissions(),
                                                       DefaultBaseNodeSize);
    });
}
void ColoredCubesVolumeData::InitializeTerrafelVolumeFromMemory(const Region&, void*) {
    // Thrown outside open(), so it reaches the caller and does not mark the data as failed; an
    // empty volume can still be opened afterwards.
    throw stage::NotSupported("Coloured cubes cannot be made from memory.");
}

} // namespace terrain
