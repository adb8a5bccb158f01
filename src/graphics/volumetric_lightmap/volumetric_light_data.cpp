/*
 * Holds baked light as three volume textures and turns them into stored bytes and back. Save reads
 * the layers from the device, each behind a word that says whether it is there, packs them and
 * puts a Header in front. Load looks at the version first: the newer form takes its sizes from
 * that Header, the older one from a small header before each layer. The long work runs as routines
 * that yield their progress, and the layers are filled one after the other, so the light is whole
 * only when the routine is done.
 */
#include "graphics/volumetric_lightmap/volumetric_light_data.h"
#include "graphics/path_tracing/math_util.h"
#include "graphics/path_tracing/texture_extension.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/core/text.h"
#include "stage/graphics/read_back.h"
#include "stage/graphics/shader_globals.h"
#include <array>

namespace PathTracing {

using stage::ByteReader;
using stage::Bytes;
using stage::BytesView;
using stage::GraphicsFormat;
using stage::Int3;
using stage::Routine;
using stage::Vector4;

namespace {

constexpr const char* fileName = "/VolumetricLightmap.bytes";
constexpr int largestSide = 2048;
// More than the largest bake takes. Stored bytes come with games: they may say anything of their size.
constexpr std::size_t megabyte = 1 << 20, mostBytes = 1024 * megabyte;
constexpr int mostPacked = 1032; // how many bytes one can hold at best

// How the newer bytes begin.
struct Header {
    // Written and read byte for byte, so order and size of the fields are the format itself: 8 +
    // 24 + 12 + 4 = 48 bytes.
    std::int32_t version, unused;
    Int3 indirection, ambient;
    GraphicsFormat indirectionFormat, ambientFormat, shcoeffFormat;
    std::int32_t packedBytes; // GZip, with the three layers
};
static_assert(sizeof(Header) == 48);

template <class Record> Record read(ByteReader& reader) {
    Record record;
    std::memcpy(&record, reader.take(sizeof record).data(), sizeof record);
    return record;
}

// The bytes are a view into the unpacked data and hold only as long as that does.
struct Texels {
    Int3 dimension;
    GraphicsFormat format;
    BytesView bytes; // none where the layer is not there
};

// Size of a layer at four bytes a texel; 4 x 4 x 24 gives 384 texels and 1536 bytes. A side may go
// from 0 to 2048 * 6 = 12288, which leaves room for a stack and keeps the product well within 64
// bits.
std::size_t storedBytes(Int3 dimension) {
    std::size_t texels = 1;
    for (const int side : {dimension.x, dimension.y, dimension.z}) {
        if (side < 0 || side > largestSide * VolumetricLightData::SHCOEFF_COUNT)
            throw stage::FormatError(stage::format("stored light has a side of {0} probes", side));
        texels *= std::size_t(side);
    }
    return texels * 4;
}

// A word says whether anything follows.
Texels readLayer(ByteReader& reader, Int3 dimension, GraphicsFormat format) {
    // A layer that is not there keeps the size and format it was called with; readLayerWithHeader
    // leaves both empty.
    if (!reader.read<std::int32_t>()) return {dimension, format, {}};
    return {dimension, format, reader.take(storedBytes(dimension))};
}
Texels readLayerWithHeader(ByteReader& reader) {
    if (!reader.read<std::int32_t>()) return {};
    const auto dimension = read<Int3>(reader);
    const auto format = read<GraphicsFormat>(reader);
    return {dimension, format, reader.take(storedBytes(dimension))};
}

void fill(VolumetricDataLayer& layer, const Texels& texels) {
    // The old texture goes even when nothing replaces it. Size and format are taken over in any
    // case, so a layer may have a dimension while isValid() is false.
    layer.Release();
    const auto [w, h, d] = layer.dimension = texels.dimension;
    layer.format = texels.format;
    // Both formats take four bytes a texel, as storedBytes counts them.
    const bool shown = layer.format == GraphicsFormat::RGBA8 || layer.format == GraphicsFormat::RG11B10Float;
    if (texels.bytes.empty() || !shown) return;
    layer.texture = TextureExtension::CreateTexture3D(w, h, d, layer.format, layer.Name);
    layer.texture->setBytes(texels.bytes);
    layer.texture->apply(stage::Texture::LowerLevels::leave, stage::CpuCopy::drop);
}

// The layers of _SHCoeff may be more than a volume can hold: then the mean shines alone.
void fillStacked(VolumetricDataLayer& layer, Texels texels) {
    // 341 probes along z stack to 2046 and fit, 342 stack to 2052 and do not.
    if (texels.dimension.z > largestSide) texels.bytes = {};
    fill(layer, texels);
}

Int3 stacked(Int3 dimension) { return {dimension.x, dimension.y, dimension.z * VolumetricLightData::SHCOEFF_COUNT}; }

} // namespace

void VolumetricDataLayer::Create(int w, int h, int d, GraphicsFormat wanted) {
    const Int3 size{w, h, d};
    // The texture stays with what it holds, and whoever refers to it need not be told.
    if (isValid() && dimension == size && format == wanted) return;
    Release();
    texture = TextureExtension::CreateRT3D(w, h, d, wanted, true, Name);
    dimension = size;
    format = wanted;
}

void VolumetricDataLayer::Release() {
    if (texture) texture->destroy();
    texture = {};
}

void VolumetricLightData::Create(int w, int h, int d, GraphicsFormat ambientFormat, GraphicsFormat shcoeffFormat) {
    Ambient.Create(w, h, d, ambientFormat);
    SHCoeff.Create(w, h, d * SHCOEFF_COUNT, shcoeffFormat);
}

// Turns the indirection cubes into a list of probe places, once: later calls return the same
// buffer until Release. Without Indirection there is no list, as the probes stand evenly.
stage::Asset<stage::GpuBuffer> VolumetricLightData::places() {
    if (m_places || !Indirection.isValid()) return m_places;
    const Bytes cubes = bytesOnDevice(*Indirection.texture); // see probes.glsl
    const auto [w, h, d] = grid();
    std::vector<Vector4> places;
    std::size_t cube = 0;
    for (int z = 0; z < d; z += betweenCubes)
        for (int y = 0; y < h; y += betweenCubes)
            for (int x = 0; x < w; x += betweenCubes) {
                // The fourth byte of a cube's texel is the step between its probes. The counter
                // moves on before any skip, because it has to keep pace with x, y and z.
                const int apart = cubes[4 * cube++ + 3];
                // A step of 0 gives no probes. A step wider than a cube spans several, and only a
                // cube at a multiple of it counts: with 8, the one at x = 0 does and the one at x
                // = 4 does not. In a cube that counts, step 1 gives 4 * 4 * 4 = 64 places, step 2
                // gives 8, and step 4 or 8 a single one.
                if (apart == 0 || x % apart || y % apart || z % apart) continue;
                for (int k = z; k < z + betweenCubes; k += apart)
                    for (int j = y; j < y + betweenCubes; j += apart)
                        for (int i = x; i < x + betweenCubes; i += apart)
                            places.push_back({float(i), float(j), float(k), float(apart)});
            }
    if (places.empty()) places.emplace_back(); // no buffer is empty
    m_places = stage::makeAsset<stage::GpuBuffer>(int(places.size()), int(sizeof(Vector4)));
    m_places->set(std::span<const Vector4>(places));
    return m_places;
}

void VolumetricLightData::Release() {
    // The places were worked out from Indirection, so they go with it.
    m_places = {};
    for (VolumetricDataLayer* layer : {&Indirection, &Ambient, &SHCoeff}) layer->Release();
}

void VolumetricLightData::SetShaderGlobalParams() const {
    // Without light the globals keep their earlier values.
    if (!isValid()) return;
    if (Indirection.isValid())
        stage::globalProperties().set("_IndirectionTexelSize", MathUtil::ToVector4(Indirection.dimension));
    stage::globalProperties().set("_VolumetricDataTexelSize", MathUtil::ToVector4(MathUtil::Invert(Ambient.dimension)));
}

// Reading the layers makes up the first half of the progress, packing the second.
Routine<> VolumetricLightData::Save(SerializedDataProxy* proxy) const {
    *proxy = {};
    Bytes layers;
    float read = 0;
    for (const VolumetricDataLayer* layer : {&Indirection, &Ambient, &SHCoeff}) {
        stage::append(layers, std::int32_t(layer->isValid()));
        if (layer->isValid()) {
            // Loading counts four bytes a texel, so a texture with another size could not be read
            // back.
            if (layer->texture->format()->blockBytes != 4)
                throw stage::NotSupported("light is stored as lit surfaces read it");
            stage::append(layers, bytesOnDevice(*layer->texture));
        }
        co_yield read += 0.5f / 3;
    }
    SerializedDataProxy packed;
    for (auto packing = MiscUtil::Compress(layers, &packed, 30, true); !packing.done();
         co_yield 0.5f + packing.progress() / 2)
        packing.step();

    // Built after packing, since the packed size is known only then.
    const Header header{
        DATA_VERSION,   0,          Indirection.dimension, Ambient.dimension, Indirection.format, Ambient.format,
        SHCoeff.format, packed.size};
    proxy->data.reserve(sizeof header + packed.bytes().size());
    stage::append(proxy->data, {reinterpret_cast<const std::uint8_t*>(&header), sizeof header});
    stage::append(proxy->data, packed.bytes());
    proxy->size = int(proxy->data.size());
    co_yield 1;
}

// The version is only looked at here: both loaders get the bytes from their start and read past it
// themselves.
Routine<> VolumetricLightData::Load(BytesView bytes) {
    const auto version = ByteReader(bytes).read<std::int32_t>();
    if (version == DATA_VERSION_SERIALIZE_SEPARATED) co_await LoadSeparated(bytes);
    if (version == DATA_VERSION_SERIALIZE_COMBINED) co_await LoadCombined(bytes);
    co_yield 1;
}

Routine<> VolumetricLightData::LoadSeparated(BytesView bytes) {
    ByteReader reader(bytes);
    const auto header = read<Header>(reader);
    const BytesView packed = reader.take(std::size_t(header.packedBytes));
    constexpr std::size_t words = 3 * sizeof(std::int32_t); // one before each layer
    // The most that the header lets the layers unpack to, counted as if all were there. One cube
    // and 4 x 4 x 4 probes make 12 + 4 + 256 + 1536 = 1808 bytes.
    const std::size_t said =
        words + storedBytes(header.indirection) + storedBytes(header.ambient) + storedBytes(stacked(header.ambient));
    const std::size_t limit = std::min(said, mostBytes);
    stage::log("VolumetricLightmapData->CacheBuffer: {0}MB", limit / megabyte);
    SerializedDataProxy layers;
    // Ten packed bytes can give 10320 at best, so a short file whose header claims much still
    // reserves little.
    layers.data.reserve(std::min(packed.size() * mostPacked, limit));
    for (auto unpacking = MiscUtil::Decompress(packed, &layers, 30, true, limit); !unpacking.done();
         co_yield unpacking.progress() / 2)
        unpacking.step();

    ByteReader rest(layers.bytes());
    fill(Indirection, readLayer(rest, header.indirection, header.indirectionFormat));
    co_yield 0.6f;
    fill(Ambient, readLayer(rest, header.ambient, header.ambientFormat));
    co_yield 0.7f;
    fillStacked(SHCoeff, readLayer(rest, stacked(header.ambient), header.shcoeffFormat));
}

Routine<> VolumetricLightData::LoadCombined(BytesView bytes) {
    constexpr std::size_t start = 8; // after the version and a word without meaning
    ByteReader reader(bytes);
    reader.take(start);
    SerializedDataProxy layers;
    // The sizes lie inside the packed part here, so mostBytes is the only limit there can be
    // before unpacking.
    for (auto unpacking = MiscUtil::Decompress(bytes.subspan(start), &layers, 30, true, mostBytes); !unpacking.done();
         co_yield unpacking.progress() / 2)
        unpacking.step();

    ByteReader rest(layers.bytes());
    fill(Indirection, readLayerWithHeader(rest));
    fill(Ambient, readLayerWithHeader(rest));
    co_yield 0.7f;
    Bytes stack;
    for (int i = 0; i < SHCOEFF_COUNT; ++i) {
        const Texels layer = readLayerWithHeader(rest);
        // A layer that is absent or differs in size or format is left out, which leaves the stack
        // too short.
        if (layer.dimension == Ambient.dimension && layer.format == GraphicsFormat::RGBA8)
            stage::append(stack, layer.bytes);
    }
    const Int3 size = stacked(Ambient.dimension);
    // Six layers of 4 x 4 x 4 have to give 6 * 256 = 1536 bytes. With fewer, SHCoeff gets its size
    // but no texture.
    const bool complete = isValid() && stack.size() == storedBytes(size);
    fillStacked(SHCoeff, {size, GraphicsFormat::RGBA8, complete ? BytesView(stack) : BytesView()});
}

Routine<> VolumetricLightData::Save(std::string folder) const {
    MiscUtil::CheckOutFolder(folder, false);
    SerializedDataProxy proxy;
    // The file is written only after the proxy is filled, so a failure while packing does not
    // touch an older file.
    co_await Save(&proxy);
    stage::writeFile(folder + fileName, proxy.bytes());
}

Routine<> VolumetricLightData::Load(std::string folder) {
    // These bytes have to live in this routine until the inner Load is done, as that one only
    // views them.
    const Bytes bytes = stage::readFile(folder + fileName);
    stage::log("VolumetricLightmapData->ReadFile: {0}MB", bytes.size() / megabyte);
    co_await Load(BytesView(bytes));
}

} // namespace PathTracing
