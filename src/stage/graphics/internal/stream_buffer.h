// Memory for values that are drawn with once: written by us, read by the GPU, used again when it is done with them.
#pragma once
#include "stage/graphics/internal/gl.h"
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

    // While there is one, no memory is used again: pictures are made first and drawn later, and views last for many
    // draws.
    struct Hold {
        Hold() { ++instance().m_holds; }
        ~Hold() {
            if (!--instance().m_holds) instance().markDrawn();
        }
        Hold(const Hold&) = delete;
    };

private:
    struct Chunk {
        GlName buffer;
        std::uint8_t* memory;
        std::size_t size;
        GLsync done = nullptr; // none: may still be drawn with
    };
    Chunk chunkFor(std::size_t size);
    void markDrawn(); // all full chunks: everything that uses them has been asked for

    std::deque<Chunk> m_waiting; // the oldest first
    Chunk m_current{};
    std::size_t m_used = 0;
    int m_holds = 0;
};

} // namespace stage
