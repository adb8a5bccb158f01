/*
 * Traces one ray each time the left button is let go, and draws what it met along with one level
 * of the trees. `query` stores the ray and a single result, which either a kernel or the CPU trace
 * supplies, and `Draw` later reads both without tracing again. `onEnable` has to come first, as it
 * makes the scene manager, the result buffer and the shader that the other two use.
 */
#include "graphics/path_tracing/acceleration_structure_debug.h"
#include "graphics/volumetric_lightmap/volumetric_probe_previewer.h"
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"

namespace PathTracing {
namespace {

using stage::Color;
using stage::Vector3;

constexpr Color red{1, 0, 0}, yellow{1, 0.92f, 0.016f}, magenta{1, 0, 1}, cyan{0, 1, 1}, blue{0, 0, 1}, green{0, 1, 0};

void line(const Vector3& from, const Vector3& to, const Color& color) {
    VolumetricProbePreviewer::Instance().DrawLine(nullptr, from, to, color, false);
}
void submit() { VolumetricProbePreviewer::Instance().DrawLineSubmit(nullptr); }

} // namespace

void AccelerationStructureDebug::onEnable() {
    object()->root()->staysLoaded = true;
    // Cleared in a step of its own, because a plain assignment would still hold the old manager
    // while `ForView` runs.
    m_SceneManager = nullptr; // its own is of the scene as that was
    m_SceneManager = SceneManager::ForView(Resource, Extractor);
    m_QueryResultBuffer = stage::makeAsset<stage::GpuBuffer>(1, int(sizeof(HitResult)));
    m_queryShader = TracingShader(stage::loadAsset<stage::ComputeShader>("shaders/query_ray"));
    m_queryShader.InitSetter("QueryRay");
}

void AccelerationStructureDebug::onUpdate() {
    if (stage::platform().input.wentUp(stage::Key::leftButton)) query();
}

void AccelerationStructureDebug::query() {
    // Reset first, so that each early return leaves a result whose `IsHit` is false. The ray keeps
    // its last value if there is no camera or the scene isn't prepared.
    m_QueryResultData.hitT = -1;
    const auto camera = stage::Camera::main();
    if (!camera || !m_SceneManager->isPrepared()) return;
    const auto [x, y] = stage::platform().input.pointer();
    const Vector3 from = camera->object()->position();
    ray = {from, 0.01f, normalized(camera->screenToWorld({x, y, camera->near}) - from), camera->far};

    if (enableQueryGPU) {
        m_SceneManager->UpdateAccelerationStructure(m_queryShader);
        m_queryShader.Set("_RayOrigin", MathUtil::ToVector4(ray.origin));
        m_queryShader.Set("_RayDirection", MathUtil::ToVector4(ray.direction));
        m_queryShader.Set("_RayMax", ray.tmax);
        m_queryShader.Set("_RayFlag", int(queryRayFlag));
        m_queryShader.Set("_QueryResult", m_QueryResultBuffer);
        m_queryShader.Dispatch(1);
        m_QueryResultData = m_QueryResultBuffer->get<HitResult>(0, 1)[0];
        return;
    }
    AccelerationStructure& scene = *m_SceneManager->AccelerationStructureRR();
    const Intersection::HitResult hit = scene.Trace(ray, queryRayFlag);
    if (!hit.IsHit()) return;
    // The CPU's answer is put into the form of the kernel's, so `Draw` need not know which side
    // gave it.
    const auto [a, b, c] = scene.FetchTriangle(hit.primitiveID, hit.instanceID);
    m_QueryResultData = {a.position, a.normal, b.position, b.normal, c.position, c.normal, hit.barycentric, hit.hitT};
}

void AccelerationStructureDebug::Draw() const {
    if (!m_SceneManager->isPrepared()) return;
    m_SceneManager->AccelerationStructureRR()->DrawBVHGizmo(drawBVHDepth, bvhShowMode);
    const auto& [p0, n0, p1, n1, p2, n2, share, away] = m_QueryResultData;
    if (!m_QueryResultData.IsHit()) {
        // An endless ray is drawn with length 0, since infinity times a direction component of 0
        // is not a number.
        line(ray.origin, ray.origin + ray.direction * (ray.tmax < stage::infinity ? ray.tmax : 0), red);
        return submit();
    }
    const Vector3 met = ray.origin + ray.direction * away;
    line(ray.origin, met, magenta);
    line(p0, p1, yellow);
    line(p0, p2, yellow);
    line(p1, p2, yellow);
    for (const Vector3& way : {Vector3::right, Vector3::up, Vector3::forward})
        line(met - way * 0.05f, met + way * 0.05f, yellow);
    // The first share belongs to the second corner, the other to the third, and the first corner
    // takes the rest: (0.2, 0.3) weighs them 0.5, 0.2 and 0.3. A mix of unit vectors can be
    // shorter than 1, hence the normalizing.
    const Vector3 normal = normalized(n0 * (1 - share.x - share.y) + n1 * share.x + n2 * share.y);
    line(met, met + normal * 0.5f, dot(ray.direction, normal) >= 0 ? red : yellow); // red where it met a back
    submit();
}

// The trees

void AccelerationStructure::DrawBVHGizmo(int depth, unsigned mode) const {
    // Without CPU tracing the nodes are gone once the buffers have them, and a root of -1 means
    // that no tree is built.
    if (m_CPUTraceEnabled && m_TLASIndex >= 0) drawNode(m_TLASIndex, 0, depth, mode, nullptr);
    submit();
}

// Draws only where `level` reaches `depth`, so a branch that ends sooner shows nothing. `instance`
// is null in the upper tree and set inside a mesh's tree. Passing from one to the other counts as
// a level: if the upper tree is a single leaf, depth 0 shows that leaf and depth 1 the root of its
// mesh.
void AccelerationStructure::drawNode(int index, int level, int depth, unsigned mode, const Instance* instance) const {
    if (index < 0 || index >= int(m_nodes.size())) return;
    const Node& node = m_nodes[index];
    if (level < depth) {
        if (!node.isLeaf()) {
            // The left child directly follows its parent, so only the right one needs a stored
            // index.
            drawNode(index + 1, level + 1, depth, mode, instance);
            drawNode(node.right, level + 1, depth, mode, instance);
        } else if (!instance) {
            // An upper leaf keeps the mesh's root in `left` and the instance in `right`. In a
            // mesh's leaf the same fields are the first triangle and their number.
            drawNode(node.left, level + 1, depth, mode, &FetchInstance(node.right));
        }
        return;
    }
    const auto inWorld = [instance](const Vector3& point) {
        return instance ? instance->rows.TransformPoint(point) : point;
    };
    if (mode & PRIMITIVE && instance && node.isLeaf())
        for (int i = node.left; i < node.left + node.right; ++i) {
            const stage::Int3 ids = FetchPrimitive(i);
            const auto corner = [&](int id) { return inWorld(FetchAttribute3(id, VertexAttributeType::POSITION)); };
            line(corner(ids.x), corner(ids.y), red);
            line(corner(ids.y), corner(ids.z), red);
            line(corner(ids.z), corner(ids.x), red);
        }
    const unsigned shown = node.isLeaf() ? instance ? BLAS_LEAF : TLAS_LEAF : instance ? BLAS_NODE : TLAS_NODE;
    if (!(mode & shown)) return;
    const Color color = node.isLeaf() ? instance ? yellow : cyan : instance ? green : blue;
    VolumetricProbePreviewer::Instance().DrawWireCube(nullptr, inWorld(node.min), inWorld(node.max), color, false);
}

} // namespace PathTracing
