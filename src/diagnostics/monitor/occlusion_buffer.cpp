/*
 * Fetches the engine's occlusion values in each frame and paints them as greys on a texture. The
 * values, the colours and the texture share one size, which follows what the engine reports.
 */
#include "diagnostics/monitor/occlusion_buffer.h"
#include "bridge/sandbox_dll.h"
#include <cmath>
#include <limits>

namespace diagnostics {

void OcclusionBuffer::makeRoom() {
    _data.assign(std::size_t(_width) * std::size_t(_height), 0);
    _colors.assign(_data.size(), {0, 0, 0, 255});
}

void OcclusionBuffer::onEnable() {
    makeRoom();
    _rawTexture = stage::makeAsset<stage::Texture>(_width, _height);
    _rawTexture->wrap = stage::Wrap::clamp;
    image->setTexture(_rawTexture);
}

void OcclusionBuffer::onUpdate() {
    constexpr int largest = 4096;
    // Passed in as the room there is and read back as the size of the engine's picture.
    int width = _width, height = _height;
    engine::SandboxDLL::getMaskedSOCBuffer(&width, &height, _data.data());
    if (width < 1 || height < 1 || width > largest || height > largest) return;
    // makeRoom clears the values, so the frame in which the size changes comes out black.
    if (width != _width || height != _height) { // its next picture fits in
        _width = width;
        _height = height;
        makeRoom();
        _rawTexture->reset({.width = width, .height = height});
    }
    const auto isThere = [](float value) { return value > 0 && std::isfinite(value); };
    float min = std::numeric_limits<float>::max(), max = -min;
    for (const float value : _data)
        if (isThere(value)) {
            min = std::min(min, value);
            max = std::max(max, value);
        }
    // With no values, or only equal ones, the range is 1, which avoids a division by zero.
    const float range = max > min ? max - min : 1;
    for (std::size_t i = 0; i < _data.size(); ++i) {
        // The least value gets 32 and the greatest 223 + 32 = 255, so even the darkest thing
        // differs from the 0 of empty places.
        const auto grey = std::uint8_t(isThere(_data[i]) ? (_data[i] - min) / range * 223 + 32 : 0);
        _colors[i] = {grey, grey, grey, 255};
    }
    _rawTexture->setPixels(_colors);
    _rawTexture->apply();
}

} // namespace diagnostics
