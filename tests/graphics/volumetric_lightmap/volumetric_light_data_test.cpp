/*
 * Saves and loads volumetric light and checks the bytes, the textures on the device and the
 * errors. The light comes from EvenLight or, in the older layout, from olderBytes(); its bytes are
 * loaded whole, cut short or with some values changed. Loading and saving are work that must run
 * to its end before the result is looked at.
 */
#include "even_light.h"
#include "stage/core/compress.h"
#include "stage/graphics/read_back.h"
#include "stage/graphics/start.h"
#include "support/app.h"
#include "support/random_play.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

namespace {

using namespace stage;
using namespace PathTracing;
using testing::ElementsAre;

struct LightData : AppTest {
    LightData() { startGraphics(app); }
};

std::vector<std::int32_t> wordsOf(const Bytes& bytes, std::size_t count) {
    std::vector<std::int32_t> words(count);
    std::memcpy(words.data(), bytes.data(), count * 4);
    return words;
}

TEST_F(LightData, IsStoredAsGamesKeepIt) {
    const auto light = EvenLight{.probes = {21, 9, 13}, .red = {1, 0.5f, -1}}.data();
    const Bytes bytes = saved(*light);
    // Twelve 32-bit words, 48 bytes, go before the packed layers. Words 5 to 7 hold the size, word
    // 11 the packed length.
    const BytesView packed = BytesView(bytes).subspan(48);
    EXPECT_THAT(wordsOf(bytes, 12), ElementsAre(1, 0, 0, 0, 0, 21, 9, 13, 0, 74, 8, int(packed.size())));
    const Bytes layers = decompress(packed, Wrapping::gzip, 1 << 20);
    // 21 * 9 * 13 = 2457 texels of 4 bytes in 7 layers make 68796 bytes; 12 more come with them.
    EXPECT_EQ(layers.size(), 68808u);

    VolumetricLightData loaded;
    loaded.Load(BytesView(bytes)).runToEnd();
    EXPECT_FALSE(loaded.Indirection.isValid());
    EXPECT_EQ(loaded.SHCoeff.dimension, (Int3{21, 9, 78}));
    EXPECT_EQ(bytesOnDevice(*loaded.Ambient.texture), bytesOnDevice(*light->Ambient.texture));
    EXPECT_EQ(bytesOnDevice(*loaded.SHCoeff.texture), bytesOnDevice(*light->SHCoeff.texture));

    const TemporaryFolder folder;
    light->Save(folder.path()).runToEnd();
    EXPECT_EQ(readFile(folder.path() + "/VolumetricLightmap.bytes"), bytes);
}

// As older games have it: each layer has a header, and those of _SHCoeff stand alone.
Bytes olderBytes(Int3 size) {
    const int texels = size.x * size.y * size.z;
    Bytes layers;
    append(layers, 0);
    for (int layer = 0; layer < 7; ++layer) {
        for (const int word : {1, size.x, size.y, size.z, layer ? 8 : 74}) append(layers, word);
        // The four bytes of a texel are its layer's number, 0x02020202 for layer 2, so a single
        // byte tells later which layer lies there.
        for (int i = 0; i < texels; ++i) append(layers, layer * 0x01010101);
    }
    Bytes bytes(8);
    append(bytes, compress(layers, Wrapping::gzip));
    return bytes;
}

TEST_F(LightData, OfOlderGamesIsStackedWhereItFits) {
    // Six layers in one stack are 2046 deep at 341 and 2052 at 342. The latter is too deep for a
    // texture, yet the light stays valid without SHCoeff.
    for (const auto& [depth, fits] : {std::pair{2, true}, {341, true}, {342, false}}) {
        VolumetricLightData light;
        light.Load(BytesView(olderBytes({3, 1, depth}))).runToEnd();
        ASSERT_TRUE(light.isValid());
        ASSERT_EQ(light.SHCoeff.isValid(), fits) << depth;
        if (!fits) continue;
        const Bytes stack = bytesOnDevice(*light.SHCoeff.texture);
        // Layer 0 of the bytes is the ambient light, so layer n of the stack holds n + 1.
        for (int layer = 0; layer < 6; ++layer) EXPECT_EQ(stack[std::size_t(layer * 3 * depth * 4)], layer + 1);
    }
}

TEST_F(LightData, ThatLiesIsRefusedBeforeRoomIsMadeForIt) {
    const Bytes good = saved(*EvenLight().data());
    const auto with = [&](std::size_t word, std::int32_t value) {
        Bytes bytes = good;
        std::memcpy(&bytes[word * 4], &value, 4);
        return bytes;
    };
    const Bytes cut(good.begin(), good.end() - 20), hardlyBegun(good.begin(), good.begin() + 10);
    for (const Bytes& bytes : {cut, hardlyBegun, Bytes(), with(5, 4), with(5, 2000), with(6, -3), with(7, 1 << 30),
                               with(11, 1 << 30), with(11, -1)}) {
        VolumetricLightData light;
        EXPECT_THROW(light.Load(BytesView(bytes)).runToEnd(), Error);
    }
    const Bytes zeros = compress(Bytes(4 << 20), Wrapping::gzip); // much more than what they say
    // The packed length is true here, so that the unpacked size alone is at fault.
    Bytes bomb = with(11, int(zeros.size()));
    bomb.resize(48);
    append(bomb, zeros);
    VolumetricLightData light;
    EXPECT_THROW(light.Load(BytesView(bomb)).runToEnd(), OverflowError);

    // Whatever else is wrong with them: they load, or they fail.
    RandomPlay random(7);
    // The seed is fixed, so a failure comes back on the next run. An exception other than Error
    // fails the test.
    for (int i = 0; i < 300; ++i) {
        Bytes bytes = i % 2 ? good : olderBytes({2, 3, 2});
        for (int change = 0; change < 3; ++change)
            bytes[std::size_t(random.below(bytes.size()))] = std::uint8_t(random.below(256));
        try {
            light.Load(BytesView(bytes)).runToEnd();
        } catch (const Error&) {}
    }
}

TEST_F(LightData, OfALaterVersionChangesNothing) {
    const auto light = EvenLight().data();
    // The first word is 2 where saved() writes 1. Load then ends without an error and leaves the
    // earlier light in place.
    light->Load(BytesView(Bytes{2, 0, 0, 0, 0, 0, 0, 0})).runToEnd();
    EXPECT_TRUE(light->isValid());
}

} // namespace
