// Memory for values that are drawn with once: written by us, read by the GPU, used again when it is done with them.
// For the source files of this folder only.
#pragma once
#include "stage/graphics/gl.h"
#include <cstddef>
#include <cstdint>
#include <deque>

namespace stage {

class StreamBuffer {
public:
    struct Piece {
        GLuint buffer;
        std::size_t offset; // fits every kind of binding
        std::uint8_t* memory;
    };
    Piece take(std::size_t size);

    static StreamBuffer& instance();

private:
    struct Chunk {
        GlName buffer;
        std::uint8_t* memory;
        std::size_t size;
        GLsync done = nullptr;
    };
    Chunk chunkFor(std::size_t size);

    std::deque<Chunk> m_waiting; // the oldest first
    Chunk m_current{};
    std::size_t m_used = 0;
};

} // namespace stage
