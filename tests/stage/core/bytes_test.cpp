/*
 * Exercises the byte tools: reading and appending, Base64, deflate with or without gzip, MD5 and
 * DES. Known results from elsewhere stand beside round trips, so that a mistake made alike in both
 * directions would still show. Damaged input has to end in an exception rather than in partial
 * data.
 */
#include "stage/core/bytes.h"
#include "stage/core/compress.h"
#include "stage/core/digest.h"
#include "stage/core/error.h"
#include <gtest/gtest.h>

using namespace stage;

namespace {

std::string repeated(std::string_view text, int times) {
    std::string result;
    while (times-- > 0) result += text;
    return result;
}

} // namespace

TEST(Bytes, ReaderChecksEveryLength) {
    Bytes bytes;
    append(bytes, std::int32_t(-2));
    append(bytes, 1.5f);
    append(bytes, asBytes("end"));
    // Numbers are stored with the lowest byte first: -2 is FE FF FF FF.
    EXPECT_EQ(bytes[0], 0xFE);
    ByteReader reader(bytes);
    EXPECT_EQ(reader.read<std::int32_t>(), -2);
    EXPECT_EQ(reader.read<float>(), 1.5f);
    // Three bytes are left, too few for an integer. A failed read must not move the position, as
    // take(3) still gets all of "end". The length of std::size_t(-1) would wrap around if it were
    // added to the position.
    EXPECT_THROW(reader.read<std::int32_t>(), FormatError);
    EXPECT_THROW(reader.take(std::size_t(-1)), FormatError);
    EXPECT_EQ(asText(reader.take(3)), "end");
    EXPECT_EQ(reader.left(), 0u);
}

TEST(Bytes, Base64) {
    const std::pair<std::string, std::string> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF\xFEz", "+//+eg=="}};
    for (const auto& [plain, text] : cases) {
        EXPECT_EQ(toBase64(asBytes(plain)), text);
        EXPECT_EQ(asText(fromBase64(text)), plain);
    }
    // Line breaks and spaces are skipped. The texts below fail for missing, surplus or misplaced
    // padding, or for a character outside the alphabet.
    EXPECT_EQ(asText(fromBase64("Zm\r\n9v ")), "foo");
    for (const char* bad : {"Z", "Zg", "Zg=", "Zg==Zg==", "Z===", "=Zg=", "Zg=v", "Zm-v"})
        EXPECT_THROW(fromBase64(bad), FormatError) << bad;
}

TEST(Compress, ReadsWhatOthersWrote) {
    const Bytes packed = fromBase64("H4sIAAAAAAACAwvPSC1KVSjJSFUoTsxLUcgs1lFIzsjMSSlKzVNIKgUy9AA8cs/xIgAAAA==");
    // 100 is an upper limit and not the expected size; the text has 34 characters.
    EXPECT_EQ(asText(decompress(packed, Wrapping::gzip, 100)), "Where the sand is, children build.");
}

TEST(Compress, WholeAndInSteps) {
    const std::string plain = repeated("a longer text with its repetitions; ", 10000);
    for (const Wrapping wrapping : {Wrapping::none, Wrapping::gzip}) {
        Bytes packed;
        Compressor compressor(wrapping);
        // The 360000 bytes go in as three pieces of 100000 and one of 60000. The result must equal
        // that of compress, so the way the input is cut leaves no trace in it.
        for (std::size_t at = 0; at < plain.size(); at += 100000)
            compressor.add(asBytes(std::string_view(plain).substr(at, 100000)), packed);
        compressor.finish(packed);
        EXPECT_LT(packed.size(), plain.size() / 50);
        EXPECT_EQ(packed, compress(asBytes(plain), wrapping));

        EXPECT_EQ(asText(decompress(packed, wrapping, plain.size())), plain);
        std::string steps;
        std::uint8_t block[8192];
        Decompressor decompressor(packed, wrapping);
        while (const std::size_t count = decompressor.read(block)) steps += asText({block, count});
        EXPECT_EQ(steps, plain);
    }
}

TEST(Compress, HostileStreams) {
    const std::string plain = repeated("0", 1 << 20);
    Bytes packed = compress(asBytes(plain), Wrapping::gzip);
    // One byte less than the content needs is an overflow of the limit, which is told apart from a
    // broken stream.
    EXPECT_THROW(decompress(packed, Wrapping::gzip, plain.size() - 1), OverflowError);
    EXPECT_THROW(decompress(packed, Wrapping::none, plain.size()), FormatError);
    EXPECT_THROW(decompress(BytesView(packed).first(packed.size() - 1), Wrapping::gzip, plain.size()), FormatError);
    EXPECT_THROW(decompress({}, Wrapping::none, 100), FormatError);
    // A gzip stream ends with four bytes of checksum and four of length, so the sixth byte from
    // the end belongs to the checksum.
    packed[packed.size() - 6] ^= 1; // in the checksum
    EXPECT_THROW(decompress(packed, Wrapping::gzip, plain.size()), FormatError);
}

TEST(Digest, Md5) {
    EXPECT_EQ(md5({}), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(md5(asBytes("abc")), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(Digest, DesAgreesWithItsStandard) {
    const std::string key = "\x01\x23\x45\x67\x89\xab\xcd\xef";
    const std::string start = "\x12\x34\x56\x78\x90\xab\xcd\xef";
    const Bytes secret = encryptDes(asBytes("Now is the time for all "), key, start);
    // Padding is added even when the text fills its blocks: 24 bytes become 32. The known result
    // covers the first 24, so just those are compared.
    ASSERT_EQ(secret.size(), 32u);
    EXPECT_EQ(toBase64(BytesView(secret).first(24)), "5clG4rzb4gaF5CWMuVugF9v5xSlmpHM9");
    EXPECT_EQ(asText(decryptDes(secret, key, start)), "Now is the time for all ");
    // 31 bytes are no whole number of 8-byte blocks, and a key has to be exactly 8 bytes long.
    EXPECT_THROW(decryptDes(BytesView(secret).first(31), key, start), FormatError);
    EXPECT_THROW(decryptDes(secret, "short", start), ArgumentError);
}
