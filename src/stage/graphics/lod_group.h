// Shows one of several levels of detail, by how high the object stands in the picture.
#pragma once
#include "stage/graphics/renderer.h"

namespace stage {

class Camera;

struct LodLevel {
    float height = 0; // shown from this share of the picture's height on
    std::vector<Ref<Renderer>> renderers;

    DESCRIBE(LodLevel, height, renderers)
};

class LodGroup : public Component {
public:
    Vector3 referencePoint; // in the object's own space, like the size
    float size = 1;

    const std::vector<LodLevel>& levels() const { return m_levels; }
    // The most detailed first; at most 8.
    void setLevels(std::vector<LodLevel> levels);
    // Reference point and size from the renderers.
    void recalculateBounds();

    float relativeHeight(const Camera& camera) const;
    // -1 when the object is too small to be shown.
    int levelFor(const Camera& camera) const;

protected:
    void turnedOn() override;
    void turnedOff() override;

private:
    void claim(int change) const; // renderers count the groups that decide over them

    std::vector<LodLevel> m_levels;
    std::size_t m_place = 0; // among the groups that are on

    DESCRIBE(LodGroup, referencePoint, size, m_levels)
};

} // namespace stage
