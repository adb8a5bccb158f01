/*
 * Hands out pieces of large buffers that stay mapped, so that data can be written while the GPU
 * reads earlier pieces. A chunk that is full joins a queue, gets a fence once the draws that use
 * it are issued, and is taken again when that fence has been passed.
 */
#include "stage/graphics/internal/stream_buffer.h"
#include <algorithm>

namespace stage {

StreamBuffer& StreamBuffer::instance() {
    needGl();
    static StreamBuffer& buffer = *new StreamBuffer; // outlives the context's other users
    return buffer;
}

StreamBuffer::Piece StreamBuffer::take(std::size_t size) {
    constexpr std::size_t alignment = 256;
    if (m_used + size > m_current.size) {
        Chunk next = chunkFor(size);
        // Its last pieces are about to be drawn with: only the next change can tell when the GPU is done.
        if (m_current.buffer) m_waiting.push_back(std::move(m_current));
        m_current = std::move(next);
        m_used = 0;
    }
    const std::size_t offset = m_used;
    // Rounding up keeps each offset a multiple of 256: after a piece of 300 bytes the next starts
    // at 512.
    m_used += (size + alignment - 1) / alignment * alignment;
    return {m_current.buffer, offset, m_current.memory + offset};
}

void StreamBuffer::markDrawn() {
    for (Chunk& chunk : m_waiting)
        if (!chunk.done) chunk.done = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

StreamBuffer::Chunk StreamBuffer::chunkFor(std::size_t size) {
    // While `m_holds` is set, no fence is placed here, and chunks without one are not reused.
    if (!m_holds) markDrawn();
    if (!m_waiting.empty() && m_waiting.front().done) {
        Chunk& oldest = m_waiting.front();
        // A timeout of zero asks without waiting. If the GPU is still busy, a new chunk is made
        // instead.
        const GLenum state = glClientWaitSync(oldest.done, GL_SYNC_FLUSH_COMMANDS_BIT, 0);
        if (state == GL_ALREADY_SIGNALED || state == GL_CONDITION_SATISFIED) {
            Chunk free = std::move(oldest);
            m_waiting.pop_front();
            glDeleteSync(std::exchange(free.done, nullptr));
            if (free.size >= size) return free;
        }
    }
    constexpr std::size_t usual = 4 << 20;
    constexpr GLbitfield use = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    // Twice the request, but at least 4 MiB: 3 MiB asks for 6, and 1 KiB for 4.
    Chunk chunk{GlName::buffer(), nullptr, std::max(size * 2, usual)};
    glNamedBufferStorage(chunk.buffer, GLsizeiptr(chunk.size), nullptr, use);
    chunk.memory = static_cast<std::uint8_t*>(glMapNamedBufferRange(chunk.buffer, 0, GLsizeiptr(chunk.size), use));
    return chunk;
}

} // namespace stage
