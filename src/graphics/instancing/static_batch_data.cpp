/*
 * Turns merged scenery into compressed bytes and back. Writer and Reader mirror each other call by
 * call, and the bytes carry no field names or version, so a change to the order or type of a field
 * has to be made on both sides. Each cluster is written to bytes of its own and stored with its
 * length, then the slices follow, and the whole is compressed. On the way back, counts are held
 * against the bytes that are left before lists are made, and a single Room is used up by all
 * clusters together.
 */
#include "graphics/instancing/static_batch_data.h"
#include "stage/core/compress.h"
#include "stage/core/error.h"
#include "stage/core/text.h"

namespace graphics {
namespace {

using stage::append;
using stage::Bytes;
using stage::BytesView;

// Scenery is never packed as tightly as this.
std::size_t mostBytes(BytesView packed) { return (1 << 20) + std::min<std::size_t>(packed.size(), 2 << 20) * 256; }

// How much there may still be of what takes far more room here than in the file. Merging makes far less.
struct Room {
    // These are totals for one set of bytes, not for each cluster: every count that is read
    // against them lowers what remains for the next.
    std::size_t meshes = 1 << 15, things = 1 << 18, names = 1 << 20; // of keywords and lists
};

// Numbers, vectors, colours and ids stand as they lie in memory.
class Writer {
public:
    Bytes bytes;

    // Counts are stored as signed 32-bit numbers, which is why the reader has to refuse negative
    // ones.
    void count(std::size_t number) { append(bytes, std::int32_t(number)); }
    template <class T> void values(const std::vector<T>& list) {
        append(bytes, BytesView(reinterpret_cast<const std::uint8_t*>(list.data()), list.size() * sizeof(T)));
    }
    template <class T> void list(const std::vector<T>& list) {
        count(list.size());
        values(list);
    }
    // Its length is that in UTF-16, its text UTF-8.
    void name(const std::string& text) {
        // The count is not the number of bytes that follow: "é" is one unit in UTF-16 but two
        // bytes in UTF-8. The reader finds the end by the first byte of each character.
        count(stage::toUtf16(text).size());
        append(bytes, stage::asBytes(text));
    }
    void keyword(const std::string& text) {
        std::size_t length = text.size();
        // Seven bits go into each byte, the lowest first, and the high bit says that more follow:
        // 300 becomes 0xAC 0x02.
        for (; length > 127; length >>= 7) bytes.push_back(std::uint8_t(length | 128));
        bytes.push_back(std::uint8_t(length));
        append(bytes, stage::asBytes(text));
    }
    template <class T> void arrays(const std::vector<BatchMaterialParamArray<T>>& arrays) {
        count(arrays.size());
        for (const auto& [property, values] : arrays) {
            name(property);
            list(values);
        }
    }
};

class Reader : public stage::ByteReader {
public:
    using ByteReader::ByteReader;

