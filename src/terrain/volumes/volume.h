// Shows a volume: keeps a tree of meshes below its object in step with the library's octree.
#pragma once
#include "bindings/scene/classes.h"
#include "stage/core/event.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"
#include "terrain/volumes/volume_data.h"
#include "terrain/volumes/volume_renderer.h"

namespace terrain {

class Volume : public stage::Script {
public:
    using Object = stage::Ref<stage::SceneObject>;

    // How many meshes may be made anew in a frame. A client always plays; an editor that stands still has the other.
    std::uint32_t maxSyncOperationsInPlayMode = 16, maxSyncOperationsInEditMode = 16;
    Object rootOctreeNodeGameObject;
    stage::Event<> OnMeshSyncCollisionReady; // all of it is there
    stage::Event<> OnMeshSyncLost;           // some of it is out of date again
    stage::Event<> OnMeshSyncBackgroundTasksFinished;

    const stage::Asset<VolumeData>& data() const { return mData; }
    void setData(const stage::Asset<VolumeData>& data);
    bool isMeshSyncronized() const { return mIsMeshSyncronized; }
    void setMeshSyncronized(bool synchronized);
    bool allBackgroundTasksFinished() const { return mAllBackgroundTasksFinished; }
    void setAllBackgroundTasksFinished(bool finished);

    // The next frame takes all meshes away, those after it make them anew.
    void RequestFlushInternalData() { flushRequested = true; }
    // All of it now.
    void SyncMaxOctree();
    // Makes as many meshes as the budget allows and counts it down. True when nothing is left to do.
    virtual bool SynchronizeOctree(std::uint32_t& budget);
    virtual eVolumeType type() const = 0;

    void onWake() override;
    void onUpdate() override;
    void onDestroy() override;

protected:
    // From where the level of detail is chosen, counted from the object.
    virtual stage::Vector3 eyePosition() const;

    template <class T, class Renderer, class Collider>
    static Object create(const char* name, const stage::Asset<VolumeData>& data, bool addRenderer, bool addCollider) {
        const Object object = stage::newObject(name);
        const auto volume = object->add<T>();
        volume->setData(data);
        if (addRenderer) object->add<Renderer>();
        if (addCollider) object->add<Collider>();
        return object;
    }

private:
    void RegisterVolumeData();
    void UnregisterVolumeData();
    Region shownRegion() const;

    stage::Asset<VolumeData> mData;
    bool mIsMeshSyncronized = false;
    bool mAllBackgroundTasksFinished = true;
    bool flushRequested = false;
    int previousLayer = -1;
};

class TerrainVolume : public Volume {
public:
    engine::cGameEntity bindingObject;
    bool mFreezeLODCam = false; // the level of detail stays as it was chosen last

    static Object CreateGameObject(const stage::Asset<TerrainVolumeData>& data, bool addRenderer, bool addCollider) {
        return create<TerrainVolume, TerrainVolumeRenderer, TerrainVolumeCollider>("Terrain Volume", data, addRenderer,
                                                                                   addCollider);
    }
    eVolumeType type() const override { return eVolumeType::kTerrainVolume; }

protected:
    stage::Vector3 eyePosition() const override;

private:
    mutable stage::Vector3 mLODCamPos;
};

class TerrainWaterVolume : public Volume {
public:
    engine::cGameEntity bindingObject;

    static Object CreateGameObject(const stage::Asset<TerrainWaterVolumeData>& data, bool addRenderer,
                                   bool addCollider) {
        return create<TerrainWaterVolume, TerrainWaterVolumeRenderer, TerrainVolumeCollider>(
            "Terrain Water Volume", data, addRenderer, addCollider);
    }
    eVolumeType type() const override { return eVolumeType::kTerrainWaterVolume; }
};

class ColoredCubesVolume : public Volume {
public:
    static Object CreateGameObject(const stage::Asset<ColoredCubesVolumeData>& data, bool addRenderer,
                                   bool addCollider) {
        return create<ColoredCubesVolume, ColoredCubesVolumeRenderer, ColoredCubesVolumeCollider>(
            "Colored Cubes Volume", data, addRenderer, addCollider);
    }
    eVolumeType type() const override { return eVolumeType::kColoredCubesVolume; }
};

} // namespace terrain
