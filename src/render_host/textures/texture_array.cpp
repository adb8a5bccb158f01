/*
 * Packs many textures into the slices of one array texture. A slice holds either one texture that
 * fills it or a grid of equal squares, and is bound to that side until its last texture leaves.
 * Slices point at their textures and textures hold weak links to their arrays, so each can find
 * the other when pixels change or either goes away. Places are not stored in the array but looked
 * up through those pointers.
 */
#include "render_host/textures/texture_array.h"
#include "stage/core/text.h"
#include "stage/graphics/command_list.h"
#include <algorithm>
#include <functional>
#include <numeric>

namespace render_host {

// The slices hold bare pointers to this object, which would dangle if it did not take itself out.
// For the same reason it must keep its address while it is in an array.
VRPTexture::~VRPTexture() {
    for (const auto& each : m_arrays)
        if (const auto array = each.lock()) array->RemoveTexture(*this);
}

void VRPTexture::SetMirelTexture(const stage::Asset<stage::Texture>& shown) {
    texture = shown;
    // Without a texture the old description stays, so that one left in an array alone can still be
    // placed and copied out.
    if (!texture) return;
    description = texture->description();
    wrap = texture->wrap;
    filter = texture->filter;
}

// Filters count only as point or not point; two different smooth ones are taken as equal.
bool VRPTexture::looksTheSameIn(const TextureArrayKey& array) const {
    constexpr auto rough = stage::Filter::point;
    return wrap == array.wrapMode && (filter == rough) == (array.filterMode == rough);
}

// An array where the texture no longer fits or has no place skips it.
void VRPTexture::RefreshCopies() {
    for (const auto& each : m_arrays)
        if (const auto array = each.lock()) array->ForceAddTexture(*this);
}

// Forgets the place only: the pointers in the slices and the links to the arrays remain.
void VRPTexture::Reset() {
    key = nullptr;
    textureArrayIndex = textureAtlasSlot = -1;
    uvOffsetScale = whole;
}

// There is at least one slice, even if none are asked for. The texture's slice count is read from
// `m_slices`, which therefore has to be initialised first.
VRPTextureArray::VRPTextureArray(const TextureArrayKey& key, int slices)
    : m_slices(std::size_t(std::max(slices, 1)))
    , m_textureArray(stage::makeAsset<stage::Texture>(
          stage::TextureDescription{.width = key.width,
                                    .height = key.height,
                                    .format = key.textureFormat,
                                    .space = key.linear ? stage::ColorSpace::linear : stage::ColorSpace::srgb,
                                    .levels = 0,
                                    .kind = stage::TextureKind::array,
                                    .slices = int(m_slices.size())},
          stage::CpuCopy::drop)) {
    m_textureArray->name = stage::format("width_{0}_{1}{2}", key.width, key.textureFormat->name, key.usageName);
    m_textureArray->filter = key.filterMode;
    m_textureArray->wrap = key.wrapMode;
}

// The whole slice, also when it has finer levels than that, or a square part of it.
int VRPTextureArray::sideOf(const stage::TextureDescription& texture) const {
    return std::min(texture.width, m_textureArray->width());
}

bool VRPTextureArray::fits(const stage::TextureDescription& texture) const {
    const int width = m_textureArray->width(), height = m_textureArray->height();
    if (texture.format != m_textureArray->format() || texture.space != m_textureArray->space()) return false;
    // A larger texture fits if one of its levels has exactly the array's size: 1024 x 1024 fits
    // 256 x 256 with its third level, as 1024 >> 2 is 256.
    for (int level = 0; level < texture.levels; ++level)
        if (texture.width >> level == width && texture.height >> level == height) return true;
    // Smaller ones have to be squares that tile the slice and consist of whole blocks. In a slice
    // of 256 x 256 a side of 64 will do, but 48 will not, as 16 pixels are left over.
    return texture.width == texture.height && texture.width < std::min(width, height) && width % texture.width == 0 &&
           height % texture.width == 0 && texture.width % texture.format->blockSide == 0;
}

VRPTextureArray::Place VRPTextureArray::placeAt(int slice, int slot) const {
    const int width = m_textureArray->width(), side = m_slices[slice].atlasSize;
    if (side >= width) return {.slice = slice};
    // With a width of 256 and a side of 64 there are 4 columns. Slot 5 is then column 1 of row 1,
    // so both offsets and the scale are 0.25.
    const int columns = width / side;
    const auto part = [&](int at) { return float(at * side) / float(width); };
    return {slice, slot, {part(slot % columns), part(slot / columns), part(1), 0}};
}

VRPTextureArray::Place VRPTextureArray::placeOf(const VRPTexture& texture) const {
    for (std::size_t i = 0; i < m_slices.size(); ++i) {
        // The side comes from the present description, so a texture that has changed its size is
        // not found in its old slice.
        if (m_slices[i].atlasSize != sideOf(texture.description)) continue;
        const auto& textures = m_slices[i].textures;
        const auto at = std::ranges::find(textures, &texture);
        if (at != textures.end()) return placeAt(int(i), int(at - textures.begin()));
    }
    return {};
}

VRPTextureArray::Place VRPTextureArray::AddTexture(VRPTexture& texture) {
    const auto withLevels = [&](Place place) {
        // Counts the levels left once those finer than the array are dropped: 5 levels from 1024
        // down leave 3 in an array of 256. The shader gets that number where it has to stop early,
        // in a grid or when the array has more levels than were filled.
        int levels = texture.description.levels;
        for (int width = texture.description.width; width > m_textureArray->width(); width /= 2) --levels;
        if (place.slot >= 0 || levels < m_textureArray->levels()) place.uvOffsetScale.w = float(levels);
        return place;
    };
    if (!fits(texture.description)) return {};
    // One that is already here keeps its place and is not copied again; ForceAddTexture does that.
    if (const Place known = placeOf(texture); known.slice >= 0) return withLevels(known);
    if (!texture.texture) return {};
    const int side = sideOf(texture.description);
    const auto hasRoom = [&](const Slice& slice) {
        return slice.atlasSize == side && std::ranges::find(slice.textures, nullptr) != slice.textures.end();
    };
    // Holes in a slice of the same side are used up before an empty slice is bound to that side.
    // If neither exists, the place returned is empty.
    auto slice = std::ranges::find_if(m_slices, hasRoom);
    if (slice == m_slices.end()) slice = std::ranges::find(m_slices, 0, &Slice::atlasSize);
    if (slice == m_slices.end()) return {};
    if (!slice->atlasSize) {
        // A side of 64 in 256 x 256 makes 16 slots, all empty at first.
        const int width = m_textureArray->width(), height = m_textureArray->height();
        *slice = {side,
                  std::vector<const VRPTexture*>(side == width ? 1 : std::size_t(width / side) * (height / side))};
    }
    *std::ranges::find(slice->textures, nullptr) = &texture;
    // Links to arrays that are gone are dropped on the way, and this one too, so that it is listed
    // just once.
    std::erase_if(texture.m_arrays,
                  [this](const auto& known) { return known.expired() || known.lock().get() == this; });
    texture.m_arrays.push_back(weak_from_this());
    // Comes after the pointer is in its slot, as ForceAddTexture looks up the place by it.
    ForceAddTexture(texture);
    return withLevels(placeOf(texture));
}

void VRPTextureArray::copyLevels(const stage::TextureDescription& texture, const Place& place, auto copy) const {
    const stage::TextureDescription& slices = m_textureArray->description();
    // Counts the levels of the texture that are finer than the array has: 1024 into 256 skips 2,
    // so level 2 lands in level 0.
    int skipped = 0;
    while (texture.width >> skipped > slices.width) ++skipped;
    for (int level = 0; level < slices.levels && level + skipped < texture.levels; ++level) {
        // Positions halve with each level: an offset of 0.25 in 256 is pixel 64 at level 0 and 32
        // at level 1.
        const auto at = [&](float part) { return int(part * float(slices.width)) >> level; };
        const int width = std::max(1, texture.width >> (level + skipped)),
                  height = std::max(1, texture.height >> (level + skipped));
        if (place.slot >= 0 && width < slices.format->blockSide) return; // it would share a block with its neighbours
        copy(stage::TextureRegion{0, 0, width, height, level + skipped},
             stage::TextureRegion{at(place.uvOffsetScale.x), at(place.uvOffsetScale.y), width, height, level,
                                  place.slice});
    }
}

// Copies the pixels again into a place the texture already has; without one it does nothing.
void VRPTextureArray::ForceAddTexture(VRPTexture& texture) {
    const Place place = placeOf(texture);
    if (place.slice < 0 || !texture.texture || !fits(texture.description)) return;
    stage::CommandList list;
    copyLevels(texture.description, place, [&](const stage::TextureRegion& from, const stage::TextureRegion& to) {
        list.copy(texture.texture, from, m_textureArray, to);
    });
    list.execute();
}

void VRPTextureArray::CopyOut(const Place& place, const stage::Asset<stage::Texture>& texture) const {
    stage::CommandList list;
    // The regions arrive in the order texture, array, so they swap roles here. Levels of the
    // texture that are finer than the array are not written.
    copyLevels(texture->description(), place, [&](const stage::TextureRegion& to, const stage::TextureRegion& from) {
        list.copy(m_textureArray, from, texture, to);
    });
    list.execute();
}

void VRPTextureArray::RemoveTexture(const VRPTexture& texture) {
    for (Slice& slice : m_slices) {
        const auto at = std::ranges::find(slice.textures, &texture);
        if (at == slice.textures.end()) continue;
        *at = nullptr;
        // A slice with no texture left loses its side and may be taken by textures of another one.
        if (std::ranges::all_of(slice.textures, std::logical_not())) slice = {};
    }
}

void VRPTextureArray::ClearAllSlices() { m_slices.assign(m_slices.size(), {}); }

// A texture that is already here counts as one that can be added, even when the array is full.
bool VRPTextureArray::CanAddTexture(const VRPTexture& texture) const {
    return fits(texture.description) &&
           (placeOf(texture).slice >= 0 || GetFreeAtlasSlots(sideOf(texture.description)) > 0);
}

bool VRPTextureArray::CanAddTextures(const std::vector<const VRPTexture*>& textures) const {
    return std::ranges::all_of(textures, [this](const VRPTexture* texture) { return CanAddTexture(*texture); });
}

int VRPTextureArray::GetFreeSlices() const { return int(std::ranges::count(m_slices, 0, &Slice::atlasSize)); }

int VRPTextureArray::GetFreeAtlasSlots(int side) const {
    // An empty slice counts with all the squares it could hold. For a side of 64 in 256 x 256, two
    // empty slices and one grid of 64s with 3 holes give 16 + 16 + 3 = 35; slices bound to another
    // side add nothing.
    const int inSlice = (m_textureArray->width() / side) * (m_textureArray->height() / side);
    return std::accumulate(m_slices.begin(), m_slices.end(), 0, [&](int sum, const Slice& slice) {
        if (!slice.atlasSize) return sum + inSlice;
        return slice.atlasSize == side ? sum + int(std::ranges::count(slice.textures, nullptr)) : sum;
    });
}

} // namespace render_host
