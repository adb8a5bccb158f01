/*
 * Draws what an agent can see as a mask, from the rays that were cast around it. Each late update
 * asks the `SightViewWorld` whether sight is on, and then takes one of two ways. The mesh way
 * builds a fan of triangles from the rays and leaves the round edge to the shader; the pixel way
 * covers the whole picture and passes the rays as an array. Both read `rays` and `CircleStruct`,
 * which must be up to date by then, and `rays` must be in order round the eye.
 */
#include "graphics/sightview/sight_view_agent.h"
#include "bindings/convert.h"
#include "graphics/sightview/sight_view_world.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/camera.h"
#include "stage/scene/layers.h"
#include "stage/scene/scene_object.h"
#include <cmath>

namespace graphics {
namespace {

using stage::Vector3;

constexpr Vector3 down = -Vector3::up;
constexpr float arcStep = 30; // degrees; the shader makes a circle of the corners

// From one direction to the next, the way that the rays go round.
float sweep(const Vector3& from, const Vector3& to) {
    // The angle is signed, so a turn of 270 degrees arrives as -90 and becomes 270 again. A small
    // step back such as -0.5 counts as 0, or it would become nearly a full circle.
    const float angle = stage::signedAngle(from, to, down);
    return angle > -1 ? std::max(angle, 0.f) : angle + 360; // 0 or a bit back: two corners lie in line
}

// Turns about the same axis as `sweep` measures, so turning `from` by the sweep leads to `to`.
Vector3 turned(const Vector3& direction, float angle) { return stage::Quaternion::axisAngle(down, angle) * direction; }

struct MaskMesh {
    std::vector<Vector3> positions{{}}; // the eye first
    std::vector<std::uint32_t> triangles;

