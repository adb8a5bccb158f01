// What the engine measures when the developer's tools ask for it. A test puts other figures under the entry's name.
#include "native/engine/figures.h"
#include "native/engine/builders/world.h"
#include "native/engine/play.h"

using namespace standin;

namespace {

using All = ProfilerDataAll;

// Our side draws the game, so it is asked what that costs.
void askRenderer(All& now) {
    // The figures come back through setters: a temporary record gets functions under the setters'
    // names, the renderer calls them while it fills the record, and each writes into one field of
    // `now`. A setter that is not called leaves its field as it was.
    auto& control = *standinControl();
    if (!hostApi()) return;
    // The functions stored in this record refer to `now`, so the record is only meant to be used
    // during this call.
    void* const record = control.create(kType_sGraphicProfilerData);
    // T comes from the field that is passed in, so the argument is read as the type of that field.
    const auto take = [&]<class T>(const char* setter, T& figure) {
        control.set(record, setter, [&](const Arguments& told) { return figure = told[0].as<T>(), Value(); });
    };
    take("setCPURAM", now.cpuRam);
    take("setGPURAM", now.gpuRam);
    take("setFrameTime", now.frameTime);
    take("setMeshCount", now.meshCount);
    take("setTotalMeshCount", now.totalMeshCount);
    take("setVertexCount", now.vertexCount);
    take("setTotalVertexCount", now.totalVertexCount);
    take("setTriangleCount", now.triangleCount);
    take("setTotalTriangleCount", now.totalTriangleCount);
    take("setFrameStatDrawCall", now.drawCallCount);
    callbacks().sMirelRenderApi.fillGraphicDebug(renderApi(control), record);
    // Our side has just run and may have quit the engine, so this is asked again before the record
    // is touched.
    if (hostApi()) control.destroy(record);
    // A frame of 0.016 becomes 16, so whoever reads frameTime from here on gets milliseconds.
    now.frameTime *= 1000; // told in seconds
}

// All that the engine holds is in use. Each picture stands for itself.
void countObjects(All& now) {
    // The walk only reads, because nobody may be called while eachObject runs.
    eachObject([&](const sBindingBase& object) {
        switch (object.m_type) {
        case kType_sBaseTextureResource:
            ++now.textureCount;
            break;
        case kType_sMeshResource:
            ++now.memoryMeshCount;
            break;
        case kType_sUiImageComponent:
        case kType_sVorkoUIImageComponent:
        case kType_sVorkoUIRawImageComponent:
            ++now.imageCount;
            break;
        case kType_sVorkoParticleComponent:
        case kType_sBaseParticleComponent:
            ++now.particalEmitCount;
            break;
        default:
            break;
        }
        // A handler counts when its name starts with "on" and its value is a function; a plain
        // value under such a name does not.
        for (const auto& [name, value] : object.m_sandboxObject->byName)
            if (value.function() && name.starts_with("on")) ++now.connectScripts;
    });
    // The totals are copies, so they have to be taken after the walk is complete.
    now.singleImageCount = now.imageCount;
    now.totalTextureCount = now.textureCount, now.totalMemoryMeshCount = now.memoryMeshCount;
    now.totalImageCount = now.totalSingleImageCount = now.imageCount;
    now.totalParticalEmitCount = now.particalEmitCount;
}

// A game's scripts are its functions: those of each step, and those that wait for the player.
void askGame(All& now) {
    // Without a running game the fields keep what they had, createScripts included, even if
    // handlers were counted before.
    const World* const game = runningWorld();
    if (!game) return;
    const World::Work& work = game->work();
    now.characterUpdateTime = work.characters.count();
    now.luaTickTime = work.game.count();
    now.luaAverage = work.average.count();
    now.invokeScripts = work.functions;
    // This adds what countObjects has counted, so that one must run first. With 3 functions and 2
    // handlers it gives 5; without the count it would give 3.
    now.createScripts = work.functions + now.connectScripts;
}

// The two HTTP speeds are not set here and keep their initial value.
void askTraffic(All& now) {
    const Speed speed = standin::speed();
    now.uploadSpeed = speed.up, now.downloadSpeed = speed.down, now.FlowStatsVal = speed.both;
    now.rtt = speed.roundTrip;
}

// Those that the functions measure, of all that there are.
All measured(std::initializer_list<void (*)(All&)> measures) {
    // A record from a test replaces everything: none of the measures runs then, and nothing is
    // mixed in.
    if (const Value given = ask(nullptr, "getProfilerDataAll", {}, Note::no); !given.none()) return given.as<All>();
    // Fields that no measure in the list sets keep this initial value. The measures run in the
    // order of the list.
    All now{};
    for (const auto measure : measures) measure(now);
    return now;
}

// "BaseTexture" for sBaseTextureResource: the tools have little room.
std::string shortName(eSandboxType type) {
    // The name must not be empty, as its first letter is cut off unasked. The endings are tried
    // one after the other on what is left, so a name ending in "ObjectComponent" loses both, while
    // one ending in "ComponentObject" loses only "Object".
    std::string_view name = nameOf(type);
    name.remove_prefix(1);
    for (const std::string_view kind : {"Resource", "Component", "Object"})
        if (name.ends_with(kind)) name.remove_suffix(kind.size());
    return std::string(name);
}

// By class; the base of all has their sum.
std::vector<AllocatedDataInternal> memory() {
    // It outlives the call, and only calls update it: a class at 300 bytes in the first call and
    // 200 in the second shows a usage of 200 and a peak of 300. A rise between two calls goes
    // unnoticed.
    static std::map<int, std::uint64_t> peaks; // since somebody has looked
    std::map<int, AllocatedDataInternal> labels;
    eachObject([&](const sBindingBase& object) {
        // An estimate: the object, its table, and for each value the name, the value and what
        // sizeOf finds behind it. The bytes that an object states under heldBytes are added on
        // top.
        std::uint64_t bytes = sizeof object + sizeof *object.m_sandboxObject;
        for (const auto& [name, value] : object.m_sandboxObject->byName)
            bytes += sizeof name + sizeof value + sizeOf(value) + (name == heldBytes ? value.as<std::uint64_t>() : 0);
        // Each object is entered under the base label and under its own class, which is how the
        // base gets the sum.
        for (const int label : {kType_sBindingBase, object.m_type}) {
            labels[label].m_usage += bytes;
            ++labels[label].m_mallocCount;
        }
    });
    std::vector<AllocatedDataInternal> all;
    // Only classes with a live object have a row, and the map puts the rows in order of their ids.
    for (auto& [id, label] : labels) {
        label.m_labelId = id;
        label.m_mallocSize = label.m_usage;
        label.m_usagePeak = peaks[id] = std::max(peaks[id], label.m_usage);
        label.m_freeCount = std::uint32_t(standinControl()->destructions(eSandboxType(id)));
        // Until here the count holds the living objects only. With 5 alive and 3 destroyed it
        // becomes 8 allocations against 3 frees.
        label.m_mallocCount += label.m_freeCount;
        all.push_back(label);
    }
    return all;
}

} // namespace

