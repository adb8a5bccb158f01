// Makes the engine's mesh resources, for tests and demo worlds.
#pragma once
#include "native/engine/control.h"
#include "stage/core/maths.h"
#include <array>
#include <cmath>
#include <map>
#include <memory>

namespace standin {

// One level of detail. A stream that is empty is one that the mesh does not have.
struct MeshLevel {
    std::vector<float> positions;          // 3 a vertex
    std::vector<int> indices;              // 3 a triangle
    std::vector<float> normals;            // 3 a vertex
    std::array<std::vector<float>, 3> uvs; // 2 a vertex
    Bytes colors;                          // blue, green, red, alpha
    std::vector<float> skin;               // 4 bones and their 4 weights a vertex
    std::vector<float> tangents;           // 4 a vertex

    std::size_t bytes() const {
        std::size_t numbers = positions.size() + indices.size() + normals.size() + skin.size() + tangents.size();
        for (const auto& uv : uvs) numbers += uv.size();
        return numbers * sizeof(float) + colors.size();
    }
};

struct MeshBone {
    std::string name;
    int parent; // -1 for the object that bears the mesh
    sMatrix4x4 bindPose;
};

struct Mesh {
    std::vector<MeshLevel> levels; // the finest first
    std::vector<MeshBone> bones;
    bool isAvatar = false; // put together while the game runs
};

// The same with one vertex for all corners that are alike: each vertex is worked out anew for every picture.
inline MeshLevel welded(const MeshLevel& level) {
    MeshLevel made;
    std::map<std::vector<float>, int> known;
    for (const int corner : level.indices) {
        const auto take = [corner](auto& into, const auto& stream, std::ptrdiff_t each) {
            if (!stream.empty())
                into.insert(into.end(), stream.begin() + corner * each, stream.begin() + (corner + 1) * each);
        };
        const auto takeAll = [&](auto& positions, auto& normals, auto& uvs, auto& colors) {
            take(positions, level.positions, 3);
            take(normals, level.normals, 3);
            take(uvs, level.uvs[0], 2);
            take(colors, level.colors, 4);
        };
        std::vector<float> all;
        takeAll(all, all, all, all);
        for (float& number : all) number = std::round(number * 1e4f); // what is computed twice may differ a little
        const auto [vertex, isNew] = known.try_emplace(std::move(all), int(known.size()));
        if (isNew) takeAll(made.positions, made.normals, made.uvs[0], made.colors);
        made.indices.push_back(vertex->second);
    }
    return made;
}

// Lies on the ground, one unit from its middle to each side, under one picture.
inline MeshLevel flatSquare() {
    MeshLevel level;
    level.positions = {-1, 0, -1, -1, 0, 1, 1, 0, 1, 1, 0, -1};
    level.normals = {0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0};
    level.uvs[0] = {0, 0, 0, 1, 1, 1, 1, 0};
    level.indices = {0, 1, 2, 0, 2, 3};
    return level;
}

// Ground or water in square cells from a corner on, as high as the function says, under one picture.
template <class Height> MeshLevel relief(stage::Vector2 corner, float cell, int columns, int rows, Height height) {
    MeshLevel level;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const float x = corner.x + float(column) * cell, z = corner.y + float(row) * cell, step = 0.2f;
            const stage::Vector3 normal = normalized(stage::Vector3{height(x - step, z) - height(x + step, z), 2 * step,
                                                                    height(x, z - step) - height(x, z + step)});
            level.positions.insert(level.positions.end(), {x, height(x, z), z});
            level.normals.insert(level.normals.end(), {normal.x, normal.y, normal.z});
            level.uvs[0].insert(level.uvs[0].end(), {float(column) / float(columns), float(row) / float(rows)});
        }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int near = row * (columns + 1) + column, far = near + columns + 1;
            level.indices.insert(level.indices.end(), {near, far, near + 1, near + 1, far, far + 1});
        }
    return level;
}

