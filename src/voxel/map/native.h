// The library `voxel_core` as this room calls it, and the handles that own what it makes.
#pragma once
#include "bridge/native_library.h"
#include "stage/core/bytes.h"
#include "voxel/map/records.h"
#include <cstring>
#include <utility>

namespace voxel {

// A native object, given back once: when it is released, or else with its handle.
template <class T> class Handle {
public:
    explicit Handle(T* object = nullptr) : m_object(object) {}
    Handle(const Handle&) = delete;
    virtual ~Handle() = default;

    bool IsInvalid() const { return !m_object; }
    T* get() const { return m_object; }

protected:
    T* m_object;
};

class VoxelCoreContextHandle : public Handle<native::VoxelCoreContext> {
public:
    using Handle::Handle;
    ~VoxelCoreContextHandle() override { Release(); }
    void Release();
};

class VoxelMapHandle : public Handle<native::VoxelCoreMap> {
public:
    // A map of the engine stays the engine's: only those that we asked the library for are released.
    explicit VoxelMapHandle(native::VoxelCoreMap* map, bool isAutoRelease = false)
        : Handle(map)
        , IsAutoRelease(isAutoRelease) {}
    ~VoxelMapHandle() override { Release(); }
    void Release();

    const bool IsAutoRelease;
};

// A block of records.
class FfiMemoryHandle : public Handle<FfiMemory> {
public:
    using Handle::Handle;
    FfiMemoryHandle(FfiMemoryHandle&& other) noexcept : Handle(std::exchange(other.m_object, nullptr)) {}
    ~FfiMemoryHandle() override { Release(); }
    void Release();

    // These throw where there is no block.
    const FfiMemory& GetMemoryData() const;
    stage::Bytes ToByteArray() const;
    template <class T> std::vector<T> ToList() const {
        static_assert(std::is_trivially_copyable_v<T>);
        const FfiMemory& data = GetMemoryData();
        std::vector<T> list(data.memory_size / sizeof(T));
        if (!list.empty()) std::memcpy(static_cast<void*>(list.data()), data.memory, list.size() * sizeof(T));
        return list;
    }
    template <class T> T ToValue() const {
        const std::vector<T> list = ToList<T>();
        if (list.empty()) throw stage::IndexError("the block holds no such value");
        return list[0];
    }
};

// The entries, under their own names. One that takes a handle keeps it for the whole call.
namespace Native {

using native::AllocFunction;
using native::FreeFunction;
using native::LogFunction;
using native::SpotFilter;
using native::VoxelCoreContext;
using native::VoxelCoreMap;

using Context = std::shared_ptr<VoxelCoreContextHandle>;
using Map = std::shared_ptr<VoxelMapHandle>;
using Block = FfiMemoryHandle;
template <class T> using Host = T;

template <class T> T out(T value) { return value; }
template <class T> auto out(const std::shared_ptr<T>& handle) {
    if (!handle)
        throw stage::ArgumentError(std::string("Value cannot be null. Parameter name: ") +
                                   (std::is_same_v<T, VoxelMapHandle> ? "map" : "context"));
    return handle->get();
}
template <class R, class, class... A> R call(bridge::Entry& entry, const A&... arguments) {
    if constexpr (std::is_same_v<R, Context>)
        return std::make_shared<VoxelCoreContextHandle>(entry.call<VoxelCoreContext*>(out(arguments)...));
    else if constexpr (std::is_same_v<R, Map>)
        return std::make_shared<VoxelMapHandle>(entry.call<VoxelCoreMap*>(out(arguments)...), true);
    else if constexpr (std::is_same_v<R, Block>)
        return Block(entry.call<FfiMemory*>(out(arguments)...));
    else
        return entry.call<R>(out(arguments)...);
}

inline constinit bridge::NativeLibrary library("voxel_core");
#include "bridge/plain_entries.h"
#include "engine_api/voxel_core.def"

} // namespace Native

// What the library has to say goes to our log.
class Logger {
public:
    explicit Logger(const Native::Context& context);
    static void CallbackLog(LogMessage message); // on any thread
};

// Memory for the library, if it were to ask: it keeps to its own. Both may be called on any thread.
class FfiMemoryAllocator {
public:
    explicit FfiMemoryAllocator(const Native::Context&) {}
    static std::uint8_t* FfiAllocMemory(std::uint32_t size);
    static void FfiFreeMemory(std::uint8_t* memory, std::uint32_t size);

    native::AllocFunction m_funcAllocMemory = FfiAllocMemory;
    native::FreeFunction m_funcFreeMemory = FfiFreeMemory;
};

} // namespace voxel
