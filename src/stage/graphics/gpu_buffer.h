// Plain memory of the graphics device, for shaders and kernels.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/ref.h"
#include <memory>

namespace stage {

struct BufferOnGpu;

class GpuBuffer : public SharedAsset {
public:
    enum class Use { structured, constant };

    // Zeros at first. Elements of a constant buffer have 16 bytes.
    GpuBuffer(int count, int elementBytes, Use use = Use::structured);
    ~GpuBuffer() override;

    int count() const { return m_count; }
    int elementBytes() const { return m_elementBytes; }
    Use use() const { return m_use; }

    // Some of its elements as a buffer of their own, in the same memory: shaders are given constants part by part. A
    // device may want parts to begin at multiples of 16 elements.
    Asset<GpuBuffer> part(int first, int count) const;

    // Each takes the other's content, and whoever was given one of them reads the new one. They must be of one size.
    void swap(GpuBuffer& other);
    // At once, for all that is drawn or computed later. Bytes past the end are an argument error.
    void setBytes(BytesView bytes, std::size_t offset = 0);
    // Waits for the GPU.
    Bytes bytes(std::size_t offset, std::size_t size) const;

    template <class T> void set(std::span<const T> elements, int first = 0) {
        static_assert(std::is_trivially_copyable_v<T>);
        setBytes({reinterpret_cast<const std::uint8_t*>(elements.data()), elements.size_bytes()}, first * sizeof(T));
    }
    template <class T> std::vector<T> get(int first, int count) const {
        const Bytes data = bytes(first * sizeof(T), count * sizeof(T));
        std::vector<T> elements(count);
        if (count) std::memcpy(static_cast<void*>(elements.data()), data.data(), data.size());
        return elements;
    }

private:
    friend struct BufferOnGpu;
    void release() override;

    int m_count, m_elementBytes;
    Use m_use;
    std::size_t m_start = 0; // of a part, in bytes
    mutable std::shared_ptr<BufferOnGpu> m_onGpu;
};

} // namespace stage
