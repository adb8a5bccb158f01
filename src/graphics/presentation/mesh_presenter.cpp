/*
 * Builds an object with mesh holder, renderer and material block, and runs the same reset on it at
 * creation and on release, so that a fresh object and a reused one start alike.
 */
#include "graphics/presentation/mesh_presenter.h"
#include "bindings/scene/classes.h"
#include "render_host/materials/material_block_component.h"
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

} // namespace graphics
