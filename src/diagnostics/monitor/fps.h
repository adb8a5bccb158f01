// Counts the engine's frames, and gives their rate anew every half second.
#pragma once
#include "stage/scene/of_app.h"

namespace diagnostics {

class FPS {
public:
    static FPS& Instance() { return stage::ofApp<FPS>(); }

    void Update(); // once for each of the engine's frames
    float fps() const { return m_FPS; }

private:
    double m_LastMesureTime = 0; // so the first rate counts from the start of the program
    float m_FPS = 0;
    int m_Frames = 0;
};

} // namespace diagnostics
