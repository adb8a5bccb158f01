/*
 * Has the native library build a tree over boxes, copies the result into a `BVHFlat` that owns its
 * memory, and stores such trees in files. Both kinds of tree go through `create`, which differs
 * only by its `mesh` flag. A file holds six floats for the two corners, then the nodes, then the
 * indices, each list as a 32-bit count followed by its raw elements. `Save` and `Load` must
 * therefore keep the same order, and a change to the layout of `Node` makes older files
 * unreadable.
 */
#include "graphics/path_tracing/bvh_flat.h"
#include "bridge/native_library.h"
#include "stage/core/files.h"

namespace PathTracing {
namespace Native {

using namespace kestrevan::sandbox::binding;

template <class T> using Host = T;
template <class R, class> R call(bridge::Entry& entry, auto... arguments) { return entry.call<R>(arguments...); }

inline constinit bridge::NativeLibrary library("BvhBuilder");
#include "bridge/plain_entries.h"
#include "engine_api/bvh.def"

} // namespace Native

namespace {

template <class T> void appendList(stage::Bytes& bytes, const std::vector<T>& list) {
    stage::append(bytes, std::uint32_t(list.size()));
    stage::append(bytes, {reinterpret_cast<const std::uint8_t*>(list.data()), list.size() * sizeof(T)});
}
template <class T> std::vector<T> readList(stage::ByteReader& reader) {
    const std::size_t count = reader.read<std::uint32_t>();
    const stage::BytesView bytes = reader.take(count * sizeof(T)); // before there is memory for them
    std::vector<T> list(count);
    // An empty vector may give a null pointer, which memcpy must not get even for zero bytes.
    if (count) std::memcpy(static_cast<void*>(list.data()), bytes.data(), bytes.size());
    return list;
}

BVHFlat create(std::span<const BBox> boxes, const BuildParam& param, bool mesh) {
    const Native::BVHHandle tree = Native::CreateBVH(boxes.data(), std::int32_t(boxes.size()), true, mesh, param.cost,
                                                     param.numBins, param.splitDepth, param.miniOverlap);
    // A shared_ptr runs its deleter even for a null pointer, so the native tree is destroyed on
    // every way out, also when a vector below throws. Everything that is needed from it must be
    // copied before the return.
    const std::shared_ptr<void> end(nullptr, [&](void*) { Native::DestroyBVH(tree); });
    const auto corner = [](const float(&at)[3]) { return stage::Vector3{at[0], at[1], at[2]}; };
    BVHFlat flat{corner(tree.min), corner(tree.max), std::vector<Node>(tree.numNodes), {}};
    if (mesh) flat.sortedIndices.assign(tree.sortedIndices, tree.sortedIndices + tree.numIndices);
    // Writes into memory that must already have room for `numNodes` nodes, hence the sized vector
    // above.
    Native::TransferToFlat(flat.nodes.data(), tree, !mesh);
    return flat;
}

} // namespace

void BVHFlat::Save(const std::string& path) const {
    if (!isValid()) return;
    stage::Bytes bytes;
    for (const stage::Vector3& corner : {min, max})
        for (const float side : {corner.x, corner.y, corner.z}) stage::append(bytes, side);
    appendList(bytes, nodes);
    appendList(bytes, sortedIndices);
    stage::writeFile(path, bytes);
}

void BVHFlat::Load(const std::string& path) {
    if (!stage::hasFile(path)) return;
    const stage::Bytes bytes = stage::readFile(path);
    stage::ByteReader reader(bytes);
    const auto corner = [&] {
        stage::Vector3 read;
        for (float* side : {&read.x, &read.y, &read.z}) *side = reader.read<float>();
        return read;
    };
    // Braces evaluate their parts from left to right, which the reader relies on; as arguments in
    // parentheses the reads could come in another order. Reading into a separate tree leaves this
    // one as it was if the data ends too early.
    BVHFlat loaded{corner(), corner(), readList<Node>(reader), readList<std::int32_t>(reader)};
    // A file without indices leaves those that this tree already had.
    if (loaded.sortedIndices.empty()) loaded.sortedIndices = std::move(sortedIndices);
    *this = std::move(loaded);
}

namespace RadeonBVH {

BVHFlat CreateBLAS(std::span<const BBox> boxes, const BuildParam& param) { return create(boxes, param, true); }
BVHFlat CreateTLAS(std::span<const BBox> boxes, const BuildParam& param) { return create(boxes, param, false); }

} // namespace RadeonBVH
} // namespace PathTracing
