// Ribbons along a row of points: what an object leaves behind it, and lines.
#pragma once
#include "stage/core/curve.h"
#include "stage/effects/stepped.h"
#include "stage/effects/strips.h"
#include "stage/graphics/renderer.h"

namespace stage {

enum class StripAlignment : std::int32_t { view, transformZ };

// Along the strip run its width, its colours and, once, the texture's x.
class StripRenderer : public Renderer {
public:
    float widthMultiplier = 1;
    Curve widthCurve{{{0, 1}, {1, 1}}};
    Gradient colorGradient;
    StripAlignment alignment = StripAlignment::view; // what it turns its broad side to
    // The more there are, the rounder are its corners and ends.
    std::int32_t numCornerVertices = 0, numCapVertices = 0;

    // A curve of two keys.
    void setStartWidth(float width) { widthCurve = Curve({{0, width}, {1, widthCurve.at(1)}}); }
    void setEndWidth(float width) { widthCurve = Curve({{0, widthCurve.at(0)}, {1, width}}); }

    StripRenderer() { setShadowCasting(ShadowCasting::off); }
    Bounds bounds() const override;
    void draw(DrawQueue& queue) const override;

protected:
    virtual std::vector<Vector3> line() const = 0; // in the world

private:
    std::vector<StripKnot> knots() const;

    const Asset<Mesh> m_drawn = makeAsset<Mesh>();

    DESCRIBE(StripRenderer, base(Renderer), widthMultiplier, widthCurve, colorGradient, alignment, numCornerVertices,
             numCapVertices)
};

class TrailRenderer : public Stepped<TrailRenderer, StripRenderer> {
public:
    float time = 5; // for which it stays, in seconds
    float minVertexDistance = 0.1f;

    void clear() { m_points.clear(); }
    int pointCount() const { return int(m_points.all().size()); }
    void step(float seconds);

protected:
    void turnedOff() override; // it ends there
    std::vector<Vector3> line() const override;

private:
    TrailPoints m_points;

    DESCRIBE(TrailRenderer, base(StripRenderer), time, minVertexDistance)
};

class LineRenderer : public StripRenderer {
public:
    std::vector<Vector3> points;
    bool useWorldSpace = true; // else they follow the object

protected:
    std::vector<Vector3> line() const override;

    DESCRIBE(LineRenderer, base(StripRenderer), points, useWorldSpace)
};

} // namespace stage
