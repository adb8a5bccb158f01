// Scenery that is drawn as few large meshes in place of many things, for tests and demo worlds. The engine merges it,
// or asks our side to do so and keeps what comes of it for the next visit.
#pragma once
#include "native/engine/builders/world.h"
#include <set>

namespace standin {

// What our side has merged.
struct BakedScenery {
    Bytes data;
    std::vector<int> textures;
    std::vector<sGuid> sources; // nothing else was merged
};

namespace merging {

inline const MaterialParameter* find(const Thing& thing, const std::string& name) {
    for (const MaterialParameter& parameter : thing.material().parameters)
        if (parameter.name == name) return &parameter;
    return nullptr;
}

// Of basic shapes, with one number for each source in the third place of a vertex' texture coordinates.
struct Vertices {
    std::vector<float> positions, uvs, normals, parts;
    std::vector<int> colors, indices;

    void add(const sMirelRenderApiCallbacks& our, void* api, const Thing& thing, int part) {
        const auto shape = ePrimitiveShape(std::stoi(thing.get("shape")));
        int count = 0, indexCount = 0;
        our.getMeshInfoFromPrimitive(api, shape, &count, &indexCount);
        std::vector<Vector3> places(count), facing(count);
        std::vector<Vector2> spots(count);
        std::vector<int> corners(indexCount);
        our.getMeshDataFromPrimitive(api, shape, places.data(), facing.data(), spots.data(), corners.data());

        const auto [place, turn] = thing.pose();
        const Vector3 size = thing.size();
        const MaterialParameter* const space = find(thing, "_UVSpaceType");
        const bool ofItsSize = space && space->value.as<float>() == 1; // a picture for each unit of the thing
        const int first = int(parts.size());
        for (int i = 0; i < count; ++i) {
            const Vector3 at = place + turn * (places[i] * size);
            const Vector3 normal = normalized(turn * (facing[i] / size));
            if (ofItsSize) spots[i] = spotOn(facing[i], (places[i] + Vector3::one / 2) * size);
            positions.insert(positions.end(), {at.x, at.y, at.z});
            normals.insert(normals.end(), {normal.x, normal.y, normal.z});
            uvs.insert(uvs.end(), {spots[i].x, spots[i].y});
            parts.push_back(float(part));
            colors.push_back(-1); // white
        }
        if (size.x * size.y * size.z < 0) std::ranges::reverse(corners); // or they would look inwards
        for (const int corner : corners) indices.push_back(first + corner);
    }

private:
    // Upright on each side.
    static Vector2 spotOn(Vector3 side, Vector3 at) {
        const auto sign = [](float number) { return number > 0 ? 1.f : number < 0 ? -1.f : 0.f; };
        const float x = std::abs(side.x), y = std::abs(side.y), z = std::abs(side.z);
        return z >= std::max(x, y) ? Vector2{-sign(side.z) * at.x, at.y}
               : x >= y            ? Vector2{sign(side.x) * at.z, at.y}
                                   : Vector2{sign(side.y) * at.x, at.z};
    }
};

inline std::set<std::pair<std::string, eMaterialParamType>> parametersOf(const std::vector<const Thing*>& things) {
    std::set<std::pair<std::string, eMaterialParamType>> all;
    for (const Thing* const thing : things)
        for (const auto& [name, type, value] : thing->material().parameters) all.emplace(name, type);
    return all;
}

} // namespace merging

// Each answers what undoes it.
using Undo = std::function<void()>;

// Basic shapes that look alike but for their numbers, colours and textures; what they do not name is 0.
inline Undo mergeByEngine(Control& engine, const std::vector<const Thing*>& things) {
    void* const api = renderApi(engine);
    const sMirelRenderApiCallbacks& our = engine.callbacks().sMirelRenderApi;
    const int count = int(things.size());
    std::vector<int> ids;
    merging::Vertices all;
    for (const Thing* const thing : things) {
        all.add(our, api, *thing, int(ids.size()));
        ids.push_back(thing->id());
    }
    const int batch = our.createStaticBatchMeshObject(api, count, ids.data(), 1);
    our.updateStaticBatchBakeMesh(api, batch, int(all.parts.size()), all.positions.data(), all.uvs.data(),
                                  all.normals.data(), all.colors.data(), all.parts.data(), int(all.indices.size()),
                                  all.indices.data(), true, 0, 0, 0);
    for (const auto& [name, type] : merging::parametersOf(things)) {
        std::vector<float> numbers;
        std::vector<int> textures;
        for (const Thing* const thing : things) {
            const MaterialParameter* const own = merging::find(*thing, name);
            const Function* const asked = own ? own->value.function() : nullptr;
            const Value value = asked ? (*asked)({}) : own ? own->value : Value();
            if (type == eMaterialParamType::kTexture) {
                textures.push_back(own ? value.as<int>() : -1);
            } else if (type == eMaterialParamType::kFloat) {
                // Its own size is in the vertices already.
                const float number = value.as<float>();
                numbers.push_back(name == "_UVSpaceType" && number == 1 ? 0 : number);
            } else {
                const sColor color = value.as<sColor>();
                const Color linear = toLinear(Color{color.r, color.g, color.b, color.a});
                numbers.insert(numbers.end(), {linear.r, linear.g, linear.b, linear.a});
            }
        }
        if (textures.empty())
            our.setStaticBatchBakeParams(api, batch, 0, count, name.c_str(), numbers.data(),
                                         int(numbers.size()) / count);
        else
            our.setStaticBatchBakeTextures(api, batch, 0, count, name.c_str(), textures.data());
    }
    return [=, &our] { our.unpackStaticBatchMesh(api, batch); };
}

// Any things. Our side merges those that it can, under an id that no other scenery has.
// Things stay as they are when it is only to be kept for the next visit.
inline Undo mergeByUs(Control& engine, sGuid space, const std::vector<const Thing*>& things, BakedScenery& kept,
                      bool onlyKept = false) {
    void* const api = renderApi(engine);
    const sMirelRenderApiCallbacks& our = engine.callbacks().sMirelRenderApi;
    engine.set(nullptr, "setStaticBatchBakeData", [&kept](const Arguments& arguments) -> Value {
        const auto bytes = arguments[0].as<const unsigned char*>();
        kept.data.assign(bytes, bytes + arguments[1].as<unsigned>());
        const auto ids = arguments[3].as<const sGuid*>();
        kept.sources.assign(ids, ids + arguments[4].as<int>());
        const auto textures = arguments[5].as<const int*>();
        kept.textures.assign(textures, textures + arguments[6].as<int>());
        return {};
    });
    void* const list = engine.create(kType_sBatchPrepareObject);
    const auto at = [&things](const Arguments& index) { return things.at(index[0].as<std::size_t>()); };
    engine.set(list, "meshEntitiesNum", things.size());
    engine.set(list, "getMeshPlatformId", [at](const Arguments& index) { return at(index)->id(); });
    engine.set(list, "meshEntityId", [at](const Arguments& index) { return at(index)->guid(); });
    engine.set(list, "getEntityMaterialParamSet", [at](const Arguments& index) { return at(index)->materialSet(); });
    our.startBatch(api, space, list, onlyKept);
    engine.destroy(list);
    return [=, &our] { our.revertBatch(api, space); };
}

// What was merged at an earlier visit, in place of its sources. The same textures have to be there, under the same ids.
inline Undo rebuild(Control& engine, sGuid space, BakedScenery kept) {
    void* const api = renderApi(engine);
    const sMirelRenderApiCallbacks& our = engine.callbacks().sMirelRenderApi;
    our.startBatchByBuffer(api, space, kept.data.data(), int(kept.data.size()), kept.textures.data(),
                           int(kept.textures.size()));
    return [=, &our] { our.revertBatch(api, space); };
}

} // namespace standin
