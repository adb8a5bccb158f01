/*
 * Gives native objects back to the library and brings its log messages into ours. Each handle
 * clears its pointer before it frees, so an explicit release followed by the destructor frees
 * once.
 */
#include "voxel/map/native.h"
#include "stage/core/log.h"
#include <cstdlib>

namespace voxel {

void VoxelCoreContextHandle::Release() {
    if (auto* const context = std::exchange(m_object, nullptr)) Native::free_context(context);
}
void VoxelMapHandle::Release() {
    // The pointer is cleared even for a map that isn't ours to free, so the handle is invalid
    // afterwards either way.
    if (auto* const map = std::exchange(m_object, nullptr); map && IsAutoRelease) Native::free_voxel_map(map);
}
void FfiMemoryHandle::Release() {
    if (auto* const block = std::exchange(m_object, nullptr)) Native::free_ffi_memory(block);
}

const FfiMemory& FfiMemoryHandle::GetMemoryData() const {
    if (IsInvalid()) throw stage::NullReference("FfiMemoryHandle null pointer");
    return *m_object;
}
// A copy, which outlives the block.
stage::Bytes FfiMemoryHandle::ToByteArray() const { return ToList<std::uint8_t>(); }

Logger::Logger(const Native::Context& context) { Native::set_logger(context, CallbackLog); }

void Logger::CallbackLog(LogMessage message) {
    static constexpr struct {
        stage::LogType type;
        const char* line;
    } levels[] = {{stage::LogType::error, "[RUST] ERROR: {0}"},
                  {stage::LogType::warning, "[RUST] WARN: {0}"},
                  {stage::LogType::log, "[RUST] INFO: {0}"},
                  {stage::LogType::log, "[RUST] DEBUG: {0}"},
                  {stage::LogType::log, "[RUST] TRACE: {0}"}};
    const int level = int(message.level);
    // Rows count from level 1, so level 3 reads the third, INFO. Other values are dropped before
    // they can index outside the table.
    if (level < int(LevelFilter::Error) || level > int(LevelFilter::Trace)) return;
    stage::writeLog(levels[level - 1].type, levels[level - 1].line, std::string_view(message.message));
}

std::uint8_t* FfiMemoryAllocator::FfiAllocMemory(std::uint32_t size) {
    return static_cast<std::uint8_t*>(std::malloc(size));
}
// Pairs with the malloc above, which needs no size to free.
void FfiMemoryAllocator::FfiFreeMemory(std::uint8_t* memory, std::uint32_t) { std::free(memory); }

} // namespace voxel
