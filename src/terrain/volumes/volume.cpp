/*
 * Brings the meshes below a volume's object in step with the library's octree, a limited amount
 * each frame. A frame either carries out a requested flush or hands size and transform to the
 * material and spends its budget in SynchronizeOctree. The answer of that becomes the synchronized
 * state, whose changes raise the events. SyncMaxOctree repeats the same step until nothing is
 * left. Beside this, a map kept for the app records which volume shows which data, so that a
 * second one is warned about.
 */
#include "terrain/volumes/volume.h"
#include "render_host/objects/rendering_object.h"
#include "stage/core/log.h"
#include "stage/graphics/camera.h"
#include "stage/scene/of_app.h"
#include "terrain/volumes/octree_node.h"
#include <map>

namespace terrain {
namespace {

using stage::Vector3;

// Which volume shows which data, by their numbers.
struct VolumeDataAndVolumes {
    std::map<int, std::int32_t> volumes;
};
std::map<int, std::int32_t>& volumeDataAndVolumes() { return stage::ofApp<VolumeDataAndVolumes>().volumes; }

} // namespace

void Volume::setData(const stage::Asset<VolumeData>& data) {
    if (data == mData) return;
    // Has to run while mData is still the old data, whose number is the key to erase.
    UnregisterVolumeData();
    mData = data;
    RegisterVolumeData();
    RequestFlushInternalData();
}

void Volume::RegisterVolumeData() {
    if (!mData) return;
    // The first volume keeps the entry; a later one only causes the warning. Registering the same
    // volume twice is silent.
    const auto [holder, isNew] = volumeDataAndVolumes().try_emplace(mData->instanceId(), object()->id());
    if (!isNew && holder->second != object()->id())
        stage::logWarning("Volume {0} shows data {1}, which volume {2} shows already", object()->id(),
                          mData->instanceId(), holder->second);
}

void Volume::UnregisterVolumeData() {
    if (mData) volumeDataAndVolumes().erase(mData->instanceId());
}

void Volume::onWake() { RegisterVolumeData(); }

// The engine hides terrain by switching its object off: only its end closes the volume, whose handle the engine has.
void Volume::onDestroy() {
    UnregisterVolumeData();
    if (mData) mData->onDisable();
}

void Volume::setMeshSyncronized(bool synchronized) {
    if (synchronized == mIsMeshSyncronized) return;
    // Set before the event is raised, so a listener that asks already sees the new state.
    mIsMeshSyncronized = synchronized;
    (synchronized ? OnMeshSyncCollisionReady : OnMeshSyncLost)();
}

void Volume::setAllBackgroundTasksFinished(bool finished) {
    if (finished == mAllBackgroundTasksFinished) return;
    mAllBackgroundTasksFinished = finished;
    if (finished) OnMeshSyncBackgroundTasksFinished();
}

void Volume::onUpdate() {
    if (flushRequested) {
        for (const Object& child : object()->children()) stage::destroy(child);
        // Must be cleared with the children, or the next synchronization would go on with a
        // destroyed root instead of making a new one.
        rootOctreeNodeGameObject = nullptr;
        flushRequested = false;
        setMeshSyncronized(false);
        return;
    }
    if (object()->layer != previousLayer) {
        previousLayer = object()->layer;
        render_host::setLayerRecursive(object(), previousLayer);
    }
    const Region region = shownRegion();
    const auto renderer = object()->component<VolumeRenderer>();
    if (const auto material = renderer ? renderer->material() : nullptr) {
        // Both corners belong to the region, hence the added one: 0 to 63 is 64 voxels wide.
        const Vector3 size = region.upperCorner - region.lowerCorner + Vector3i::one;
        material->set("_VolumeSize", stage::Vector4{size.x, size.y, size.z, 0});
        material->set("_World2Volume", object()->worldToLocal());
    }
    if (!mData || mData->IsVolumeHandleNull()) return;
    // A fresh copy each frame, since the call counts it down. What is left over is not carried on.
    std::uint32_t budget = maxSyncOperationsInPlayMode;
    setMeshSyncronized(SynchronizeOctree(budget));
}

Region Volume::shownRegion() const {
    if (!mData) return {};
    try {
        return mData->enclosingRegion();
    } catch (const TerrafelException&) {
        // The engine has deleted the volume, or named one that never was. It may still name another.
        mData->setVolumeHandle(std::nullopt);
        // The caller hears of it once: with the handle forgotten, the next call gets a default
        // Region.
        throw;
    }
}

void Volume::SyncMaxOctree() {
    // A flush still pending would destroy in the next frame what is made here.
    flushRequested = false;
    std::uint32_t budget;
    // Refilled for each pass, because the pass before has used some of it. The data must have an
    // open volume, and the call blocks until all is done.
    do budget = ~0u;
    while (!SynchronizeOctree(budget));
    setMeshSyncronized(true);
}

Vector3 Volume::eyePosition() const {
    const auto camera = stage::Camera::main();
    // Stands in when no main camera draws this layer. For layer 2 the test looks at bit 2 of the
    // mask.
    if (!camera || !(camera->cullingMask >> object()->layer & 1)) return {2000, 2000, 2000};
    return camera->object()->position() - object()->position();
}

Vector3 TerrainVolume::eyePosition() const {
    // While frozen, the position of the last unfrozen call is answered again.
    if (!mFreezeLODCam) mLODCamPos = Volume::eyePosition();
    return mLODCamPos;
}

bool Volume::SynchronizeOctree(std::uint32_t& budget) {
    const auto renderer = object()->component<VolumeRenderer>();
    const auto collider = object()->component<VolumeCollider>();
    const VolumeHandle volume = mData->volumeHandle().value();
    // Comes before UpdateVolume, so that the update already works with the new range.
    if (renderer->hasChanged) TerrafelDLL::SetLodRange(volume, renderer->minimumLOD(), 0);
    const bool upToDate = TerrafelDLL::UpdateVolume(volume, eyePosition(), renderer->lodThreshold());
    if (TerrafelDLL::HasRootOctreeNode(volume)) {
        const NodeHandle root = TerrafelDLL::GetRootOctreeNode(volume);
        if (!rootOctreeNodeGameObject) rootOctreeNodeGameObject = OctreeNode::CreateOctreeNode(root, object(), type());
        const auto node = rootOctreeNodeGameObject->component<OctreeNode>();
        node->syncNode(budget, root, *this);
        // Follows syncNode, so nodes made in this pass get the settings too. The flags are cleared
        // only after all their readers.
        if (renderer->hasChanged) node->syncNodeWithVolumeRenderer(*renderer, true);
        if (collider && collider->hasChanged) node->syncNodeWithVolumeCollider(*collider, true);
    }
    renderer->hasChanged = false;
    if (collider) collider->hasChanged = false;
    // A budget used up exactly counts as unfinished: 16 meshes on a budget of 16 give false, and a
    // later pass confirms the end.
    return upToDate && budget > 0;
}

} // namespace terrain