    // Of things that take at least so many bytes each.
    std::size_t count(std::size_t size) {
        // Dividing what is left, instead of multiplying the number, cannot overflow. With 100
        // bytes left and 68 for each thing, a count of 1 passes and 2 is refused.
        const auto number = read<std::int32_t>();
        if (number < 0 || std::size_t(number) > left() / size) throw stage::FormatError("baked scenery is cut short");
        return std::size_t(number);
    }
    // Takes the number out of a room that the caller keeps, so that many small lists meet the same
    // limit as one large list.
    std::size_t count(std::size_t size, std::size_t& room) {
        const std::size_t number = count(size);
        if (number > room) throw stage::FormatError("baked scenery of far too many things");
        room -= number;
        return number;
    }
    template <class T> std::vector<T> values(std::size_t count) {
        // Checked here as well, before memory is set aside, because the count may have been read
        // long before the values.
        if (count > left() / sizeof(T)) throw stage::FormatError("baked scenery is cut short");
        std::vector<T> list(count);
        const BytesView bytes = take(count * sizeof(T));
        // An empty vector may have a null pointer, which memcpy must not be given even for no
        // bytes.
        if (count) std::memcpy(static_cast<void*>(list.data()), bytes.data(), bytes.size());
        return list;
    }
    template <class T> std::vector<T> list() { return values<T>(count(sizeof(T))); }
    std::string name() {
        std::string text;
        for (std::size_t units = count(1); units > 0;) {
            const auto first = read<std::uint8_t>();
            // The first byte tells how many follow: below 0xC0 none, then one, two or three. A
            // character of four bytes is a surrogate pair in UTF-16 and so uses up two units.
            const std::size_t more = first < 0xC0 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
            text += char(first);
            text += stage::asText(take(more));
            // The smaller number keeps the unsigned counter from wrapping round when a character
            // of two units comes with one unit left.
            units -= std::min<std::size_t>(units, more == 3 ? 2 : 1);
        }
        return text;
    }
    std::string keyword() {
        std::size_t length = 0;
        for (int shift = 0;; shift += 7) {
            const auto byte = read<std::uint8_t>();
            // Puts the groups of seven bits together again: 0xAC 0x02 gives 44 + 2 * 128 = 300.
            length |= std::size_t(byte & 127) << shift;
            if (byte < 128) break;
            if (shift > 28) throw stage::FormatError("a keyword of baked scenery has no length");
        }
        return std::string(stage::asText(take(length)));
    }
    template <class T> std::vector<BatchMaterialParamArray<T>> arrays(std::size_t things, Room& room) {
        // An entry takes at least 8 bytes, as its name and its list each start with a count of
        // four.
        std::vector<BatchMaterialParamArray<T>> arrays(count(8, room.names));
        for (auto& [property, values] : arrays) {
            property = name();
            values = list<T>();
            // Shorter lists pass. What reads them has to compare the length with the number of
            // things itself, as placementsIn does.
            if (values.size() > things) throw stage::FormatError("baked scenery with values for nothing");
        }
        return arrays;
    }
};

Bytes ConvertToByte(const BatchMeshClusterRenderData& data) {
    Writer to;
    to.name(data.shaderName);
    // One count stands for all five vertex lists, so they must be equally long: the reader takes
    // the same number from each, and a shorter one would shift everything after it.
    to.count(data.positions.size());
    to.values(data.positions);
    to.values(data.normals);
    to.values(data.tangents);
    to.values(data.uvs);
    to.values(data.colors);
    to.list(data.triangles);
    to.list(data.origMeshIds);
    to.count(data.keywords.size());
    for (const std::string& keyword : data.keywords) to.keyword(keyword);
    to.arrays(data.floatArrays);
    to.arrays(data.float4Arrays);
    to.arrays(data.textureIndicesInBakes);
    append(to.bytes, data.renderQueue);
    return std::move(to.bytes);
}

BatchMeshClusterRenderData clusterFrom(BytesView bytes, Room& room) {
    Reader from(bytes);
    BatchMeshClusterRenderData data;
    data.shaderName = from.name();
    // A vertex has 17 floats over the five lists: 3 for position, 3 for normal, 4 for tangent, 3
    // for uv and 4 for colour.
    const std::size_t vertices = from.count(17 * sizeof(float));
    data.positions = from.values<stage::Vector3>(vertices);
    data.normals = from.values<stage::Vector3>(vertices);
    data.tangents = from.values<stage::Vector4>(vertices);
    data.uvs = from.values<stage::Vector3>(vertices);
    data.colors = from.values<stage::Color>(vertices);
    data.triangles = from.list<std::uint32_t>();
    // Read apart from the ids because the lists of values further down are checked against it.
    const std::size_t things = from.count(sizeof(BatchGuid), room.things);
    data.origMeshIds = from.values<BatchGuid>(things);
    data.keywords.resize(from.count(1, room.names));
    for (std::string& keyword : data.keywords) keyword = from.keyword();
    data.floatArrays = from.arrays<float>(things, room);
    data.float4Arrays = from.arrays<stage::Vector4>(things, room);
    data.textureIndicesInBakes = from.arrays<std::int32_t>(things, room);
    data.renderQueue = from.read<std::int32_t>();
    return data;
}

} // namespace

std::set<BatchGuidKey> keysOf(const std::vector<BatchGuid>& guids) {
    std::set<BatchGuidKey> keys;
    // Ids that occur more than once end up as one key.
    for (const BatchGuid& guid : guids) keys.insert(keyOf(guid));
    return keys;
}

Bytes StaticBatchData::ConvertToBytes() const {
    Writer to;
    to.count(batchMeshRenderDatas.size());
    // The length in front of each cluster lets the reader cut out exactly its bytes, so that
    // reading one cluster cannot run into the next.
    for (const auto& data : batchMeshRenderDatas) to.list(ConvertToByte(data));
    to.list(textureArrayKeySlices);
    return stage::compress(to.bytes, stage::Wrapping::none);
}

StaticBatchData StaticBatchData::ConvertFromBytes(BytesView bytes) {
    // The limit is 1 MiB and 256 times the packed size, of which at most 2 MiB count. So 4 KiB may
    // grow to 2 MiB, and nothing beyond 513 MiB.
    const Bytes plain = stage::decompress(bytes, stage::Wrapping::none, mostBytes(bytes));
    Reader from(plain);
    StaticBatchData data;
    Room room;
    for (std::size_t clusters = from.count(sizeof(std::int32_t), room.meshes); clusters > 0; --clusters)
        data.batchMeshRenderDatas.push_back(clusterFrom(from.take(from.count(1)), room));
    data.textureArrayKeySlices = from.list<std::int32_t>();
    return data;
}

std::vector<BatchGuid> StaticBatchData::GetOrigMeshIds() const {
    std::vector<BatchGuid> ids;
    for (const auto& data : batchMeshRenderDatas)
        ids.insert(ids.end(), data.origMeshIds.begin(), data.origMeshIds.end());
    // The ids stand cluster by cluster in the order of their parts, and repeated ones are kept,
    // unlike in keysOf.
    return ids;
}

} // namespace graphics
