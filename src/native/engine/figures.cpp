// What the engine tells of its own work. A test puts its figures under the entry's name; without any they are made up,
// and move with the engine's steps.
#include "engine_api/records/profiling.h"
#include "native/engine/object.h"
#include <cmath>

using namespace standin;

namespace {

// Swings round the middle, once in so many seconds.
double swing(double middle, double by, double seconds) {
    return middle + by * std::sin(steps() / 60.0 / seconds * 2 * M_PI);
}
int count(double middle, double by, double seconds) { return int(std::lround(swing(middle, by, seconds))); }

ProfilerDataAll figures() {
    if (const Value given = ask(nullptr, "getProfilerDataAll", {}, Note::no); !given.none())
        return given.as<ProfilerDataAll>();
    ProfilerDataAll now{};
    now.frameTime = float(swing(9.2, 2.1, 3));
    now.cpuRam = float(swing(412e6, 6e6, 20));
    now.gpuRam = 188e6;
    now.meshCount = count(214, 40, 7), now.totalMeshCount = 612;
    now.vertexCount = count(186'400, 32'000, 7), now.totalVertexCount = 1'204'318;
    now.triangleCount = count(121'700, 21'000, 7), now.totalTriangleCount = 842'150;
    now.drawCallCount = count(260, 45, 7);
    now.staticObjectNum = 1'482, now.dynamicObjectNum = count(64, 9, 5);
    now.physicsFPS = float(swing(59.6, 0.4, 4));
    now.characterControllerNum = 4, now.constraintNum = 6, now.softbodyNum = 1;
    now.collisioneventNum = count(36, 22, 2), now.callbackcCollisioneventNum = count(12, 8, 2);
    now.physicsUpdateTime = float(swing(1.6, 0.7, 5)); // at times more than is good
    now.characterUpdateTime = float(swing(0.7, 0.2, 3));
    now.uploadSpeed = count(9'400, 3'000, 6), now.downloadSpeed = count(61'000, 24'000, 8);
    now.uploadTotal = now.httpUploadSpeed = count(700, 700, 9);
    now.downloadTotal = now.httpDownloadSpeed = count(420'000, 400'000, 11);
    now.rtt = count(42, 9, 5);
    now.FlowStatsVal = 3'500'000 + steps() * 1'200;
    now.textureCount = 146, now.imageCount = 88, now.singleImageCount = 52, now.atlasCount = 7;
    now.memoryMeshCount = 318, now.particalEmitCount = count(14, 5, 6);
    now.totalTextureCount = 190, now.totalImageCount = 120, now.totalSingleImageCount = 74, now.totalAtlasCount = 9;
    now.totalMemoryMeshCount = 402, now.totalParticalEmitCount = 31;
    now.luaTickTime = float(swing(1.9, 0.8, 4)), now.luaTriggerTime = float(swing(0.6, 0.3, 3));
    now.luaAverage = float(swing(2.6, 0.7, 4));
    now.waitingScripts = count(12, 4, 5), now.invokeScripts = count(48, 12, 3), now.createScripts = 96;
    now.connectScripts = 71, now.customEvents = count(9, 5, 4);
    return now;
}

// The records that a test has put there, one behind the other; else the usual ones. They live until they are asked for
// again.
template <class T> void list(Member member, std::vector<T>& kept, std::vector<T> usual, T** first, int* count) {
    const Value given = ask(nullptr, member, {}, Note::no);
    if (const auto bytes = std::get_if<Bytes>(&given.content())) {
        usual.resize(bytes->size() / sizeof(T));
        if (!usual.empty()) std::memcpy(usual.data(), bytes->data(), usual.size() * sizeof(T));
    }
    kept = std::move(usual);
    *first = kept.data();
    *count = int(kept.size());
}

constexpr const char* labels[] = {"Default", "Mesh", "Texture", "Physics", "Script", "Network", "Audio", "UI", "Map"};

std::vector<AllocatedDataInternal> memory() {
    std::vector<AllocatedDataInternal> all;
    constexpr double megabytes[] = {38, 64, 92, 21, 34, 3, 0.05, 17, 48};
    for (const double size : megabytes) {
        const int id = int(all.size());
        const auto used = std::uint64_t(swing(size, size * 0.06, 12 + id) * 1024 * 1024);
        all.push_back({id, used, std::uint64_t(size * 1.1 * 1024 * 1024), used + 4096 * 16,
                       std::uint32_t(900 * (id + 1) + steps()), std::uint32_t(40 * id), std::uint32_t(steps())});
    }
    return all;
}

// A summary first, then types of messages with remote calls below them.
std::vector<NetworkStatCounter> traffic(double messages) {
    std::vector<NetworkStatCounter> all{{-1, 0, 0, 0, 0, 0}};
    const auto add = [&](int type, int call, double share, int bytes) {
        const int count = int(messages * share);
        all.push_back({type, call, count, count * bytes, bytes * 2.0, bytes * 1.0});
        if (call) return;
        all[0].count += count;
        all[0].size += count * bytes;
        all[0].max = std::max(all[0].max, bytes * 2.0);
    };
    add(1, 0, 0.5, 84);
    add(9, 0, 0.3, 61);
    add(9, 12, 0.2, 58);
    add(9, 31, 0.1, 67);
    add(16, 0, 0.2, 212);
    if (all[0].count) all[0].avg = double(all[0].size) / all[0].count;
    return all;
}

} // namespace

