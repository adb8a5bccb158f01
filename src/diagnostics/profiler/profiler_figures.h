// What the profiler's window shows, as lists of figures.
#pragma once
#include "diagnostics/profiler/frame_times.h"
#include "engine_api/records/profiling.h"
#include <string>
#include <vector>

namespace diagnostics {

// Where the figures come from.
struct ProfilerData {
    native::ProfilerDataAll all{}; // as the engine told it within the last tenth of a second

    // Asked for by those alone who show them.
    FrameTimes times;
    int totalVertices = 0, totalTriangles = 0;
    int upload = 0, download = 0, httpUpload = 0, httpDownload = 0; // bytes per second
    std::int64_t traffic = 0;                                       // bytes
};

struct ProfilerFigure {
    const char *name, *caption;
    std::string (*text)(const ProfilerData& data);
    const char* standard = ""; // what is usual
    int variant = 0;           // how far it may be off to both sides; 0 for what must only stay below
};
using ProfilerFigures = std::vector<ProfilerFigure>;

struct ProfilerSection {
    const char *name, *title;
    float height; // while it is open
    ProfilerFigures figures;
    bool bars = false;                         // which colour what has a standard; else it reddens by itself
    int ofGame = 0;                            // the first so many show "-" while no game runs
    void (*ask)(ProfilerData& data) = nullptr; // in each frame while it is open
};

const ProfilerFigures& headlineFigures();
const std::vector<ProfilerSection>& profilerSections();

} // namespace diagnostics
