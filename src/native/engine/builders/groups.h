// Groups of many things of one mesh, for tests and demo worlds.
#pragma once
#include "native/engine/builders/material.h"
#include "stage/core/cluster_tree.h"

namespace standin {

// One of them: where it stands, how far it is turned, how large it is.
struct Copy {
    stage::Vector3 place;
    float turn = 0; // degrees about the upright axis
    stage::Vector3 size = stage::Vector3::one;
    stage::Color color = stage::Color::white;
};

// Shows them with what the material's numbers and textures say, and answers the group's id. The radius is that of the
// mesh, and each of its levels of detail reaches as far as said.
inline int showGroup(Control& engine, int mesh, float radius, const Material& look, const std::vector<Copy>& copies,
                     const std::vector<float>& reach) {
    constexpr int most = 16; // in a cluster
    constexpr float far = 1e9f;
    const auto reachOf = [&](std::size_t level) { return level < reach.size() ? reach[level] : far; };
    void* const api = renderApi(engine);
    const sMirelRenderApiCallbacks& our = engine.callbacks().sMirelRenderApi;
    void* const material = createMaterial(engine, look);
    const int id = our.createStaticMeshInstance(api, -1, mesh, material, most, true,
                                                {reachOf(0), reachOf(1), reachOf(2), reachOf(3)});

    std::vector<stage::ClusterItem> items;
    for (const auto& [place, turn, size, color] : copies) {
        const float half = turn * stage::degree / 2;
        our.addStaticMeshInstanceData(api, id, int(items.size()), {place.x, place.y, place.z},
                                      {0, std::sin(half), 0, std::cos(half)}, {size.x, size.y, size.z});
        items.push_back({place, {place, max(size, -size) * radius}}); // mirrored ones have a negative size
    }
    stage::ClusterTree tree = stage::clusterTree(items, most);
    std::vector<stage::Matrix4> places;
    for (const int i : tree.order)
        places.push_back(
            stage::Matrix4::trs(copies[i].place, stage::Quaternion::euler(0, copies[i].turn, 0), copies[i].size));
    our.setInstanceClusterTree(api, id, &tree.nodes[0].firstThing, tree.order.data(), places[0].at,
                               int(tree.nodes.size()), int(places.size()), tree.bottomLevelStart, tree.leafLevelStart,
                               most);
    for (const stage::ClusterNode& cluster : tree.clusters()) {
        std::vector<stage::Color> colors; // linear, as in all lists
        for (int i = cluster.firstThing; i <= cluster.lastThing; ++i)
            colors.push_back(toLinear(copies[tree.order[i]].color));
        const int count = int(colors.size());
        our.setInstancingMaterialParamVectors(api, id, cluster.firstThing, "_MainColor", count, &colors[0].r);
        for (const auto& [name, type, value] : look.parameters)
            if (type == eMaterialParamType::kFloat) {
                std::vector<float> same(count, value.as<float>());
                our.setInstancingMaterialParamFloats(api, id, cluster.firstThing, name.c_str(), count, same.data());
            }
    }
    for (const auto& [name, type, value] : look.parameters)
        if (type == eMaterialParamType::kTexture) {
            const auto answer = value.function();
            our.setInstancingMaterialTexture(api, id, (answer ? (*answer)({}) : value).as<int>(), name.c_str(),
                                             look.shader.c_str());
        }
    engine.destroy(material);
    return id;
}

} // namespace standin
