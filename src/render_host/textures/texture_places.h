// Where the textures of several objects lie in an array, as their shader reads it.
#pragma once
#include "render_host/textures/texture_array.h"
#include "stage/graphics/property_block.h"

namespace render_host {

struct TexturePlaces {
    void add(float slice, const stage::Vector4& part = VRPTexture::whole, const TextureArrayKey* key = nullptr) {
        slices.push_back(slice);
        parts.push_back(part);
        wraps.push_back(key ? float(key->wrapMode) : 0);
    }
    // The lists NAMEIndex, NAMEAtlas and NAMEWrapMode of a property NAME.
    void write(stage::PropertyBlock& to, const std::string& name) const {
        to.set(name + "Index", slices);
        to.set(name + "Atlas", parts);
        to.set(name + "WrapMode", wraps);
    }

    std::vector<float> slices, wraps;
    std::vector<stage::Vector4> parts;
};

} // namespace render_host
