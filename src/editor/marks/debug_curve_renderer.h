// For those who build the engine: one of its curves as it sees it, in green, above the same as we see it, in red.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/curve.h"
#include "stage/ui/line_graphic.h"

namespace editor {

// Samples in the order of time, with straight lines between them.
struct CppCurve {
    std::vector<float> times, values;

    // The first and last value hold beyond them; 0 without any.
    float Evaluate(float time) const;
};

class DebugCurveRenderer : public foundation::BehaviourSingleton<DebugCurveRenderer> {
public:
    // In place of what was shown. Without keys that is nothing.
    void Draw(CppCurve samples, const std::vector<stage::CurveKey>& keys);

    const std::vector<stage::Vector2>& ours() const { return mirelLine->points(); }
    const std::vector<stage::Vector2>& theirs() const { return cppLine->points(); }

protected:
    void OnInitialize() override;

private:
    stage::Ref<stage::LineGraphic> addLine(const char* name, const stage::Color& color) const;

    stage::Ref<stage::LineGraphic> mirelLine, cppLine;
};

} // namespace editor
