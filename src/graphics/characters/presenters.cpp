/*
 * Gives an object its mesh component and placement when it comes into use, and takes the component
 * off again afterwards.
 */
#include "graphics/characters/presenters.h"
#include "graphics/characters/character_mesh_component.h"

namespace graphics {

void cCharacterMeshObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    // Added anew for each use, since OnWillBeUnused destroys it.
    object->add<CharacterMeshComponent>();
    object->setPlacement(wanted.position, wanted.rotation);
    object->setLocalScale(wanted.size);
}

// The next one knows nothing of this avatar.
void cCharacterMeshObject::OnWillBeUnused(const Object& object, int id) {
    stage::destroy(object->component<CharacterMeshComponent>());
    MeshPresenter::OnWillBeUnused(object, id);
}

} // namespace graphics
