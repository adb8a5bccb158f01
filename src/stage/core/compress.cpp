/*
 * Packs and unpacks bytes with zlib, in steps or as a whole. A z_stream keeps the state between
 * calls, and its deleter also frees what zlib holds for it. Input goes to zlib by pointer, without
 * a copy, while output is collected in blocks of 64 KiB. The whole-buffer functions at the end are
 * loops over the two classes.
 */
#include "stage/core/compress.h"
#include "stage/core/error.h"
#include <algorithm>
#define ZLIB_CONST
#include <zlib.h>

namespace stage {
namespace {

constexpr std::size_t blockSize = 64 * 1024;

// zlib reads the format from this number: 16 added means a gzip header and trailer, a negative
// value means neither.
int windowBits(Wrapping wrapping) { return wrapping == Wrapping::gzip ? 16 + MAX_WBITS : -MAX_WBITS; }

// zlib counts in 32 bits.
uInt handOver(BytesView& bytes, z_stream& stream) {
    const std::size_t count = std::min<std::size_t>(bytes.size(), 1u << 30);
    stream.next_in = bytes.data();
    stream.avail_in = uInt(count);
    // The caller's view shrinks by what was handed over, so 0 is returned only when nothing is
    // left.
    bytes = bytes.subspan(count);
    return uInt(count);
}

void deflateInto(Bytes& packed, z_stream& stream, int flush) {
    do {
        const std::size_t before = packed.size();
        packed.resize(before + blockSize);
        // Set anew in each round, because the resize may have moved the buffer.
        stream.next_out = packed.data() + before;
        stream.avail_out = uInt(blockSize);
        deflate(&stream, flush);
        // Cuts off the unused room. If the block was filled, zlib may hold more, so the loop goes
        // on: 100000 bytes of output take one round of 65536 and one of 34464.
        packed.resize(packed.size() - stream.avail_out);
    } while (stream.avail_out == 0);
}

} // namespace

// The zeroed stream makes zlib use its own allocator. The deleter also runs when the constructor
// throws.
Compressor::Compressor(Wrapping wrapping)
    : m_stream(new z_stream{}, [](z_stream* stream) {
        deflateEnd(stream);
        delete stream;
    }) {
    if (deflateInit2(m_stream.get(), Z_DEFAULT_COMPRESSION, Z_DEFLATED, windowBits(wrapping), 8, Z_DEFAULT_STRATEGY) !=
        Z_OK)
        throw Error("no memory to compress");
}

void Compressor::add(BytesView plain, Bytes& packed) {
    while (!plain.empty()) {
        // This replaces the stream's input pointer, which is fine because deflateInto returns only
        // after zlib has used up the input before.
        handOver(plain, *m_stream);
        deflateInto(packed, *m_stream, Z_NO_FLUSH);
    }
}

// Must come once, after the last add: zlib holds back data until then, and the end of the stream
// is written here.
void Compressor::finish(Bytes& packed) { deflateInto(packed, *m_stream, Z_FINISH); }

Decompressor::Decompressor(BytesView packed, Wrapping wrapping)
    : m_stream(new z_stream{},
               [](z_stream* stream) {
                   inflateEnd(stream);
                   delete stream;
               })
    , m_left(packed) {
    if (inflateInit2(m_stream.get(), windowBits(wrapping)) != Z_OK) throw Error("no memory to decompress");
}

std::size_t Decompressor::read(std::span<std::uint8_t> block) {
    block = block.first(std::min<std::size_t>(block.size(), 1u << 30));
    m_stream->next_out = block.data();
    m_stream->avail_out = uInt(block.size());
    while (!m_ended && m_stream->avail_out > 0) {
        if (m_stream->avail_in == 0 && handOver(m_left, *m_stream) == 0)
            throw FormatError("the compressed data ends too early");
        const int result = inflate(m_stream.get(), Z_NO_FLUSH);
        if (result != Z_OK && result != Z_STREAM_END) throw FormatError("the compressed data is damaged");
        // Once this is set, further reads give 0 bytes, and whatever follows the end of the stream
        // is left unread.
        m_ended = result == Z_STREAM_END;
    }
    return block.size() - m_stream->avail_out;
}

Bytes compress(BytesView plain, Wrapping wrapping) {
    Bytes packed;
    Compressor compressor(wrapping);
    compressor.add(plain, packed);
    compressor.finish(packed);
    return packed;
}

Bytes decompress(BytesView packed, Wrapping wrapping, std::size_t limit) {
    Bytes plain;
    Decompressor decompressor(packed, wrapping);
    for (;;) {
        const std::size_t before = plain.size();
        plain.resize(before + blockSize);
        const std::size_t count = decompressor.read(std::span(plain).subspan(before));
        plain.resize(before + count);
        // Checked after each block, so data that unpacks to a huge size takes up no more than the
        // limit and one block before it is refused.
        if (plain.size() > limit) throw OverflowError("the data is larger than allowed when decompressed");
        if (count < blockSize) return plain;
    }
}

} // namespace stage
