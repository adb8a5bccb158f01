// Many textures of the engine in one array, so that a single draw can show them all.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/texture.h"
#include <memory>
#include <vector>

namespace render_host {

class VRPTextureArray;

// Engine textures of this format go into arrays.
inline constexpr stage::TextureFormat validFormat = stage::TextureFormat::ASTC_4;

// What the textures of an array have in common.
struct TextureArrayKey {
    int width = 0, height = 0;
    stage::PixelFormat textureFormat;
    bool linear = false;
    std::string usageName; // tells apart what agrees in all else
    stage::Filter filterMode = stage::Filter::bilinear;
    stage::Wrap wrapMode = stage::Wrap::clamp;
    bool sharedTextureArray = true; // one array for all, not one for each owner

    bool operator==(const TextureArrayKey&) const = default;
};

// A texture of the engine: as it is, in an array, or both. It leaves its arrays when it ends.
struct VRPTexture {
    int platformId = -1; // the engine's; -1 for one of our own
    stage::Asset<stage::Texture> texture;
    bool autoDeleteMirelTexture = false; // once it lies in a shared array

    // These hold when the texture itself is gone, too.
    stage::TextureDescription description;
    stage::Wrap wrap = stage::Wrap::repeat;
    stage::Filter filter = stage::Filter::bilinear;

    // Its place in the shared array of its key.
    const TextureArrayKey* key = nullptr;
    int textureArrayIndex = -1; // the slice
    int textureAtlasSlot = -1;  // one of several in the slice
    // Where it lies in the slice, what part of its side it takes, and how many levels it has: 0 when it has them all.
    stage::Vector4 uvOffsetScale = whole;
    static constexpr stage::Vector4 whole{0, 0, 1, 0};

    explicit VRPTexture(int id = -1, const stage::Asset<stage::Texture>& texture = {}) : platformId(id) {
        SetMirelTexture(texture);
    }
    VRPTexture(const VRPTexture&) = delete;
    ~VRPTexture();

    void SetMirelTexture(const stage::Asset<stage::Texture>& shown);
    // An array repeats and smooths all its textures, or none.
    bool looksTheSameIn(const TextureArrayKey& array) const;
    // Its pixels have changed. Copies of another size stay as they are.
    void RefreshCopies();
    void Reset(); // it lies in no shared array any more

private:
    friend class VRPTextureArray;
    std::vector<std::weak_ptr<VRPTextureArray>> m_arrays;
};

class VRPTextureArray : public std::enable_shared_from_this<VRPTextureArray> {
public:
    VRPTextureArray(const TextureArrayKey& key, int slices);
    ~VRPTextureArray() { m_textureArray->destroy(); }

    const stage::Asset<stage::Texture>& TextureArray() const { return m_textureArray; }

    // Where a texture lies.
    struct Place {
        int slice = -1, slot = -1;
        stage::Vector4 uvOffsetScale = VRPTexture::whole;
    };
    // A texture that is there already keeps its place. When its size changes, it gets another, and also keeps the
    // former one with its picture: someone may still show that. In a full array, and for one that does not fit, there
    // is none.
    Place AddTexture(VRPTexture& texture);
    // Copies the pixels once more into the place that it has.
    void ForceAddTexture(VRPTexture& texture);
    void RemoveTexture(const VRPTexture& texture);
    void ClearAllSlices();

    bool CanAddTexture(const VRPTexture& texture) const;
    bool CanAddTextures(const std::vector<const VRPTexture*>& textures) const;
    int GetFreeSlices() const;
    int GetFreeAtlasSlots(int side) const;

    // Into a texture of its own size.
    void CopyOut(const Place& place, const stage::Asset<stage::Texture>& texture) const;

private:
    // Divided into squares for textures of one size. Once all of them have gone, it is free for any size.
    struct Slice {
        int atlasSize = 0; // 0: free
        std::vector<const VRPTexture*> textures;
    };

    bool fits(const stage::TextureDescription& texture) const;
    int sideOf(const stage::TextureDescription& texture) const;
    Place placeOf(const VRPTexture& texture) const;
    Place placeAt(int slice, int slot) const;
    // Between a texture and its place, level by level.
    void copyLevels(const stage::TextureDescription& texture, const Place& place, auto copy) const;

    std::vector<Slice> m_slices;
    stage::Asset<stage::Texture> m_textureArray;
};

} // namespace render_host
