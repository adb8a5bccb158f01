/*
 * Multiplies local matrices from the object upwards until it meets the other one, and goes through
 * world space only if it passes the root without meeting it.
 */
#include "stage/scene/placement.h"

namespace stage {

Matrix4 placementIn(const SceneObject& other, const SceneObject& object) {
    Matrix4 placement;
    for (const SceneObject* at = &object; at; at = at->parent().get()) {
        if (at == &other) return placement;
        placement = Matrix4::trs(at->localPosition(), at->localRotation(), at->localScale()) * placement;
    }
    return other.worldToLocal() * placement;
}

} // namespace stage
