/*
 * Puts a lake's object in its place and gives it the opaque water material at each use, since a
 * reused object may have stood elsewhere before.
 */
#include "graphics/presentation/water_object.h"
#include "render_host/materials/material_manager.h"

namespace graphics {

void cWaterObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    using render_host::MaterialManager;
    object->setPlacement(wanted.position, wanted.rotation);
    object->component<stage::MeshRenderer>()->setSharedMaterial(MaterialManager::Instance().GetMaterial(
        "Materials/BasicPrimitive/CartoonWater", MaterialManager::MaterialSurfaceType::Opaque));
}

} // namespace graphics
