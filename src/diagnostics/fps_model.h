// How many frames there are in a second: now, and over the last seconds.
#pragma once
#include "diagnostics/fps_queue.h"
#include "diagnostics/models.h"
#include "stage/graphics/material.h"

namespace diagnostics {

// Takes a sample whenever at least a tenth of a second has passed.
class FrameRate {
public:
    explicit FrameRate(int capacity); // begins with zeros

    float FPS = 0;                     // of the last sample
    int TargetFPS = 0, VSyncCount = 0; // what the client wishes for
    const int SampleCapicity;
    float SPF() const { return 1 / FPS; } // seconds
    const std::vector<float>& Sample() { return m_fpsQueue.GetArray(); }
    void GetMinMaxFPS(float& min, float& max) const { m_fpsQueue.GetMinMaxFPS(min, max); }

    // Once a frame. Whether there is a new sample.
    bool countFrame();
    void Reset();
    void beginSample(); // without the time that has passed uncounted

private:
    FPSQueue m_fpsQueue;
    double m_curTime = 0, m_lastTime; // of the current sample, and of the last frame; in real seconds
    int m_frameCount = 0;
};

// Counts while it is enabled.
class FPSModel : public IModel, public FrameRate {
public:
    FPSModel() : FrameRate(64) {}

    float Min = 0, Max = 0; // of all samples

    void OnEnable() override { beginSample(); }
    void Update() override;
};

// Of an image whose material shows samples as a graph, `Materials/UI/FrameRateGraph`. It gets a material of its own.
stage::Asset<stage::Material> graphMaterial();
void showOnGraph(stage::Material& graph, FrameRate& rate);

} // namespace diagnostics
