/*
 * Registers a maker for the fallback sky cube, which loads a picture for each face and takes size
 * and format from the first, so the others have to match it.
 */
#include "stage/graphics/builtin_textures.h"
#include "stage/graphics/texture.h"
#include "stage/scene/resources.h"

namespace stage {
namespace {

AssetPointer skyCube() {
    const char* const faces[] = {"Side", "Side", "Up", "Down", "Side", "Side"};
    std::shared_ptr<Texture> cube;
    for (int face = 0; face < 6; ++face) {
        const auto picture = loadAsset<Texture>(std::string("Textures/Skybox/") + faces[face]);
        if (!cube) {
            TextureDescription description = picture->description();
            description.kind = TextureKind::cube;
            cube = std::make_shared<Texture>(description);
            cube->name = "SkyFallback";
        }
        // Cubes are looked at from inside: their rows run downwards.
        const BytesView upwards = picture->bytes(0);
        const std::size_t row = upwards.size() / picture->height();
        Bytes downwards;
        // Copies whole rows from the last to the first: 12 bytes in rows of 4 are taken from 8,
        // then 4, then 0. This ends exactly at zero because the size is a multiple of the row.
        for (std::size_t end = upwards.size(); end; end -= row)
            downwards.insert(downwards.end(), &upwards[end - row], &upwards[end - row] + row);
        cube->setBytes(downwards, 0, face);
    }
    cube->apply();
    return cube;
}

} // namespace

void addBuiltinTextures() { addAsset(typeid(Texture), "Textures/Skybox/SkyFallback", skyCube); }

} // namespace stage