// countObjects must stay ahead of askGame, which adds connectScripts to createScripts.
All standin::figures() { return measured({askRenderer, countObjects, askGame, askTraffic}); }

extern "C" {

EXPORT void getProfilerDataAll(All* data) { *data = figures(); }

// Only the renderer is asked, so the time is in milliseconds as askRenderer leaves it.
EXPORT void getProfilerMainContentStat(float* RenderingTime, int* VerticesScreen, int* TriangleScreen,
                                       int* DrawcallNum) {
    const auto now = measured({askRenderer});
    *RenderingTime = now.frameTime;
    *VerticesScreen = now.vertexCount;
    *TriangleScreen = now.triangleCount;
    *DrawcallNum = now.drawCallCount;
}

// This asks the renderer anew, so its totals can belong to another moment than the figures of
// getProfilerMainContentStat.
EXPORT void getFrameRenderingStat(int* VerticesTotal, int* TriangleTotal) {
    const auto now = measured({askRenderer});
    *VerticesTotal = now.totalVertexCount;
    *TriangleTotal = now.totalTriangleCount;
}

// No measure sets luaTriggerTime or physicsUpdateTime; they differ from their initial value only
// when a test gives the record.
EXPORT void getFrameCpuUsageStat(float* luaTick, float* luaTrigger, float* luaAverage, float* physicsUpdate,
                                 float* characterUpdate) {
    const auto now = measured({askGame});
    *luaTick = now.luaTickTime;
    *luaTrigger = now.luaTriggerTime;
    *luaAverage = now.luaAverage;
    *physicsUpdate = now.physicsUpdateTime;
    *characterUpdate = now.characterUpdateTime;
}

EXPORT void getFrameMemoryStat(FrameStatsMemoryData* data) {
    const auto now = measured({countObjects});
    // The copy starts at textureCount and runs on over the fields behind it. A field added, moved
    // or resized in one of the two records has to change in the other as well.
    std::memcpy(data, &now.textureCount, sizeof *data); // the same figures in the same order
}

EXPORT void getFrameNetworkStat(int* UploadSpeedVal, int* DownloadSpeedVal, int* HttpuploadSpeedVal,
                                int* HttpdownloadSpeedVal, std::int64_t* FlowStatsVal) {
    const auto now = measured({askTraffic});
    *UploadSpeedVal = now.uploadSpeed;
    *DownloadSpeedVal = now.downloadSpeed;
    *HttpuploadSpeedVal = now.httpUploadSpeed;
    *HttpdownloadSpeedVal = now.httpDownloadSpeed;
    *FlowStatsVal = now.FlowStatsVal;
}

EXPORT void getNetwrokStat(int* uploadSpeed, int* downloadSpeed, int* httpUploadSpeed, int* httpDownloadSpeed) {
    // The other entry writes through all its pointers, so it needs a place for this figure, which
    // is then dropped.
    std::int64_t traffic;
    getFrameNetworkStat(uploadSpeed, downloadSpeed, httpUploadSpeed, httpDownloadSpeed, &traffic);
}

EXPORT void getFramePhysicsStat(float* physicsFPS, int* staticRigidbody, int* dynamicRigidbody,
                                int* characterControllers, int* constraint, int* ropes, int* objectCollisionEvents,
                                int* callbackCollisionEvents) {
    // With no measures in the list, only a record from a test can bring other numbers than the
    // initial ones.
    const auto now = measured({});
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
    // The order matters: LoadedScripts includes the handlers that countObjects finds.
    const auto now = measured({countObjects, askGame});
    *waitingScripts = now.waitingScripts;
    *invokeScripts = now.invokeScripts;
    *connectScripts = now.connectScripts;
    *LoadedScripts = now.createScripts;
    *customEvents = now.customEvents;
}

EXPORT void getAllMemoryAllocateData(AllocatedDataInternal** data, int* count) {
    // The caller gets a pointer into this vector, and the next call replaces its contents.
    static std::vector<AllocatedDataInternal> kept;
    handOut("getAllMemoryAllocateData", kept, memory(), data, count);
}

EXPORT Text getMemoryLabelStringWithId(int labelId) {
    const Value given = ask(nullptr, "getMemoryLabelStringWithId", {labelId}, Note::no);
    if (!given.none()) return keep(given);
    if (labelId == kType_sBindingBase) return "Engine";
    // Both bounds are excluded, so only ids of real classes reach nameOf. The base was dealt with
    // above, because its row stands for the sum.
    return labelId > kType_unknown && labelId < kType_maxValue ? keep(shortName(eSandboxType(labelId))) : "Unknown";
}

} // extern "C"
