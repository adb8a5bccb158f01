// A volume of the terrain library, of one of three kinds, with where its voxels come from.
#pragma once
#include "stage/core/ref.h"
#include "terrain/volumes/terrafel_dll.h"
#include <functional>

namespace terrain {

// Where databases of voxels lie.
struct Paths {
    static std::string voxelDatabases();
    static std::string voxelDatabasesCreatedForAssets() { return voxelDatabases() + "/CreatedForAssets"; }
    static std::string SDK();
};

enum class VoxelDatabasePaths { Streaming, Temporary, Root, Memory };

class VolumeData : public stage::SharedAsset {
public:
    static constexpr std::uint32_t DefaultBaseNodeSize = 32;

    VoxelDatabasePaths basePath = VoxelDatabasePaths::Streaming;
    std::string relativePathToVoxelDatabase;

    VolumeData();
    ~VolumeData() override;
    int instanceId() const { return m_instanceId; }

    // Over memory that stays the caller's and has to outlast the volume. Whether it could be opened shows in the
    // handle.
    template <class T>
    static stage::Asset<T> CreateVolumeDataFromMemory(const Region& region, void* memory,
                                                      WritePermissions permissions) {
        const auto data = stage::makeAsset<T>();
        data->basePath = VoxelDatabasePaths::Memory;
        data->relativePathToVoxelDatabase = T::memoryName;
        data->mWritePermissions = permissions;
        data->InitializeTerrafelVolumeFromMemory(region, memory);
        data->RegisterPath();
        return data;
    }

    // None when it is not open.
    std::optional<VolumeHandle> volumeHandle() const { return mVolumeHandle; }
    bool IsVolumeHandleNull() const { return !mVolumeHandle; }
    void setVolumeHandle(std::optional<VolumeHandle> handle) { mVolumeHandle = handle; }
    Region enclosingRegion() const;
    // Without a relative path an argument error.
    std::string fullPathToVoxelDatabase() const;
    WritePermissions writePermissions() const { return mWritePermissions; }
    void setWritePermissions(WritePermissions permissions);

    virtual void CommitChanges();
    virtual void DiscardChanges() {}
    virtual void InitializeEmptyTerrafelVolume(const Region& region) = 0;
    virtual void InitializeTerrafelVolumeFromMemory(const Region& region, void* memory) = 0;
    virtual void InitializeExistingTerrafelVolume() = 0;
    virtual void ShutdownTerrafelVolume();

    // One that could not be opened is not tried again until it was switched on anew.
    void onEnable() { initializeAlreadyFailed = false; }
    void onDisable() { ShutdownTerrafelVolume(); }

protected:
    void open(const std::function<VolumeHandle()>& make);
    bool canHold(const Vector3i& voxel) const { return mVolumeHandle && enclosingRegion().contains(voxel); }
    void release() override;

private:
    void RegisterPath();
    void UnregisterPath();

    const int m_instanceId;
    WritePermissions mWritePermissions = WritePermissions::ReadOnly;
    std::optional<VolumeHandle> mVolumeHandle;
    bool initializeAlreadyFailed = false;
    bool m_isRegistered = false;
};

// Each kind reads and writes its own sort of voxels. Outside the region, and without a handle, there are none.
template <class Voxel> class VoxelData : public VolumeData {
public:
    using VoxelType = Voxel;

    Voxel GetVoxel(int x, int y, int z) const {
        Voxel voxel{};
        if (const auto handle = volumeHandle()) TerrafelDLL::GetVoxel(*handle, {x, y, z}, &voxel);
        return voxel;
    }
    void SetVoxel(int x, int y, int z, const Voxel& voxel) {
        if (canHold({x, y, z})) TerrafelDLL::SetVoxel(*volumeHandle(), {x, y, z}, &voxel);
    }
};

class TerrainVolumeData : public VoxelData<MaterialSet> {
public:
    static constexpr const char* memoryName = "TerrainMemory";
    void InitializeEmptyTerrafelVolume(const Region& region) override;
    void InitializeTerrafelVolumeFromMemory(const Region& region, void* memory) override;
    void InitializeExistingTerrafelVolume() override;
};

class TerrainWaterVolumeData : public VoxelData<WaterVoxel> {
public:
    static constexpr const char* memoryName = "TerrainWaterMemory";
    void InitializeEmptyTerrafelVolume(const Region& region) override;
    void InitializeTerrafelVolumeFromMemory(const Region& region, void* memory) override;
    void InitializeExistingTerrafelVolume() override {}
};

class ColoredCubesVolumeData : public VoxelData<QuantizedColor> {
public:
    void DiscardChanges() override;
    void InitializeEmptyTerrafelVolume(const Region& region) override;
    void InitializeTerrafelVolumeFromMemory(const Region& region, void* memory) override;
    void InitializeExistingTerrafelVolume() override {}
};

} // namespace terrain
