// Makes the engine's texture resources, for tests and demo worlds.
#pragma once
#include "native/engine/control.h"

namespace standin {

struct Texture {
    eTextureFormat format;
    unsigned width, height;
    std::vector<Bytes> levels; // the finest first; an image file is the only one
};

// Its other members, such as those that say how it is sampled, are set as of any object.
inline void* createTexture(Control& engine, const Texture& content) {
    const bool isFile = content.format <= eTextureFormat::kRGBA || content.format == eTextureFormat::kJPG ||
                        content.format == eTextureFormat::kPNG;
    void* const texture = engine.create(kType_sBaseTextureResource);
    engine.set(texture, "isReady", true);
    engine.set(texture, "platformId", -1);
    engine.set(texture, "isSRGB", true);
    engine.set(texture, "hasData", true);
    engine.set(texture, "hasPreferredData", true);
    engine.set(texture, "hasGPUCompressedData", !isFile);
    engine.set(texture, "preferredFormat", content.format);
    engine.set(texture, "preferredCompressedFormat", content.format);
    engine.set(texture, "textureWidth", content.width);
    engine.set(texture, "textureHeight", content.height);
    engine.set(texture, "mipCount", content.levels.size());

    const auto dataFrom = [levels = content.levels](std::size_t first) {
        Bytes data;
        for (; first < levels.size(); ++first) data.insert(data.end(), levels[first].begin(), levels[first].end());
        return data;
    };
    engine.set(texture, "getTextureExtractSizeForMirel",
               [dataFrom](const Arguments& arguments) { return dataFrom(arguments[0].as<std::size_t>()).size(); });
    engine.set(texture, "extractTextureDataForMirel", [dataFrom](const Arguments& arguments) {
        const Bytes data = dataFrom(arguments[2].as<std::size_t>());
        if (data.empty() || data.size() != arguments[1].as<std::size_t>()) return false;
        std::memcpy(arguments[0].as<void*>(), data.data(), data.size());
        return true;
    });
    return texture;
}

} // namespace standin
