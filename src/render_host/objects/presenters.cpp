#include "render_host/objects/presenters.h"
#include "render_host/objects/mesh_object_pool.h"

namespace render_host::SanboxTypeFactory {

Object cMeshObject::OnCreate(const Presented& wanted) {
    if (!wanted.mesh) throw stage::IndexError("a mesh entity needs its mesh"); // it has a create call of its own
    const Object object = MeshObjectPool::Instance()->Create(wanted.mesh->meshId, wanted.mesh->enableLod);
    object->name = wanted.entity.name().value_or("");
    return object;
}

void cMeshObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    object->setPlacement(wanted.position, wanted.rotation);
    object->setLocalScale(wanted.size);
    MeshObjectPool::updateObject(object, wanted.entity.guid(), wanted.mesh->meshId);
}

void cMeshObject::OnWillBeUnused(const Object& object, int) { MeshObjectPool::Instance()->releaseObject(object); }

} // namespace render_host::SanboxTypeFactory
