/*
 * Gives scene objects the meshes the engine names, either skinned with a tree of bones or plain,
 * and clears them again. A skinned update swaps the plain renderer for a skinned one, drops the
 * old bones and builds new ones from the mesh's description; the mesh record is remembered on the
 * object to skip repeated work. MeshTarget is separate: it moves a mesh object and its children to
 * another layer for a while and back.
 */
#include "graphics/presentation/mesh_object.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/mesh_data.h"
#include "graphics/characters/animated_object_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"
#include <ranges>
#include <utility>

namespace graphics {
namespace {

using Object = stage::Ref<stage::SceneObject>;

stage::Asset<stage::Material> defaultMaterial() { return stage::loadAsset<stage::Material>("Materials/MeshDefault"); }

// It looks like the plain one whose place it takes, with copies of the materials.
stage::Ref<stage::SkinnedRenderer> skinnedRendererOf(const Object& object) {
    if (const auto holder = object->component<stage::MeshHolder>()) stage::destroy(holder);
    const auto former = object->component<stage::MeshRenderer>();
    // One that is skinned already is kept, so repeated updates do not copy its materials again.
    if (const auto skinned = former.as<stage::SkinnedRenderer>()) return skinned;
    const auto renderer = object->add<stage::SkinnedRenderer>();
    std::vector<stage::Asset<stage::Material>> materials{defaultMaterial()};
    if (former) {
        // Described as the base class, so only the fields that both kinds of renderer share are
        // copied.
        const auto look = [](stage::Renderer& of) { return stage::Described{&stage::classOf<stage::Renderer>(), &of}; };
        stage::copyFields(look(*former), look(*renderer));
        renderer->setEnabled(former->enabled());
        materials = former->sharedMaterials();
        for (auto& material : materials) // one says that no decal touches it
            if (material && material != render_host::MaterialManager::Instance().DeferredDecalFilterMaterial())
                material = material->copy();
        stage::destroy(former);
    }
    renderer->setSharedMaterials(std::move(materials));
    return renderer;
}

// At its place when the mesh is not bent. In the world, what is stretched or mirrored would twist it.
Object addBone(const engine::MeshBone& bone, const Object& parent, const stage::Matrix4& meshToParent) {
    const Object added = stage::newObject(bone.name.value_or(""), parent);
    // The inverse bind pose leads from bone to mesh, the parent's bind pose from mesh to parent.
    // With the parent at x = 1 and the bone at x = 3 that gives 3 - 1, a local x of 2.
    const stage::Matrix4 toParent = meshToParent * bone.bindPose.inverse();
    const auto axis = [&](int i) { return toParent.column(i).xyz(); };
    added->setLocalPosition(axis(3));
    added->setLocalRotation(stage::Quaternion::look(axis(2), axis(1)));
    // Lengths lose the sign, so a mirrored matrix gets it back on the x axis.
    added->setLocalScale({length(axis(0)) * (toParent.mirrors() ? -1 : 1), length(axis(1)), length(axis(2))});
    return added;
}

} // namespace

void MeshObjectApi::UpdateSkinnedMeshObject(const Object& object, const engine::sMeshResource& meshAgent, int meshId) {
    const auto renderer = skinnedRendererOf(object);
    const auto animated = object->need<AnimatedObjectComponent>();
    // A mesh without bones has no root bone, so it is set up again each time.
    if (renderer->rootBone && animated->m_mesh == meshAgent) return;
    animated->m_mesh = meshAgent;
    for (const Object& former : std::views::reverse(renderer->bones()))
        stage::destroy(former); // the youngest go fastest

    const auto mesh = render_host::findMesh(meshId);
    renderer->setSharedMesh(mesh && mesh->m_lodMeshes.contains(0) ? mesh->m_lodMeshes.at(0) : nullptr);
    std::vector<Object> bones;
    const std::vector<engine::MeshBone> described = engine::readBones(meshAgent);
    for (const engine::MeshBone& bone : described) {
        // A parent must come earlier in the list, as its object has to exist already. A bone with
        // index 2 that names parent 5, or -1, hangs on the object itself.
        const bool below = bone.parent >= 0 && bone.parent < int(bones.size());
        bones.push_back(below ? addBone(bone, bones[bone.parent], described[bone.parent].bindPose)
                              : addBone(bone, object, stage::Matrix4()));
    }
    // Read before the list is moved away in the next line.
    renderer->rootBone = bones.empty() ? nullptr : bones[0];
    renderer->setBones(std::move(bones));
}

void MeshObjectApi::UpdateStaticMeshObject(const Object& object, int meshId) {
    const auto mesh = render_host::findMesh(meshId);
    const auto holder = object->need<stage::MeshHolder>();
    // Takes the level with the highest number, while skinned meshes take level 0.
    holder->setSharedMesh(mesh && !mesh->m_lodMeshes.empty() ? mesh->m_lodMeshes.rbegin()->second : nullptr);
    const auto renderer = object->need<stage::MeshRenderer>();
    renderer->setSharedMaterials({defaultMaterial()});
}

void MeshObjectApi::clearMeshObject(const Object& object) {
    if (const auto holder = object->component<stage::MeshHolder>()) stage::destroy(holder);
    for (const auto& renderer : object->components<stage::MeshRenderer>()) stage::destroy(renderer);
    // The children go too, among them the bones of a skinned mesh.
    for (const Object& child : object->children()) stage::destroy(child);
}

MeshTarget::MeshTarget(const Object& mesh) {
    if (!mesh) return;
    m_previousGameObjectToLayers.emplace_back(mesh, mesh->layer);
    // Only direct children are covered, and only those present now.
    for (const Object& child : mesh->children()) m_previousGameObjectToLayers.emplace_back(child, child->layer);
}

void MeshTarget::setLayers(int layer) {
    for (auto& [object, former] : m_previousGameObjectToLayers)
        if (object) former = std::exchange(object->layer, layer);
}

void MeshTarget::restoreLayers() const {
    for (const auto& [object, former] : m_previousGameObjectToLayers)
        if (object) object->layer = former;
}

} // namespace graphics
