/*
 * Holds the checked access to the parts of voxel values, where a wrong index throws instead of
 * touching other data.
 */
#include "terrain/volumes/values.h"
#include "stage/core/error.h"

namespace terrain {

std::int32_t& Vector3i::operator[](int index) {
    if (index < 0 || index > 2) throw stage::IndexError(stage::format("Invalid Vector3i index value of: {0}", index));
    return index == 0 ? x : index == 1 ? y : z;
}

std::string Region::text() const {
    const auto& [l, u] = *this;
    return stage::format("Region({0}, {1}, {2}, {3}, {4}, {5})", l.x, l.y, l.z, u.x, u.y, u.z);
}

std::uint8_t ByteArray::operator[](unsigned index) const {
    if (index >= Length) throw stage::IndexError("Index out of range");
    return std::uint8_t(data >> index * 8);
}

void ByteArray::set(unsigned index, std::uint8_t value) {
    if (index >= Length) throw stage::IndexError("Index out of range");
    // Clears the byte, then puts the new one in: setting byte 1 of 0x1122 to 0xAB gives 0xAB22.
    // Widening to 64 bits first lets index 7 shift by 56.
    data = (data & ~(std::uint64_t(255) << index * 8)) | std::uint64_t(value) << index * 8;
}

} // namespace terrain
