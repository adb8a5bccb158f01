/*
 * Picks a level of detail from the share of the picture's height that an object fills. While a
 * group is on, it stands in `lodGroups()` and is counted by each renderer of its levels. Every
 * count added by `claim(1)` must be taken back with the same levels, which is why `setLevels`
 * wraps the change in two claims.
 */
#include "stage/graphics/lod_group.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/internal/picture.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/placement.h"
#include <algorithm>

namespace stage {
namespace {

// In the object's own space. Not by way of its box in the world: what is turned there fills a larger one.
Bounds boundsIn(const SceneObject& object, const Renderer& renderer) {
    const auto* const shown = dynamic_cast<const MeshRenderer*>(&renderer);
    const Asset<Mesh> mesh = shown ? shown->mesh() : nullptr;
    return mesh ? placementIn(object, *renderer.object()) * mesh->bounds() : object.worldToLocal() * renderer.bounds();
}

} // namespace

// Renderers that are gone are skipped. One that is listed in two levels counts twice, and is taken
// back twice.
void LodGroup::claim(int change) const {
    for (const LodLevel& level : m_levels)
        for (const auto& renderer : level.renderers)
            if (renderer) {
                renderer->m_lodGroups += change;
                renderer->changed();
            }
}

void LodGroup::turnedOn() {
    m_place = lodGroups().size();
    lodGroups().push_back(this);
    claim(1);
}
void LodGroup::turnedOff() {
    LodGroup* const last = lodGroups().back(); // takes its place: there may be thousands
    // Of A B C D, when B goes, D moves to place 1 and must learn its new place. If the group is
    // itself the last, this changes nothing before the removal.
    lodGroups()[m_place] = last;
    last->m_place = m_place;
    lodGroups().pop_back();
    claim(-1);
}

void LodGroup::setLevels(std::vector<LodLevel> levels) {
    constexpr std::size_t most = 8;
    // Thrown before any claim is touched, so the group stays as it was.
    if (levels.size() > most) throw ArgumentError("a group has at most 8 levels of detail");
    if (on()) claim(-1);
    m_levels = std::move(levels);
    if (on()) claim(1);
}

void LodGroup::recalculateBounds() {
    std::optional<Bounds> all;
    for (const LodLevel& level : m_levels)
        for (const auto& renderer : level.renderers)
            if (renderer) {
                const Bounds box = boundsIn(*object(), *renderer);
                all = all ? all->with(box) : box;
            }
    // Without renderers the default box is used.
    const Bounds box = all.value_or(Bounds());
    referencePoint = box.center;
    size = std::max({box.size().x, box.size().y, box.size().z});
}

float LodGroup::relativeHeight(const Camera& camera) const {
    const Vector3 scale = object()->scale();
    const float half = size * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}) / 2;
    if (camera.orthographic) return half / camera.orthographicSize;
    const float away = distance(object()->localToWorld().point(referencePoint), camera.object()->position());
    // Half the size over half the picture's height at that distance: size 2 at distance 10 with a
    // field of view of 60 degrees gives 1 / (0.577 * 10) = 0.17.
    return half / (std::tan(camera.fieldOfView * degree / 2) * away);
}

int LodGroup::levelFor(const Camera& camera) const {
    const float height = relativeHeight(camera), detail = PipelineSettings::inForce().detail;
    for (std::size_t i = 0; i < m_levels.size(); ++i) {
        const bool last = i + 1 == m_levels.size();
        // The detail setting shifts the changes between levels, but not the height at which the
        // object vanishes. With heights 0.5 and 0.1 and a detail of 2, a share of 0.3 counts as
        // 0.6 and shows level 0; a share of 0.06 shows nothing.
        if (height * (last ? 1 : detail) >= m_levels[i].height) return int(i);
    }
    return -1;
}

} // namespace stage
