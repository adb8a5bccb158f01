// Deflate and GZip, whole or in steps.
#pragma once
#include "stage/core/bytes.h"
#include <memory>

struct z_stream_s;

namespace stage {

enum class Wrapping { none, gzip }; // `none` is the bare deflate stream

Bytes compress(BytesView plain, Wrapping wrapping);
// Damaged or cut data is a format error, more than `limit` bytes an overflow.
Bytes decompress(BytesView packed, Wrapping wrapping, std::size_t limit);

class Compressor {
public:
    explicit Compressor(Wrapping wrapping);
    // Both append what is ready to `packed`.
    void add(BytesView plain, Bytes& packed);
    void finish(Bytes& packed);

private:
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> m_stream;
};

class Decompressor {
public:
    // The packed bytes must outlive it.
    Decompressor(BytesView packed, Wrapping wrapping);
    // Fills the block and answers how many bytes it holds: fewer than it has room for only at the end.
    std::size_t read(std::span<std::uint8_t> block);

private:
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> m_stream;
    BytesView m_left;
    bool m_ended = false;
};

} // namespace stage