extern "C" {

EXPORT void getProfilerDataAll(ProfilerDataAll* data) { *data = figures(); }

EXPORT void getProfilerMainContentStat(float* RenderingTime, int* VerticesScreen, int* TriangleScreen,
                                       int* DrawcallNum) {
    const auto now = figures();
    *RenderingTime = now.frameTime;
    *VerticesScreen = now.vertexCount;
    *TriangleScreen = now.triangleCount;
    *DrawcallNum = now.drawCallCount;
}

EXPORT void getFrameRenderingStat(int* VerticesTotal, int* TriangleTotal) {
    const auto now = figures();
    *VerticesTotal = now.totalVertexCount;
    *TriangleTotal = now.totalTriangleCount;
}

EXPORT void getFrameCpuUsageStat(float* luaTick, float* luaTrigger, float* luaAverage, float* physicsUpdate,
                                 float* characterUpdate) {
    const auto now = figures();
    *luaTick = now.luaTickTime;
    *luaTrigger = now.luaTriggerTime;
    *luaAverage = now.luaAverage;
    *physicsUpdate = now.physicsUpdateTime;
    *characterUpdate = now.characterUpdateTime;
}

EXPORT void getFrameMemoryStat(FrameStatsMemoryData* data) {
    const auto now = figures();
    std::memcpy(data, &now.textureCount, sizeof *data); // the same figures in the same order
}

EXPORT void getFrameNetworkStat(int* UploadSpeedVal, int* DownloadSpeedVal, int* HttpuploadSpeedVal,
                                int* HttpdownloadSpeedVal, std::int64_t* FlowStatsVal) {
    const auto now = figures();
    *UploadSpeedVal = now.uploadSpeed;
    *DownloadSpeedVal = now.downloadSpeed;
    *HttpuploadSpeedVal = now.httpUploadSpeed;
    *HttpdownloadSpeedVal = now.httpDownloadSpeed;
    *FlowStatsVal = now.FlowStatsVal;
}

EXPORT void getNetwrokStat(int* uploadSpeed, int* downloadSpeed, int* httpUploadSpeed, int* httpDownloadSpeed) {
    std::int64_t traffic;
    getFrameNetworkStat(uploadSpeed, downloadSpeed, httpUploadSpeed, httpDownloadSpeed, &traffic);
}

EXPORT int getRoomSvrSRtt() {
    const Value given = ask(nullptr, "getRoomSvrSRtt", {}, Note::no);
    return given.none() ? figures().rtt : given.as<int>();
}

EXPORT void getFramePhysicsStat(float* physicsFPS, int* staticRigidbody, int* dynamicRigidbody,
                                int* characterControllers, int* constraint, int* ropes, int* objectCollisionEvents,
                                int* callbackCollisionEvents) {
    const auto now = figures();
    *physicsFPS = now.physicsFPS;
    *staticRigidbody = now.staticObjectNum;
    *dynamicRigidbody = now.dynamicObjectNum;
    *characterControllers = now.characterControllerNum;
    *constraint = now.constraintNum;
    *ropes = now.softbodyNum;
    *objectCollisionEvents = now.collisioneventNum;
    *callbackCollisionEvents = now.callbackcCollisioneventNum;
}

EXPORT void getFrameScriptsStat(int* waitingScripts, int* invokeScripts, int* connectScripts, int* LoadedScripts,
                                int* customEvents) {
    const auto now = figures();
    *waitingScripts = now.waitingScripts;
    *invokeScripts = now.invokeScripts;
    *connectScripts = now.connectScripts;
    *LoadedScripts = now.createScripts;
    *customEvents = now.customEvents;
}

EXPORT void getAllMemoryAllocateData(AllocatedDataInternal** data, int* count) {
    static std::vector<AllocatedDataInternal> kept;
    list("getAllMemoryAllocateData", kept, memory(), data, count);
}

EXPORT Text getMemoryLabelStringWithId(int labelId) {
    const Value given = ask(nullptr, "getMemoryLabelStringWithId", {labelId}, Note::no);
    if (!given.none()) return keep(given);
    return labelId >= 0 && labelId < int(std::size(labels)) ? labels[labelId] : "Unknown";
}

EXPORT void getNetwrokDetailStat(int* sendCount, NetworkStatCounter** send, int* receiveCount,
                                 NetworkStatCounter** receive, int* tenSecSendCount, NetworkStatCounter** tenSecSend,
                                 int* tenSecReceiveCount, NetworkStatCounter** tenSecReceive) {
    static std::vector<NetworkStatCounter> kept[4];
    constexpr const char* entry = "getNetwrokDetailStat"; // "getNetwrokDetailStat.send" and so on
    list({entry, "send"}, kept[0], traffic(steps() / 3.0), send, sendCount);
    list({entry, "receive"}, kept[1], traffic(steps() / 1.5), receive, receiveCount);
    list({entry, "tenSecSend"}, kept[2], traffic(swing(200, 40, 9)), tenSecSend, tenSecSendCount);
    list({entry, "tenSecReceive"}, kept[3], traffic(swing(400, 60, 7)), tenSecReceive, tenSecReceiveCount);
}

// Hills that pass by; the nearer, the brighter. A test puts a function there that fills the picture and answers 1.
EXPORT void getMaskedSOCBuffer(int* width, int* height, float* buffer) {
    if (!ask(nullptr, "getMaskedSOCBuffer", {width, height, buffer}, Note::no).none()) return;
    *width = 360;
    *height = 180;
    for (int y = 0; y < *height; ++y)
        for (int x = 0; x < *width; ++x) {
            float& depth = buffer[y * *width + x] = 0;
            for (int hill = 1; hill <= 3; ++hill)
                if (y < 150 - 35 * hill + 14 * std::sin((x + steps() * hill * 0.5) / (40.0 / hill + 20)))
                    depth = 0.3f * float(hill);
        }
}

} // extern "C"
