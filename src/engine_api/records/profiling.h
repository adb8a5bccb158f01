// What the engine measures of itself, as the developer's tools read it.
#pragma once
#include <cstdint>

namespace kestrevan::sandbox::binding {

// Times in milliseconds, sizes in bytes, speeds in bytes per second. What has a total counts the whole game there and
// else what is in use.
struct ProfilerDataAll {
    float frameTime, cpuRam, gpuRam;
    std::int32_t meshCount, totalMeshCount, vertexCount, totalVertexCount, triangleCount, totalTriangleCount;
    std::int32_t drawCallCount;
    std::int32_t staticObjectNum, dynamicObjectNum;
    float physicsFPS;
    std::int32_t characterControllerNum, constraintNum, collisioneventNum, callbackcCollisioneventNum, softbodyNum;
    float physicsUpdateTime;
    std::int32_t uploadSpeed, downloadSpeed, uploadTotal, downloadTotal, rtt, httpUploadSpeed, httpDownloadSpeed;
    std::int64_t FlowStatsVal; // all traffic so far
    float characterUpdateTime;
    std::int32_t textureCount, imageCount, singleImageCount, atlasCount, memoryMeshCount, particalEmitCount;
    std::int32_t totalTextureCount, totalImageCount, totalSingleImageCount, totalAtlasCount, totalMemoryMeshCount,
        totalParticalEmitCount;
    float luaTickTime, luaTriggerTime, luaAverage;
    std::int32_t waitingScripts, invokeScripts, createScripts, connectScripts, customEvents;
};

struct FrameStatsMemoryData { // as in the record above
    std::int32_t textureCount, imageCount, singleImageCount, atlasCount, memoryMeshCount, particalEmitCount;
    std::int32_t totalTextureCount, totalImageCount, totalSingleImageCount, totalAtlasCount, totalMemoryMeshCount,
        totalParticalEmitCount;
};

struct AllocatedDataInternal { // the memory of one label
    std::int32_t m_labelId;
    std::uint64_t m_usage, m_usagePeak, m_mallocSize;
    std::uint32_t m_mallocCount, m_reallocCount, m_freeCount;
};

struct NetworkStatCounter {   // messages of one type, or of one remote call
    std::int32_t messageType; // 1000 is the header, below 0 all types
    std::int32_t rpcId;       // 0 for a whole type
    std::int32_t count, size;
    double max, avg;
};

static_assert(sizeof(ProfilerDataAll) == 200 && sizeof(FrameStatsMemoryData) == 48);
static_assert(sizeof(AllocatedDataInternal) == 48 && sizeof(NetworkStatCounter) == 32);

// Functions of ours that the engine may call as long as the process lives. The first two stand around work that it
// samples; the others give it our side's memory, in blocks of the C heap that it frees.
using BeginSampleFunc = void (*)(void* name);
using EndSampleFunc = void (*)();
using GetAllocateDataFunc = void (*)(AllocatedDataInternal** data, int* count);
using GetAllocateLabelNameFunc = const char* (*)(int labelId);

} // namespace kestrevan::sandbox::binding

namespace native = kestrevan::sandbox::binding;
