// The entries. All are called on one thread.
#include "native/voxel_core/spot_map.h"
#include <algorithm>
#include <cstdlib>
#include <new>
#include <unordered_map>

// What a caller has set on one context. The loggers of all contexts are told of an error, since a
// map belongs to none of them. Memory comes from the first context that has both other functions,
// or from malloc when there is none.
struct kestrevan::sandbox::binding::VoxelCoreContext {
    LogFunction log = nullptr;
    AllocFunction allocate = nullptr;
    FreeFunction release = nullptr;
};

namespace voxel_core {
namespace {

std::set<Context> contexts;
// A map is known by a number that is never given again: the handle of a freed one stays bad.
std::unordered_map<Map, SpotMap> maps;
// Counted up before use, so the first handle is 1 and null is left to stand for failure.
std::uintptr_t lastMap = 0;

// Nothing is thrown at a caller, who may be written in any language.
template <class R, class Action> R guarded(R failed, Action&& action) {
    try {
        return action();
    } catch (const std::exception& error) {
        for (const Context context : contexts)
            if (context->log) context->log({LevelFilter::Error, error.what()});
        return failed;
    }
}
// None for a bad handle.
template <class R, class Action> R onMap(Map handle, R none, Action&& action) {
    const auto map = maps.find(handle);
    // A bad handle and an exception give the same answer, so a caller cannot tell them apart by
    // it.
    return map == maps.end() ? none : guarded(none, [&] { return action(map->second); });
}
template <class Action> void onMap(Map handle, Action&& action) {
    // The 0 is a dummy result, so that one lookup and one guard serve both forms.
    onMap(handle, 0, [&](SpotMap& map) { return action(map), 0; });
}

template <class... Arguments> Map keep(Arguments&&... arguments) {
    const auto handle = reinterpret_cast<Map>(++lastMap);
    // The map is built in place. If its constructor throws, nothing is added and the number is
    // simply spent.
    maps.try_emplace(handle, std::forward<Arguments>(arguments)...);
    return handle;
}
std::string_view textOf(const char* text, std::uint32_t length) { return {text, text ? length : 0}; }

// One allocation: this, then the data.
struct Memory {
    FfiMemory record;
    FreeFunction release; // null for `free`
};
FfiMemory allocate(std::uint32_t bytes) {
    const std::uint32_t all = std::uint32_t(sizeof(Memory)) + bytes;
    // The sum wraps in 32 bits: a request close to 4294967295 bytes comes out smaller with the
    // header than without it.
    if (all < bytes) throw std::bad_alloc();
    FreeFunction release = nullptr;
    void* place = nullptr;
    for (const Context context : contexts)
        if (context->allocate && context->release) {
            place = context->allocate(all);
            // Kept with the block, so that it goes back to the function that belongs to its
            // allocator, even if contexts change or are freed in the meantime.
            release = context->release;
            break;
        }
    // Goes by `release`, not by `place`: when a caller's allocator gives null, that is a failure
    // and malloc is not tried instead.
    if (!release) place = std::malloc(all);
    if (!place) throw std::bad_alloc();
    auto* const memory = new (place) Memory;
    *memory = {{reinterpret_cast<std::uint8_t*>(memory + 1), bytes}, release};
    return memory->record;
}

template <class T> Block block(const std::vector<T>& list) {
    // An empty list needs no memory, so its answer is null, the same as after a failure.
    if (list.empty()) return nullptr;
    const FfiMemory data = allocate(std::uint32_t(list.size() * sizeof(T)));
    std::memcpy(data.memory, list.data(), data.memory_size);
    // The address has to be that of the record inside the allocation, one header before the data;
    // `data` is a local copy that ends here.
    return &(reinterpret_cast<Memory*>(data.memory) - 1)->record;
}
template <class T> void fill(T* into, std::uint32_t length, const std::vector<T>& list) {
    // Writes no more than `length` entries. Those beyond the end of a shorter list keep their old
    // contents, so the caller needs the count as well.
    if (into) std::copy_n(list.begin(), std::min<std::size_t>(length, list.size()), into);
}

} // namespace

Context new_context() {
    return guarded(Context(), [] { return *contexts.insert(new VoxelCoreContext).first; });
}
void free_context(Context context) {
    // erase() tells whether the handle was known; one that is not in the set is not deleted.
    if (contexts.erase(context)) delete context;
}
void set_logger(Context context, LogFunction log) {
    if (contexts.contains(context)) context->log = log;
}
void set_malloc(Context context, AllocFunction allocate) {
    // Takes effect once set_free() has given the other half; until then allocate() passes this
    // context over.
    if (contexts.contains(context)) context->allocate = allocate;
}
void set_free(Context context, FreeFunction release) {
    if (contexts.contains(context)) context->release = release;
}

Map new_voxel_map(std::int16_t width, std::int16_t height, FFiVector3_byte chunk, const char* json,
                  std::uint32_t length) {
    return guarded(Map(), [&] { return keep(width, height, chunk, readSpotTypes(textOf(json, length))); });
}
Map load_voxel_map(const std::uint8_t* bytes, std::uint32_t count, const char* json, std::uint32_t length,
                   FFiVector3_byte chunk) {
    return guarded(Map(), [&] {
        return keep(stage::BytesView(bytes, bytes ? count : 0), chunk, readSpotTypes(textOf(json, length)));
    });
}
void free_voxel_map(Map map) { maps.erase(map); }
Block save_voxel_map(Map map) {
    return onMap(map, Block(), [](SpotMap& map) { return block(map.saved()); });
}
std::int16_t get_voxel_map_width(Map map) {
    return onMap(map, std::int16_t(0), [](SpotMap& map) { return std::int16_t(map.width); });
}
std::int16_t get_voxel_map_height(Map map) {
    return onMap(map, std::int16_t(0), [](SpotMap& map) { return std::int16_t(map.height); });
}
void set_voxel_map_origin(Map map, FFiVector3_short origin) {
    onMap(map, [&](SpotMap& map) { map.origin = origin; });
}

void set_voxel_map_spots(Map map, std::uint32_t count, const FFiVector3_short* spots, const std::int32_t* types,
                         const std::int32_t* directions, const std::uint8_t* subtypes) {
    if (!spots || !types || !directions || !subtypes) return;
    onMap(map, [&](SpotMap& map) {
        // The four arrays run side by side, each `count` long. An entry that the map refuses is
        // skipped and the rest are still set.
        for (std::uint32_t i = 0; i < count; ++i)
            map.set(spots[i].ToVector3Int(), types[i], directions[i], subtypes[i]);
    });
}
std::int32_t get_spot_type_by_name(Map map, const char* name, std::uint32_t length) {
    return onMap(map, none, [&](SpotMap& map) {
        const auto type = std::ranges::find(map.types, textOf(name, length), &SpotType::name);
        return type == map.types.end() ? none : std::int32_t(type - map.types.begin());
    });
}
std::int32_t get_spot_type_by_spot_coord(Map map, FFiVector3_short spot) {
    return onMap(map, none, [&](SpotMap& map) -> std::int32_t {
        return map.has(spot.ToVector3Int()) ? map[spot.ToVector3Int()].type : none;
    });
}
std::int32_t get_spot_definition_type(Map map, std::int32_t type) {
    return onMap(map, none, [&](SpotMap& map) {
        // As std::size_t a negative type becomes huge, so one comparison refuses both ends.
        return std::size_t(type) < map.types.size() ? std::int32_t(map.types[type].definition) : none;
    });
}
std::int32_t get_center_type(Map map, std::int32_t type) {
    return onMap(map, none,
                 [&](SpotMap& map) { return std::size_t(type) < map.types.size() ? map.types[type].center : none; });
}
Block get_all_spot_by_filter(Map map, SpotFilter filter) {
    return onMap(map, Block(), [&](SpotMap& map) { return filter ? block(map.filtered(filter)) : nullptr; });
}

Block get_dirty_chunk_positions_from_map(Map map, stage::Vector3 camera) {
    return onMap(map, Block(), [&](SpotMap& map) { return block(map.takeChanged(camera)); });
}
Block get_mesh_infos_from_chunk(Map map, std::int16_t x, std::int16_t y, std::int16_t z) {
    return onMap(map, Block(), [&](SpotMap& map) { return block(map.pieces({x, y, z})); });
}
Block get_dirty_spot_types_from_chunk(Map map, ChunkTransform chunk) {
    // The size within `chunk` is not looked at; the map goes by its own.
    return onMap(map, Block(), [&](SpotMap& map) { return block(map.takeChangedTypes(chunk.coordinate)); });
}
std::uint32_t get_dirty_chunk_positions_length(Map map) {
    return onMap(map, 0u, [](SpotMap& map) { return std::uint32_t(map.countChanged()); });
}
void get_dirty_chunk_positions(Map map, stage::Vector3 camera, ChunkTransform* chunks, std::uint32_t length) {
    // Taking empties the list even when `chunks` is null or too short, so the length has to be
    // asked first, with no change to the map in between.
    onMap(map, [&](SpotMap& map) { fill(chunks, length, map.takeChanged(camera)); });
}
std::uint32_t get_mesh_infos_length(Map map, std::int16_t x, std::int16_t y, std::int16_t z) {
    // The pieces are worked out in full to be counted, and again in get_mesh_infos(), so the two
    // agree only while the map stays as it is.
    return onMap(map, 0u, [&](SpotMap& map) { return std::uint32_t(map.pieces({x, y, z}).size()); });
}
void get_mesh_infos(Map map, std::int16_t x, std::int16_t y, std::int16_t z, MeshInfo* infos, std::uint32_t length) {
    onMap(map, [&](SpotMap& map) { fill(infos, length, map.pieces({x, y, z})); });
}
std::uint32_t get_dirty_spot_types_length(Map map, ChunkTransform chunk) {
    return onMap(map, 0u, [&](SpotMap& map) { return std::uint32_t(map.countChangedTypes(chunk.coordinate)); });
}
void get_dirty_spot_types(Map map, ChunkTransform chunk, std::int32_t* types, std::uint32_t length) {
    // Taking a chunk's types does not take the chunk from the list of changed ones, nor the other
    // way round.
    onMap(map, [&](SpotMap& map) { fill(types, length, map.takeChangedTypes(chunk.coordinate)); });
}

void raycast(Map map, RaycastResult* result, stage::Vector3 start, stage::Vector3 direction, float distance,
             std::int32_t type, std::int32_t invert) {
    if (!result) return;
    *result = {};
    // Set before the handle is looked up, so a bad handle leaves the same result as a ray that
    // hits nothing.
    result->start_position = start;
    result->forward_direction = direction;
    result->max_distance = distance;
    onMap(map, [&](SpotMap& map) { map.cast(*result, type, invert); });
}

FfiMemory alloc_ffi_memory(std::uint32_t bytes) {
    return guarded(FfiMemory(), [&] { return allocate(bytes); });
}
void free_ffi_memory(Block block) {
    if (!block || !block->memory) return;
    // Goes by the address of the data, so a caller may pass a copy of the record, such as
    // alloc_ffi_memory() returns, as well as a Block. The size given to `release` comes from the
    // record in the header and equals what allocate() asked for.
    Memory* const memory = reinterpret_cast<Memory*>(block->memory) - 1;
    if (memory->release)
        memory->release(reinterpret_cast<std::uint8_t*>(memory),
                        std::uint32_t(sizeof *memory) + memory->record.memory_size);
    else
        std::free(memory);
}

} // namespace voxel_core
