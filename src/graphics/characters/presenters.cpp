#include "graphics/characters/presenters.h"
#include "bindings/scene/classes.h"
#include "graphics/characters/character_mesh_component.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/objects/mesh_object_pool.h"

namespace graphics {

Object MeshPresenter::OnCreate(const Presented& wanted) {
    const Object object = stage::newObject(wanted.entity.name().value_or(""));
    object->add<stage::MeshHolder>();
    object->add<stage::MeshRenderer>();
    object->add<render_host::MaterialBlockComponent>();
    render_host::resetMeshRenderObject(object);
    return object;
}

void MeshPresenter::OnWillBeUnused(const Object& object, int) { render_host::resetMeshRenderObject(object); }

void cCharacterMeshObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    object->add<CharacterMeshComponent>();
    object->setPlacement(wanted.position, wanted.rotation);
    object->setLocalScale(wanted.size);
}

// The next one knows nothing of this avatar.
void cCharacterMeshObject::OnWillBeUnused(const Object& object, int id) {
    stage::destroy(object->component<CharacterMeshComponent>());
    MeshPresenter::OnWillBeUnused(object, id);
}

void cWaterObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    using render_host::MaterialManager;
    object->setPlacement(wanted.position, wanted.rotation);
    object->component<stage::MeshRenderer>()->setSharedMaterial(MaterialManager::Instance().GetMaterial(
        "Materials/BasicPrimitive/CartoonWater", MaterialManager::MaterialSurfaceType::Opaque));
}

} // namespace graphics
