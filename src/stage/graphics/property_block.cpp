/*
 * Stores shader properties by number instead of by name. A name gets its number from one table for
 * the whole program; a block then keeps a place (first slot and count) for each value, with all
 * slots packed in one vector. The setters for values turn what they get into slots and end in one
 * put, textures and buffers in another, and both call changed only when something differs. Readers
 * go through slots, which a derived class may answer in its own way.
 */
#include "stage/graphics/property_block.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <deque>
#include <string>
#include <unordered_map>
#include <utility>

namespace stage {
namespace {

// The keys of the map are views into the strings of the deque. A deque leaves its elements where
// they are when it grows at the end, so the views stay valid; in a vector, short strings would
// move and leave them dangling.
struct Names {
    std::deque<std::string> byNumber;
    std::unordered_map<std::string_view, int> numbers;
};
Names& names() {
    static Names names;
    return names;
}

template <class List> auto findNamed(List& list, PropertyId id) {
    return std::find_if(list.begin(), list.end(), [id](const auto& entry) { return entry.id == id; });
}

// 3.0 becomes x = 3.0 and y = the bits of the integer 3, so that either kind of reader finds its
// form.
Vector4 slotOf(float value) { return {value, std::bit_cast<float>(toInt(value)), 0, 0}; }

} // namespace

PropertyId::PropertyId(std::string_view name) {
    Names& known = names();
    const auto found = known.numbers.find(name);
    if (found != known.numbers.end()) {
        m_number = found->second;
        return;
    }
    // The number is the index the name is about to get in the deque, so it must be taken before
    // emplace_back. That is what lets name() look it up directly.
    m_number = int(known.byNumber.size());
    known.numbers.emplace(known.byNumber.emplace_back(name), m_number);
}

// An id can also be made from a bare number, which may belong to no name; that gives an empty
// view.
std::string_view PropertyId::name() const {
    const Names& known = names();
    return m_number >= 0 && m_number < int(known.byNumber.size()) ? known.byNumber[m_number] : std::string_view();
}

// `slotAt` tells each slot. What is set already is no change.
void PropertyBlock::put(PropertyId id, std::size_t count, auto slotAt, bool color) {
    auto entry = findNamed(m_values, id);
    bool same = entry != m_values.end();
    if (same && entry->value.count != count) {
        // A copy, because erasing the entry makes the iterator useless while the old place is
        // still needed below.
        const Place old = entry->value;
        m_values.erase(entry);
        m_slots.erase(m_slots.begin() + old.first, m_slots.begin() + old.first + old.count);
        // Closes the gap. With A at 0 (1 slot), B at 1 (4 slots) and C at 5, setting B to 2 slots
        // removes four, moves C to 1 and appends B anew at 2.
        for (auto& other : m_values)
            if (other.value.first > old.first) other.value.first -= old.count;
        same = false;
    }
    if (!same) {
        m_values.push_back({id, {std::uint32_t(m_slots.size()), std::uint32_t(count), color}});
        m_slots.resize(m_slots.size() + count);
        entry = m_values.end() - 1;
    }
    // The flag is stored in any case, and a change of it alone counts: the same four numbers set
    // first as a vector and then as a colour give a new version.
    same &= std::exchange(entry->value.color, color) == color;
    for (std::size_t i = 0; i < count; ++i) {
        const Vector4 slot = slotAt(i);
        Vector4& place = m_slots[entry->value.first + i];
        same &= std::memcmp(&place, &slot, sizeof slot) == 0; // a slot may hold the bits of an integer
        place = slot;
    }
    if (!same) changed();
}

template <class T> void PropertyBlock::put(std::vector<Named<T>>& list, PropertyId id, const T& value) {
    const auto entry = findNamed(list, id);
    if (entry == list.end())
        list.push_back({id, value});
    else if (entry->value == value)
        return;
    else
        entry->value = value;
    changed();
}

// One counter serves all blocks, so no two changes ever share a version, even in different blocks.
// Equal versions thus come from copying a block, or from 0, which a block has before its first
// change.
void PropertyBlock::changed() {
    static std::uint64_t last = 0;
    m_version = ++last;
}

// y keeps the integer exactly where x cannot: 16777217 is 16777216 as a float.
void PropertyBlock::set(PropertyId id, int value) { set(id, Vector4{float(value), std::bit_cast<float>(value), 0, 0}); }
void PropertyBlock::set(PropertyId id, float value) { set(id, slotOf(value)); }
void PropertyBlock::set(PropertyId id, const Vector4& value) {
    put(id, 1, [=](auto) { return value; });
}
void PropertyBlock::set(PropertyId id, const Color& value) {
    put(id, 1, [=](auto) { return Vector4{value.r, value.g, value.b, value.a}; }, true);
}
void PropertyBlock::set(PropertyId id, const Matrix4& value) {
    put(id, 4, [=](auto column) { return value.column(int(column)); });
}
void PropertyBlock::set(PropertyId id, std::span<const float> values) {
    put(id, values.size(), [&](auto i) { return slotOf(values[i]); });
}
void PropertyBlock::set(PropertyId id, std::span<const Vector4> values) {
    put(id, values.size(), [&](auto i) { return values[i]; });
}
void PropertyBlock::set(PropertyId id, const Asset<Texture>& texture) { put(m_textures, id, texture); }
void PropertyBlock::set(PropertyId id, const Asset<GpuBuffer>& buffer) { put(m_buffers, id, buffer); }
// Merges: properties that the other block lacks stay as they are. Each one goes through the usual
// setters, so taking over equal values leaves the version alone.
void PropertyBlock::set(const PropertyBlock& all) {
    for (const auto& [id, place] : all.m_values)
        put(id, place.count, [&](auto i) { return all.m_slots[place.first + i]; }, place.color);
    for (const auto& [id, texture] : all.m_textures) set(id, texture);
    for (const auto& [id, buffer] : all.m_buffers) set(id, buffer);
}

// The span points into m_slots, so it holds only until the block is next changed.
PropertyBlock::Value PropertyBlock::own(PropertyId id) const {
    const auto entry = findNamed(m_values, id);
    if (entry == m_values.end()) return {};
    return {{m_slots.data() + entry->value.first, entry->value.count}, entry->value.color};
}
const Asset<Texture>* PropertyBlock::ownTexture(PropertyId id) const {
    const auto entry = findNamed(m_textures, id);
    return entry == m_textures.end() ? nullptr : &entry->value;
}
const Asset<GpuBuffer>* PropertyBlock::ownBuffer(PropertyId id) const {
    const auto entry = findNamed(m_buffers, id);
    return entry == m_buffers.end() ? nullptr : &entry->value;
}

// A matrix counts as a list with its four slots; a list of a single entry does not.
bool PropertyBlock::hasLists() const {
    return std::ranges::any_of(m_values, [](const auto& entry) { return entry.value.count > 1; });
}

int PropertyBlock::integer(PropertyId id) const { return std::bit_cast<int>(vector(id).y); }
float PropertyBlock::number(PropertyId id) const { return vector(id).x; }
Vector4 PropertyBlock::vector(PropertyId id) const {
    const auto found = slots(id);
    return found.empty() ? Vector4() : found[0];
}
Color PropertyBlock::color(PropertyId id) const {
    const Vector4 value = vector(id);
    return {value.x, value.y, value.z, value.w};
}
// Takes at most four slots, each as a column. With fewer, the remaining columns stay as in a new
// Matrix4.
Matrix4 PropertyBlock::matrix(PropertyId id) const {
    Matrix4 matrix;
    const auto found = slots(id);
    for (std::size_t i = 0; i < found.size() && i < 4; ++i) {
        const Vector4& column = found[i];
        std::copy_n(&column.x, 4, matrix.at + i * 4);
    }
    return matrix;
}
std::vector<float> PropertyBlock::numbers(PropertyId id) const {
    std::vector<float> values;
    for (const Vector4& slot : slots(id)) values.push_back(slot.x);
    return values;
}
std::vector<Vector4> PropertyBlock::vectors(PropertyId id) const {
    const auto found = slots(id);
    return {found.begin(), found.end()};
}
Asset<Texture> PropertyBlock::texture(PropertyId id) const {
    const Asset<Texture>* own = ownTexture(id);
    return own ? *own : nullptr;
}

// Gives a new version even when the block was empty already.
void PropertyBlock::clear() {
    changed();
    m_values.clear();
    m_slots.clear();
    m_textures.clear();
    m_buffers.clear();
}

} // namespace stage
