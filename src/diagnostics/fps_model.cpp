#include "diagnostics/fps_model.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"

namespace diagnostics {

FrameRate::FrameRate(int capacity) : SampleCapicity(capacity), m_fpsQueue(capacity) { Reset(); }

void FrameRate::Reset() {
    beginSample();
    m_fpsQueue.fillWithZeros();
}

void FrameRate::beginSample() {
    m_lastTime = stage::platform().clock.realTime();
    m_curTime = 0;
    m_frameCount = 0;
}

bool FrameRate::countFrame() {
    constexpr double m_sampleIntervalTime = 0.1;
    const stage::Platform& platform = stage::platform();
    TargetFPS = platform.screen.targetFrameRate;
    VSyncCount = platform.screen.verticalSync;
    const double now = platform.clock.realTime();
    m_curTime += now - std::exchange(m_lastTime, now);
    ++m_frameCount;
    if (m_curTime < m_sampleIntervalTime) return false;
    FPS = float(m_frameCount / m_curTime);
    m_fpsQueue.Dequeue();
    m_fpsQueue.Enqueue(FPS);
    beginSample();
    return true;
}

void FPSModel::Update() {
    if (Enable() && countFrame()) GetMinMaxFPS(Min, Max);
}

stage::Asset<stage::Material> graphMaterial() {
    return stage::loadAsset<stage::Material>("Materials/UI/FrameRateGraph")->copy();
}

void showOnGraph(stage::Material& graph, FrameRate& rate) {
    graph.set("FPSSampleLength", float(rate.SampleCapicity));
    graph.set("FPSSample", std::span<const float>(rate.Sample()));
}

} // namespace diagnostics
