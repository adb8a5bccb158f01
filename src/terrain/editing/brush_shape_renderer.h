// Shows the shape of the brush where it would work.
#pragma once
#include "stage/scene/scene_object.h"

namespace terrain {

enum class eBrushShape : std::int32_t { kSphere, kCube, kCylinder, kNumber };

class BrushShapeRenderer : public stage::Component {
public:
    eBrushShape m_shapeType = eBrushShape::kSphere;

    void createBrushShape();
    // At its own place; the target is who looks at it.
    void Show(const stage::Ref<stage::SceneObject>& target);
    void SetSize(float size, float height);

private:
    using Object = stage::Ref<stage::SceneObject>;
    bool isKnown() const { return m_shapeType >= eBrushShape::kSphere && m_shapeType < eBrushShape::kNumber; }

    Object m_shapeObjects[int(eBrushShape::kNumber)];
    Object m_cubeOutline;
};

} // namespace terrain