    std::uint32_t add(const Vector3& position) {
        positions.push_back(position);
        return std::uint32_t(positions.size() - 1);
    }
    // The first corner makes no triangle, and the second makes 0, 1, 2. Each one joins the vertex
    // added just before it, so the fan must be complete before `add` is used for anything else.
    void reach(const Vector3& position) {
        const std::uint32_t corner = add(position);
        if (corner > 1) triangles.insert(triangles.end(), {0, corner - 1, corner});
    }
};

// Seen wherever the agent stands.
const stage::Asset<stage::Mesh>& wholeView() {
    static const auto mesh = [] {
        // A copy, because the wide bounds must not change the mesh that others share.
        const auto everywhere = stage::wholePictureMesh()->copy();
        everywhere->setBounds({{}, Vector3::one * 1e6f});
        return everywhere;
    }();
    return mesh;
}

} // namespace

void SightViewAgent::onWake() {
    object()->layer = stage::layerNumber("Player");
    m_maskMesh = stage::makeAsset<stage::Mesh>();
    m_maskMesh->name = "SightView Mask Mesh";
    object()->add<stage::MeshHolder>();
    m_renderer = object()->add<stage::MeshRenderer>();
    m_renderer->setShadowCasting(stage::ShadowCasting::off);
    // Stays hidden until a late update finds the world on.
    m_renderer->setEnabled(false);
}

void SightViewAgent::onLateUpdate() {
    // Shared by all agents; what differs between them goes into the renderer's property block.
    static const auto byMesh = stage::makeAsset<stage::Material>(stage::Shader::find("Custom/SightViewMaskMesh")),
                      byPixel = stage::makeAsset<stage::Material>(stage::Shader::find("Custom/SightViewMask"));
    const auto world = SightViewWorld::Instance();
    const bool on = world && world->on();
    m_renderer->setEnabled(on);
    if (!on) return;
    if (usingMeshMask) UpdateMaskMesh(world->SightExtraAmount);
    object()->component<stage::MeshHolder>()->setSharedMesh(usingMeshMask ? m_maskMesh : wholeView());
    m_renderer->setSharedMaterial(usingMeshMask ? byMesh : byPixel);
    m_renderer->setBlock(usingMeshMask ? meshValues(*world) : pixelValues(*world));
}

stage::PropertyBlock SightViewAgent::meshValues(const SightViewWorld& world) const {
    // Its circle lies higher than its feet, and still round them as the player sees it.
    const Vector3 origin = engine::convert(CircleStruct.circleOrigin);
    Vector3 center = origin;
    if (const auto camera = stage::Camera::main()) {
        const Vector3 way = camera->object()->position() - origin;
        // Moves along the line to the camera up to the circle's height. With the origin at 1, the
        // camera at 11 and the circle at 3, that is 0.2 of the way. A camera level with the origin
        // has no such point, and the centre stays.
        if (way.y != 0) center += way * ((world.CircleHeight - origin.y) / way.y);
    }
    stage::PropertyBlock values;
    values.set("_visionHeight", CircleStruct.visionHeight);
    values.set("_circleHeight", world.CircleHeight);
    values.set("_circleOrigin", stage::Vector4{center.x, center.z, 0, 0});
    values.set("_circleRadiusSqr", CircleStruct.maskRadius * CircleStruct.maskRadius);
    return values;
}

stage::PropertyBlock SightViewAgent::pixelValues(const SightViewWorld& world) const {
    // The array goes out at full length, whatever the number of rays; `_numSegments` tells how
    // many entries count. There must be no more rays than `maxPossibleCornorPerAgent`.
    std::vector<stage::Vector4> edges(maxPossibleCornorPerAgent);
    for (std::size_t i = 0; i < rays.size(); ++i)
        edges[i] = {rays[i].angle, rays[i].distance, rays[i].hit ? 1.f : 0.f, 0};
    stage::PropertyBlock values;
    values.set("_edgeAngleLenghCut", std::span<const stage::Vector4>(edges));
    values.set("_numSegments", int(rays.size()));
    values.set("_circleOrigin", stage::Vector4{CircleStruct.circleOrigin.x, CircleStruct.circleOrigin.z, 0, 0});
    values.set("_visionHeight", CircleStruct.visionHeight);
    values.set("_unobscuredRadius", CircleStruct.unobscuredRadius);
    values.set("_circleRadius", CircleStruct.circleRadius);
    values.set("_viewRadius", CircleStruct.maskRadius);
    values.set("_maxDistance", world.maxDistance);
    values.set("_extraRadius", world.SightExtraAmount);
    return values;
}

// A fan round the eye, to where the rays have ended, and a strip of each obstacle between two of them.
void SightViewAgent::UpdateMaskMesh(float ofObstacles) {
    // Chords of 30 degrees cut inside their circle. Dividing by cos 15° puts their middles on it:
    // a radius of 10 becomes about 10.35.
    const float radius = std::max(MeshMaskRadius, CircleStruct.maskRadius) / std::cos(arcStep / 2 * stage::degree);
    const Vector3 eye{object()->position().x, CircleStruct.visionHeight, object()->position().z};
    MaskMesh mesh;
    // One step more than there are rays, back to the first, closes the fan.
    for (std::size_t i = 0; i <= rays.size() && !rays.empty(); ++i) {
        const Ray& ray = rays[i % rays.size()];
        // Two hits in a row are joined by a straight edge; if either ray ran free, an arc fills
        // the gap.
        if (i > 0 && !(ray.hit && rays[i - 1].hit)) {
            // A single ray meets itself again, which `sweep` would measure as 0.
            const float angle = rays.size() > 1 ? sweep(rays[i - 1].direction, ray.direction) : 360;
            for (float turn = 0; turn < angle + 1; turn += arcStep)
                mesh.reach(turned(rays[i - 1].direction * radius, turn));
        }
        mesh.reach(ray.hit ? ray.point - eye : ray.direction * radius);
    }
    for (std::size_t i = 0; i < rays.size() && ofObstacles > 0; ++i) {
        const Ray &a = rays[i], &b = rays[(i + 1) % rays.size()];
        if (!a.hit || !b.hit) continue;
        // As deep everywhere, however slantingly it is seen; only what runs along the rays is cut short.
        const Vector3 from = a.point - eye, to = b.point - eye, along = normalized(to - from);
        // The cross product's length is the sine between edge and ray. At 0.5 the strip runs twice
        // as far along the ray and so keeps its depth; the floor of 0.4 limits that to 2.5 times.
        const auto behind = [&](const Ray& ray) {
            return ray.direction * (ofObstacles / std::max(length(cross(along, ray.direction)), 0.4f));
        };
        const std::uint32_t first = mesh.add(from);
        mesh.add(to), mesh.add(to + behind(b)), mesh.add(from + behind(a));
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(first + corner);
    }
    // Cleared first, as the old triangles could point past the end of a shorter list of positions.
    m_maskMesh->clear();
    m_maskMesh->setPositions(mesh.positions);
    m_maskMesh->setTriangles(mesh.triangles);
    // Wherever the agent looks.
    const float away = 2 * radius + std::abs(CircleStruct.visionHeight - object()->position().y);
    m_maskMesh->setBounds({{}, Vector3::one * away});
}

} // namespace graphics