// What an outline gives when it is turned about the upright axis, as on a lathe: x is how far out, y how high, the top
// first. A picture is wound round it once. Where the outline bends by little it looks round.
inline MeshLevel turnedShape(const std::vector<stage::Vector2>& outline, int columns) {
    using stage::Vector2;
    MeshLevel level;
    std::vector<Vector2> outward; // of each piece
    for (std::size_t i = 1; i < outline.size(); ++i) {
        const Vector2 way = outline[i] - outline[i - 1];
        outward.push_back(stage::normalized(Vector2{-way.y, way.x}));
    }
    const int pieces = int(outward.size());
    for (int piece = 0; piece < pieces; ++piece)
        for (const int end : {0, 1}) {
            const int next = stage::clamp(piece + (end ? 1 : -1), 0, pieces - 1), at = piece + end;
            const bool round = dot(outward[piece], outward[next]) > 0.8f;
            const Vector2 out = round ? stage::normalized(outward[piece] + outward[next]) : outward[piece];
            for (int column = 0; column <= columns; ++column) {
                const float part = float(column) / float(columns), angle = 2 * stage::pi * part;
                const float x = std::cos(angle), z = std::sin(angle), far = outline[at].x;
                level.positions.insert(level.positions.end(), {far * x, outline[at].y, far * z});
                level.normals.insert(level.normals.end(), {out.x * x, out.y, out.x * z});
                level.uvs[0].insert(level.uvs[0].end(), {part, 1 - float(at) / float(pieces)});
            }
        }
    for (int piece = 0; piece < pieces; ++piece)
        for (int column = 0; column < columns; ++column) {
            const int above = 2 * piece * (columns + 1) + column, below = above + columns + 1;
            level.indices.insert(level.indices.end(), {above, above + 1, below, below, above + 1, below + 1});
        }
    return level;
}

// What a copying member does. Its last arguments are the buffer and its size, counted in `unit` bytes.
template <class T> bool copyStream(const std::vector<T>& stream, const Arguments& arguments, std::size_t unit = 1) {
    const auto buffer = arguments[arguments.size() - 2].as<void*>();
    const std::size_t size = arguments.back().as<std::size_t>() * unit;
    if (stream.empty() || size != stream.size() * sizeof(T)) return false;
    std::memcpy(buffer, stream.data(), size);
    return true;
}

inline void* createMesh(Control& engine, Mesh content) {
    void* const mesh = engine.create(kType_sMeshResource);
    const auto held = std::make_shared<const Mesh>(std::move(content));
    // The first argument names the level or the bone.
    const auto ofLevel = [&](const char* member, auto answer) {
        engine.set(mesh, member, [held, answer](const Arguments& arguments) -> Value {
            static const MeshLevel none;
            const auto level = arguments[0].as<std::size_t>();
            return answer(level < held->levels.size() ? held->levels[level] : none, arguments);
        });
    };
    const auto ofBone = [&](const char* member, auto MeshBone::* answer) {
        engine.set(mesh, member, [held, answer](const Arguments& arguments) -> Value {
            return held->bones.at(arguments[0].as<std::size_t>()).*answer;
        });
    };
    using Level = const MeshLevel&;
    using To = const Arguments&;

    std::size_t bytes = 0;
    for (const MeshLevel& level : held->levels) bytes += level.bytes();
    engine.set(mesh, heldBytes, bytes);
    engine.set(mesh, "isReady", true);
    engine.set(mesh, "platformId", -1);
    engine.set(mesh, "lodCount", held->levels.size());
    engine.set(mesh, "lodCountMeta", held->levels.size());
    ofLevel("vertexCount", [](Level level, To) { return level.positions.size() / 3; });
    ofLevel("triangleCount", [](Level level, To) { return level.indices.size() / 3; });
    ofLevel("getVertices", [](Level level, To to) { return copyStream(level.positions, to); });
    ofLevel("getIndices", [](Level level, To to) { return copyStream(level.indices, to, sizeof(int)); });
    ofLevel("hasNormal", [](Level level, To) { return !level.normals.empty(); });
    ofLevel("getNormals", [](Level level, To to) { return copyStream(level.normals, to); });
    ofLevel("hasUV", [](Level level, To to) { return !level.uvs.at(to[1].as<int>()).empty(); });
    ofLevel("getUVs", [](Level level, To to) { return copyStream(level.uvs.at(to[1].as<int>()), to); });
    ofLevel("hasColor", [](Level level, To) { return !level.colors.empty(); });
    ofLevel("getColors", [](Level level, To to) { return copyStream(level.colors, to); });
    ofLevel("hasSkin", [](Level level, To) { return !level.skin.empty(); });
    ofLevel("getVerticesBoneWeights", [](Level level, To to) { return copyStream(level.skin, to, sizeof(float)); });
    ofLevel("hasTangent", [](Level level, To) { return !level.tangents.empty(); });
    ofLevel("getTangents", [](Level level, To to) { return copyStream(level.tangents, to); });

    engine.set(mesh, "characterMeshFlag", held->isAvatar);
    engine.set(mesh, "runTimeCookedCharacterMeshFlag", held->isAvatar);
    engine.set(mesh, "boneCount", held->bones.size());
    ofBone("boneName", &MeshBone::name);
    ofBone("parentBoneIndex", &MeshBone::parent);
    ofBone("boneBindPose", &MeshBone::bindPose);
    return mesh;
}

} // namespace standin
