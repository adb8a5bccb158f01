#pragma once
#include "stage/effects/strip_renderers.h"
#include "stage/scene/script.h"

namespace foundation {

// Three coloured rings round its object, one for each axis. The lines are set up with the object; without all three it
// draws none.
class RoundLineRenderer : public stage::Script {
public:
    stage::Ref<stage::LineRenderer> m_LineX, m_LineY, m_LineZ;
    stage::Asset<stage::Material> m_Material; // each ring has a copy

    void UpdateColor(const stage::Color& x, const stage::Color& y, const stage::Color& z);

    void onStart() override;
    void onUpdate() override;

private:
    void showColors() const;

    stage::Color m_LineColorX{1, 0, 0}, m_LineColorY{0, 1, 0}, m_LineColorZ{0, 0, 1};
    int m_PointCount = 30;
    stage::Vector3 m_Radius = stage::Vector3::one;
    bool m_Initialized = false;

    DESCRIBE(RoundLineRenderer, m_LineX, m_LineY, m_LineZ, m_Material, m_LineColorX, m_LineColorY, m_LineColorZ,
             m_PointCount, m_Radius)
};

} // namespace foundation
