// The figures over time, in files that any spreadsheet opens: a line for each moment.
#include "native/engine/figures.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include <cmath>
#include <ctime>
#include <deque>

using namespace standin;

namespace {

// Keeps two recordings of the engine's figures, `frames` and `analysis`, and writes them as CSV.
// The exported entries start and stop them; `recordStep`, which `updateSandboxes` calls near the
// end of a step, adds a moment to each one that runs, about a tenth of a second apart. Stopping
// leaves the moments in place, so they can still be exported until the recording begins anew or is
// forgotten. An export works on a copy and leaves its outcome in `isWritten`, on which the answer
// about the folder depends.
struct Moment : ProfilerDataAll {
    double seconds; // since the recording began
    DESCRIBE(Moment, seconds, frameTime, cpuRam, gpuRam, meshCount, totalMeshCount, vertexCount, totalVertexCount,
             triangleCount, totalTriangleCount, drawCallCount, luaTickTime, luaAverage, characterUpdateTime,
             uploadSpeed, downloadSpeed, rtt, FlowStatsVal, totalTextureCount, totalImageCount, totalMemoryMeshCount,
             totalParticalEmitCount, invokeScripts, connectScripts, createScripts)
};

struct Recording {
    const char* name;
    bool runs = false;
    double seconds = 0;
    std::deque<Moment> moments{};

    // Clears the time and the moments too, since members that are not listed here take their
    // defaults. `end` only stops.
    void begin() { *this = {name, true}; }
    void end() { runs = false; }
    void add() {
        // 3600 s at one moment per 0.1 s make 36,000. Once full, the oldest moment goes for each
        // new one.
        constexpr std::size_t most = 36'000; // of an hour
        const double now = std::round(seconds * 1000) / 1000;
        // An export can fall on the time of the last moment. The newer figures then replace it, so
        // that no two neighbouring lines bear the same time.
        if (!moments.empty() && moments.back().seconds == now) moments.pop_back();
        if (moments.size() == most) moments.pop_front();
        moments.push_back({figures(), now});
    }
};
Recording frames{"frames"}, analysis{"analysis"};
bool isWritten = true; // what was exported last

std::string textOf(const Recording& recording) {
    std::string text;
    for (const Moment& moment : recording.moments) {
        const auto columns = stage::toJson(moment).members();
        const auto addLine = [&](auto cell) {
            for (const auto& column : columns) text += cell(column) + (&column == &columns.back() ? '\n' : ',');
        };
        // The text is empty only before the first moment, so the column names are written once,
        // from the same members as the values.
        if (text.empty()) addLine([](const auto& column) { return column.name; });
        addLine([](const auto& column) { return column.value.write(); });
    }
    return text;
}

// Without a recording the file has one moment: this one. The copy keeps it from the next file.
void write(Recording recording) {
    if (recording.moments.empty() || recording.runs) recording.add();
    const std::time_t now = std::time(nullptr);
    char time[32];
    std::strftime(time, sizeof time, "%Y-%m-%d-%H%M%S", std::localtime(&now));
    const auto folder = standinControl()->get(nullptr, "getFrameNetworkDataOutputDir").as<std::string>();
    const std::string file = folder + "/" + recording.name + "-" + time + ".csv";
    // Set before the attempt, so that a failure leaves it false and the folder's entry answers
    // null.
    isWritten = false;
    try {
        if (folder.empty()) throw stage::Error("nobody has named a folder");
        stage::writeText(file, textOf(recording));
        isWritten = true;
        log("info", "Profiler", ("The figures are in " + file).c_str());
    } catch (const stage::Error& error) {
        log("error", "Profiler", ("The figures were not written: " + std::string(error.what())).c_str());
    }
}

} // namespace

namespace standin {

void recordStep() {
    constexpr double interval = 0.1;
    for (Recording* const recording : {&frames, &analysis}) {
        if (!recording->runs) continue;
        recording->seconds += secondsOfFrame(*standinControl());
        const auto& moments = recording->moments;
        // With steps of 1/60 s the first moment is stamped 0.017; step 7 (0.1167) is still short
        // of 0.117, so the next comes at step 8 and is stamped 0.133.
        if (moments.empty() || recording->seconds >= moments.back().seconds + interval) recording->add();
    }
}

void recordAnew() {
    // A recording that runs goes on running, from second 0 and without its old moments.
    for (Recording* const recording : {&frames, &analysis}) *recording = {recording->name, recording->runs};
}

void forgetRecordings() {
    frames.end();
    analysis.end();
    recordAnew();
    isWritten = true;
}

} // namespace standin

extern "C" {

EXPORT void setFrameStatsProfiler(int isStart) {
    note("setFrameStatsProfiler", isStart);
    isStart ? frames.begin() : frames.end();
}
EXPORT void exportFrameStatData() {
    note("exportFrameStatData");
    write(frames);
}

EXPORT void profilerBeginAnalyze() {
    note("profilerBeginAnalyze");
    analysis.begin();
}
EXPORT void profilerEndAnalyze() {
    note("profilerEndAnalyze");
    analysis.end();
}
EXPORT void profilerExportAnalysisData() {
    note("profilerExportAnalysisData");
    write(analysis);
}

// The host shell names the folder. There is none while it lacks what was exported last.
EXPORT Text getFrameNetworkDataOutputDir() {
    return isWritten ? answer<Text>(nullptr, "getFrameNetworkDataOutputDir") : nullptr;
}

} // extern "C"
