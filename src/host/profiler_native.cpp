/*
 * Gives the engine two empty functions to call when a sample begins and ends, so its sampling has
 * no effect here.
 */
#include "host/profiler_native.h"
#include "bridge/sandbox_dll.h"

namespace host {
namespace {

void BeginSample(void*) {}
void EndSample() {}

} // namespace

void ProfilerNative::Initialize() {
    engine::SandboxDLL::initProfilerStartSampleFunc(BeginSample);
    engine::SandboxDLL::initProfilerEndSampleFunc(EndSample);
}

} // namespace host
