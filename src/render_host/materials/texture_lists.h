// Lists of textures in the engine's materials: a shader reads them from an array, by numbers. Each object has arrays of
// its own for them.
#pragma once
#include "bindings/render/material_parameters.h"
#include "stage/graphics/property_block.h"

namespace render_host {

class TextureLists {
public:
    TextureLists(int objectId, std::string shader, const std::vector<engine::MaterialArray>& arrays);

    // For the property NAME: the textures NAMEArray, and for each of 20 places its slice NAMEIndex, -1 for none, its
    // part of that, NAMEAtlas, and NAMEWrapMode. False when the shader has no array for it.
    bool write(const engine::MaterialArray& list, stage::PropertyBlock& to) const;

private:
    int m_objectId;
    std::string m_shader;
    const std::vector<engine::MaterialArray>& m_arrays;
};

} // namespace render_host
