// A kernel that sends out rays, one a thread, and what it is told.
#pragma once
#include "graphics/path_tracing/math_util.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/gpu_buffer.h"

namespace PathTracing {

class TracingShader {
public:
    stage::Asset<stage::ComputeShader> RayTracingCS;
    std::string RayGenThread; // the kernel's name
    int RayTracingKernel = -1;
    int ThreadsPerGroup = 1;

    TracingShader() = default;
    explicit TracingShader(stage::Asset<stage::ComputeShader> shader) : RayTracingCS(std::move(shader)) {}

    // Comes before everything else. A kernel that is missing is a not-found error.
    void InitSetter(const std::string& rayGen) {
        RayGenThread = rayGen;
        RayTracingKernel = RayTracingCS->kernel(rayGen);
        const stage::Int3 group = RayTracingCS->groupSize(RayTracingKernel);
        ThreadsPerGroup = group.x * group.y * group.z;
    }

    // Numbers, textures and buffers, at once or as a part of a list.
    template <class T> void Set(stage::PropertyId id, const T& value) { RayTracingCS->set(id, value); }
    template <class T> void Set(stage::PropertyId id, const stage::Asset<T>& value) {
        if constexpr (std::is_same_v<T, stage::GpuBuffer>)
            RayTracingCS->setBuffer(RayTracingKernel, id, value);
        else
            RayTracingCS->setTexture(RayTracingKernel, id, value);
    }
    void Set(stage::PropertyId id, stage::Int3 value) { Set(id, MathUtil::ToVector4(value)); }
    template <class T> void SetCmd(stage::PropertyId id, const T& value, stage::CommandList& commands) const {
        commands.setNumber(RayTracingCS, id, value);
    }

    void Dispatch(int rays) { RayTracingCS->dispatch(RayTracingKernel, groups(rays)); }
    void DispatchCmd(stage::CommandList& commands, int rays) const {
        commands.dispatch(RayTracingCS, RayTracingKernel, groups(rays));
    }

private:
    int groups(int rays) const { return MathUtil::RoundBy(rays, ThreadsPerGroup); }
};

} // namespace PathTracing
