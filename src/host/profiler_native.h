#pragma once

namespace host {

// Whatever the engine samples, it tells us when that begins and ends. We have no use for it.
namespace ProfilerNative {
void Initialize(); // before the engine is initialised
} // namespace ProfilerNative

} // namespace host
