// How an editor works on terrain: the pointer finds a place, and while its button is held the brush makes dabs there.
#include "foundation/sandbox_behaviour.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/graphics/camera.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "terrain/editing/picking.h"
#include "terrain/editing/terrain_volume_editor.h"
#include "terrain/terrain_manager.h"

namespace terrain {
namespace {

using stage::Quaternion;
using stage::Ray;
using stage::Vector3;
using enum eTerrainOperation;

const std::vector<std::string> markerOff{"BRUSH_MARKER_OFF"}, markerOn{"BRUSH_MARKER_ON"};

foundation::SandboxBehaviourManager& engineFrame() { return foundation::SandboxBehaviourManager::Instance(); }

// Null when the volume, its renderer or the material is missing, so callers need only one test.
stage::Asset<stage::Material> materialOf(const stage::Ref<Volume>& volume) {
    const auto renderer = volume ? volume->object()->component<VolumeRenderer>() : nullptr;
    return renderer ? renderer->material() : nullptr;
}

} // namespace

void TerrainManager::OnInitialize() {
    m_terrainHandle = object()->add<TerrainHandle>();
    m_terrainHandle->OnBeginDrag.add({this, &TerrainManager::onBeginDrag});
    m_terrainHandle->OnDrag.add({this, &TerrainManager::onDrag});
    m_terrainHandle->OnDrop.add({this, &TerrainManager::onDrop});
    m_terrainHandle->setEnabled(false); // only the manager examines it
}
void TerrainManager::onEnable() { engineFrame().RegisterUpdate({this, &TerrainManager::onEditorFrame}); }
void TerrainManager::onDisable() { engineFrame().UnregisterUpdate({this, &TerrainManager::onEditorFrame}); }

// Empty when the chosen layer is switched off, which stops editing and picking. Use editedVolume
// for the chosen layer whether it is active or not.
stage::Ref<Volume> TerrainManager::currentVolume() const {
    if (m_isEditorSolid && m_isSolidActive) return terrainVolume;
    if (m_isEditorWater && m_isWaterActive) return waterVolume;
    return {};
}
stage::Ref<Volume> TerrainManager::editedVolume() const {
    return m_isEditorWater ? stage::Ref<Volume>(waterVolume) : stage::Ref<Volume>(terrainVolume);
}

// The mode is a single bit, two places above the operation's number: operation 1 answers to 8,
// operation 3 to 32. No bit, several bits or an unknown one leaves kNone.
void TerrainManager::updateGizmoMode(int mode) {
    mOperation = kNone;
    for (int operation = int(kCreate); operation < int(kCount); ++operation)
        if (mode == 1 << (operation + 2)) mOperation = eTerrainOperation(operation);
}
void TerrainManager::updateBrushParams(float height, float outerRadius, float opacity) {
    mBrushHeight = height;
    brushOuterRadius = outerRadius;
    brushOpacity = opacity;
}
void TerrainManager::sandboxVoxelWriterThreadApplyBrush() {
    stage::log("TerrainManager sandboxVoxelWriterThreadApplyBrush");
}

bool TerrainManager::planeLockVisible() const {
    return mPlaneLockEnable && mOperation != kNone && mOperation != kCreate && mOperation != kPaint;
}
// Without the switch only bulldozing keeps to a plane. With it, adding, subtracting and whatever
// stands after kPaint in the enum do, so the enum's order matters here.
bool TerrainManager::planeLocked() const {
    if (!mPlaneLockEnable) return mOperation == kBulldoze;
    return mOperation == kAdd || mOperation == kSubtract || mOperation > kPaint;
}

// Runs once per editor frame: it ends a stale stroke, finds the pointer's place, makes the dabs,
// then updates the marks and the plane. The handle is examined last, so a drag that begins now is
// first worked on in the next frame, from the place stored in this one.
void TerrainManager::onEditorFrame() {
    const auto volume = currentVolume();
    const bool edits =
        volume && !settings::runtimeValue().isRunning() && !settings::setting().OnlyPlayer && !m_isGenerating;
    const Work now = edits ? Work{component(), volume->data()->volumeHandle(), mOperation} : Work();
    // A stroke ends with its tool, its map and the editing, or when nobody guides it any more.
    const stage::Input& input = stage::platform().input;
    // The frame in which the button goes up still counts as guided: the last dabs are made first,
    // and examine() ends the drag afterwards.
    const bool guided = input.held(stage::Key::leftButton) || input.wentUp(stage::Key::leftButton);
    // Must come before m_work is replaced: onDrop closes the record on the terrain held there,
    // which is the one where it was begun.
    if (!guided || now != m_work) m_terrainHandle->drop();
    m_work = now;
    if (!volume) return hideAids();
    if (!edits) return;
    if (!m_planeLock) makePlaneLock();
    const Vector3 hit = GetMouseHitPositionInVolumeSpace();
    if (m_terrainHandle->IsDragging) {
        // Nothing in the frame in which the drag began, one dab there in the next, then along the way.
        if (std::exchange(beginDrag, false)) doHandleOperator(lastHitPosInVolumeSpace, brushOuterRadius, mBrushHeight);
        handleOperator(hit);
    } else {
        // Follows the pointer between drags, so a stroke starts where the pointer was last seen
        // before it.
        lastHitPosInVolumeSpace = hit;
    }
    updateBrushMaterial(hit);
    disableBrush(false);
    if (m_planeLock) m_planeLock->object()->setActive(planeLockVisible());
    if (planeLocked()) UpdatePlane(hit);
    m_terrainHandle->examine();
}

// If the template can't be loaded, m_planeLock stays empty and the next editing frame tries again.
// Its users therefore test it.
void TerrainManager::makePlaneLock() {
    const auto prefab = stage::loadAsset<stage::Template>("PlaneLock");
    if (!prefab) return;
    m_planeLock = stage::copy(stage::Ref(prefab->root.get()))->component<PlaneLock>();
    m_planeLock->locked = false;
    m_planeLock->object()->setActive(false);
}

void TerrainManager::hideAids() const {
    if (m_planeLock) m_planeLock->object()->setActive(false);
    if (m_brushShape) m_brushShape->object()->setActive(false);
    disableBrush(true);
}

// Drags

void TerrainManager::onBeginDrag() {
    beginDrag = true;
    // Begin and end both read m_work and not the live tool, so a change of tool during a drag
    // can't leave a record open. Operations up to kCreate record nothing.
    if (m_work.terrain && m_work.operation > kCreate) m_work.terrain.beginRecord();
}
void TerrainManager::onDrop() {
    if (m_work.terrain && m_work.operation > kCreate) m_work.terrain.endRecord();
}
// Holds only during a drag; before it, the pointer still finds the ground.
bool TerrainManager::keepsToPlane() const { return m_planeLock && m_terrainHandle->IsDragging && planeLocked(); }

// Where the pointer is

Vector3 TerrainManager::GetMouseHitPosition() {
    // With no camera, or with the pointer outside its picture, the last place stays.
    const auto camera = stage::Camera::main();
    if (camera && camera->pixels().contains(stage::platform().input.pointer())) findMouseHit(camera);
    return mouseHitPosition;
}

void TerrainManager::findMouseHit(const stage::Ref<stage::Camera>& camera) {
    const stage::Vector2 pointer = stage::platform().input.pointer();
    // Shifts the pointer by the height that the camera's picture leaves free: on a screen 1080
    // high with a picture of 980, a pointer at 600 is taken as 500.
    const float below = float(stage::platform().screen.size().y) - camera->pixels().height;
    const Ray ray = camera->screenRay({pointer.x, pointer.y - below});
    const Ray before = std::exchange(m_ray, ray);
    // A hand that rests digs no deeper.
    if (m_terrainHandle->IsDragging && ray.origin == before.origin && ray.direction == before.direction) return;
    std::optional<Vector3> hit;
    if (keepsToPlane()) {
        // A finite distance shows that the ray does meet the plane, before the intersection is
        // worked out by a division.
        if (stage::hit(ray, m_planeLock->plane()) < stage::infinity)
            hit = PlaneLock::GetIntersectWithLineAndPlane(ray.origin, ray.direction, m_planeLock->normal(),
                                                          m_planeLock->point());
    } else if (const auto volume = currentVolume()) {
        if (const auto surface = Picking::PickSurface(*volume, ray, 300)) hit = surface->worldSpacePos;
    }
    // On a miss the brush floats on the ray as far off as the last hit was: after a hit 40 away,
    // 40 along the new ray.
    mouseHitPosition = hit.value_or(ray.at(lastHitDistance));
    if (hit) lastHitDistance = distance(ray.origin, *hit);
}

// Such that the whole brush stays in the region.
Vector3 TerrainManager::GetMouseHitPositionInVolumeSpace() {
    const Vector3 world = GetMouseHitPosition();
    const auto volume = editedVolume();
    if (!volume) return world;
    const Object object = volume->object();
    Vector3 at = object->worldToLocal().point(world);
    // Heights settle on the middle of a layer: 12.1 and 12.8 both become 12.5.
    at.y = std::floor(at.y) + 0.5f;
    const auto [lower, upper] = volume->data()->enclosingRegion();
    // Moves one coordinate inward and tells whether it had to. With a region of 0 to 128 and a
    // reach of 5, 2 becomes 5 and 126 becomes 123. The lower side is tested first, so a brush too
    // big for the region may hang over the upper one.
    const auto bring = [](float& at, float reach, int lower, int upper) {
        const float before = at;
        if (at - reach < float(lower))
            at = float(lower) + reach;
        else if (at + reach > float(upper))
            at = float(upper) - reach;
        return at != before;
    };
    bring(at.x, brushOuterRadius, lower.x, upper.x);
    bring(at.z, brushOuterRadius, lower.z, upper.z);
    // bring has to stand first in this test, since it also moves the height and must run even
    // without a plane.
    if (!bring(at.y, mBrushHeight, lower.y, upper.y) || !keepsToPlane()) return at;

    // Back onto the plane, at the new height.
    const float yaw = m_planeLock->object()->rotation().euler().y;
    const Vector3 way = object->rotation() * Quaternion::euler(0, yaw, 0) * Vector3::forward;
    Vector3 moved = object->localToWorld().point(at);
    // Both ways are tried because the plane may lie ahead or behind. If neither meets it, the
    // point stays where it was brought.
    for (const Vector3& each : {way, -way}) {
        const float far = stage::hit({moved, each}, m_planeLock->plane());
        if (far < stage::infinity) moved += each * far;
    }
    return object->worldToLocal().point(moved);
}

// Strokes

void TerrainManager::handleOperator(const Vector3& position) {
    const double now = stage::platform().clock.realTime();
    // A resting pointer makes no new dabs, except that smoothing goes on once per time step.
    if (position == lastHitPosInVolumeSpace) {
        if (mOperation == kSmooth && now - mLastOperationTime >= mPerOperationTimeStep)
            doHandleOperator(position, brushOuterRadius, mBrushHeight);
        return;
    }
    const Vector3 way = position - lastHitPosInVolumeSpace;
    float left = length(way);
    const Vector3 direction = normalized(way);
    // Dabs that lie half as far from each other as they reach make one line, however flat they are.
    const float reach = std::min(brushOuterRadius, mBrushHeight / std::abs(direction.y));
    // With radius 8 and height 4, a level way has reach 8 and stride 4, as dividing by a zero
    // slope gives infinity; straight up it is 4 and 2. A way of 10 at stride 4 gets dabs at 4, 8
    // and, from the call after the loop, 10. The lower bound of 1 keeps a tiny brush from making a
    // flood of dabs.
    const float stride = std::max(1.f, reach * 0.5f);
    const auto [lower, upper] = editedVolume()->data()->enclosingRegion();
    // A longer way does not lead over the ground: a brush that was larger than it has left the last place far outside.
    if (left < distance(Vector3(lower), Vector3(upper)))
        for (Vector3 at = lastHitPosInVolumeSpace; left > stride; left -= stride)
            doHandleOperator(at += direction * stride, brushOuterRadius, mBrushHeight);
    doHandleOperator(position, brushOuterRadius, mBrushHeight);
    // Set only now, since the loop above starts from the old place.
    lastHitPosInVolumeSpace = position;
}

// Makes one dab in the volume's space. The order is fixed: record the voxels, change them, record
// them again, then tell the terrain to apply the writing.
void TerrainManager::doHandleOperator(const Vector3& position, float sizeXZ, float sizeY) {
    if (mOperation < kAdd) return;
    if (m_planeLock && planeLockVisible()) m_planeLock->object()->setActive(true);
    if (const auto volume = currentVolume()) {
        // A ball is as high as it is wide.
        const bool isBall = mBrushType == eBrushShape::kSphere || mOperation == kSmooth;
        // Only the recorded box grows, not the brush: with radius 6 and height 2 it is recorded 6
        // up and down, so that undo covers the whole ball.
        const float high = isBall ? std::max(sizeXZ, sizeY) : sizeY;
        SnapshotTerrainVolume(position, sizeXZ, high, true);
        Brush brush{position, sizeY, sizeXZ, brushOpacity, std::uint32_t(mBrushType), std::uint32_t(selectedTexture)};
        // Subtracting and eroding use the same library calls as adding and growing, with the
        // amount negated.
        if (mOperation == kSubtract || mOperation == kErode) brush.amount = -brush.amount;
        using namespace TerrainVolumeEditor;
        if (mOperation == kAdd || mOperation == kSubtract)
            AddOrSubtractTerrainVolume(*volume, brush);
        else if (mOperation == kPaint)
            PaintTerrainVolume(*volume, brush);
        else if (mOperation == kGrow || mOperation == kErode)
            GrowOrErodeTerrainVolume(*volume, brush);
        else if (mOperation == kSmooth)
            BlurTerrainVolume(*volume, brush);
        else if (mOperation == kBulldoze)
            BulldozeTerrainVolume(*volume, brush);
        if (mOperation != kBulldoze) mLastOperationTime = stage::platform().clock.realTime();
        SnapshotTerrainVolume(position, sizeXZ, high, false);
    }
    if (const auto terrain = component()) terrain.applyVoxelWriting();
}

// The engine keeps the voxels round each dab, to undo it.
void TerrainManager::SnapshotTerrainVolume(const Vector3& position, float sizeXZ, float sizeY, bool before) const {
    const auto volume = currentVolume();
    const auto terrain = component();
    if (!terrain || !volume || !volume->data() || volume->data()->IsVolumeHandleNull()) return;
    const auto [lower, upper] = volume->data()->enclosingRegion();
    struct Side {
        int from, to;
    };
    // Keeps the length and shifts the span into the region. In 0 to 128 with size 3 the length is
    // 6: at 10 it spans 7 to 13, at 1 it spans 0 to 6, and at 127 it spans 122 to 128.
    const auto side = [](float at, float size, int lower, int upper) {
        const int extent = std::max(stage::toInt(2 * size), 1);
        const int from = std::max(stage::toInt(std::floor(at - size)), lower);
        return from > upper - extent ? Side{upper - extent, upper} : Side{from, from + extent};
    };
    const Side x = side(position.x, sizeXZ, lower.x, upper.x), y = side(position.y, sizeY, lower.y, upper.y),
               z = side(position.z, sizeXZ, lower.z, upper.z);
    // Two voxels are added on both sides in x and z, and on top in y, so a span of 7 to 13 in x is
    // recorded as 5 to 15.
    const int box[] = {x.from - 2, y.from, z.from - 2, x.to + 2, y.to + 2, z.to + 2};
    const auto& [x0, y0, z0, x1, y1, z1] = box;
    before ? terrain.recordPreOp(x0, y0, z0, x1, y1, z1, m_isEditorSolid)
           : terrain.recordAfterOp(x0, y0, z0, x1, y1, z1, m_isEditorSolid);
}

// What shows where the brush is

void TerrainManager::updateBrushMaterial(const Vector3& position) {
    const auto volume = currentVolume();
    if (bTest || !volume || !volume->object()->component<VolumeRenderer>()) return;
    const auto material = materialOf(volume);
    const bool shown = mOperation > kCreate;
    if (shown) {
        if (material) {
            const float r = brushOuterRadius;
            // The material takes the centre in the volume's space, while the shape object below is
            // placed in the world.
            material->set("BrushCenter", stage::Vector4{position.x, position.y, position.z, 0});
            material->set("BrushSettings", stage::Vector4{r * r, r, brushAlpha, 0});
            material->set("BrushColor", stage::Color{0, 0.5f, 1, brushAlpha});
            material->set("BrushShape", int(mBrushType));
        }
        if (!m_brushShape) m_brushShape = stage::newObject("brushShape")->add<BrushShapeRenderer>();
        m_brushShape->object()->setPosition(volume->object()->localToWorld().point(position));
        m_brushShape->object()->setActive(true);
        m_brushShape->m_shapeType = mBrushType;
        if (const auto camera = stage::Camera::main()) m_brushShape->Show(camera->object());
        // Full widths with the fraction cut off: a radius of 2.7 gives 5.
        m_brushShape->SetSize(std::trunc(2 * brushOuterRadius), std::trunc(2 * mBrushHeight));
    } else if (m_brushShape) {
        m_brushShape->object()->setActive(false);
    }
    if (material) material->setKeywords(shown ? markerOn : markerOff);
}

// Forced, it clears the mark from both layers. Otherwise it clears only a layer that is not being
// edited, where a change of layer could have left the mark.
void TerrainManager::disableBrush(bool force) const {
    if (const auto ground = materialOf(terrainVolume); ground && (force || !m_isEditorSolid))
        ground->setKeywords(markerOff);
    if (const auto water = materialOf(waterVolume); water && (force || !m_isEditorWater)) water->setKeywords(markerOff);
}

void TerrainManager::UpdatePlane(const Vector3& hit) {
    const auto camera = stage::Camera::main();
    const auto volume = editedVolume();
    if (!m_planeLock || !volume || !camera) return;
    const Vector3 point = volume->object()->localToWorld().point(hit);
    // Bulldozing takes a fixed turn that looks straight along the vertical, so its plane is level.
    // The other tools take the camera's turn, and their plane faces the viewer.
    const Quaternion rotation = mOperation == kBulldoze ? Quaternion::euler(90, 0, 0) : camera->object()->rotation();
    m_planeLock->object()->setLocalScale({brushOuterRadius / 3, 1, brushOuterRadius / 3});
    // Normal and turn are frozen while a drag lasts, so moving the camera doesn't tilt the plane
    // under a stroke. The position is still passed on each time.
    if (!m_terrainHandle->IsDragging) {
        mInNormal = rotation * Vector3::forward;
        mPlaneRotation = rotation;
    }
    m_planeLock->SetPlanePosition(mInNormal, point, mPlaneRotation);
}

} // namespace terrain
