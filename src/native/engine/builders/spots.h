// A map made of cells, which the engine keeps in the voxel library and hands to our side. First its types, then what
// stands where:
//
//     Spots& village = spots(world, 32, 12);
//     const int grass = village.solid("grass", {rgb(0x7fa650)});
//     village.fill(grass, {0, 0, 0}, {31, 0, 31});
//
// Cell (x, y, z) is one wide and has its middle there.
#pragma once
#include "native/engine/builders/world.h"
#include "native/voxel_core/pieces.h"
#include <functional>

namespace standin {

struct SpotLook {
    Color color = Color::white;
    const Resource* texture = nullptr;
    std::string shader = "Vorko/Scene/Voxel/Base";
    std::vector<std::pair<std::string, Color>> colors = {}; // that only this shader has
    bool seenThrough = false;
    bool operator==(const SpotLook&) const = default;
};
using SpotParts = std::vector<std::pair<MeshLevel, SpotLook>>;
struct SpotVariant {
    char subtype; // 0 for the usual one
    SpotParts parts;
};

class Spots {
public:
    Spots(World& world, int width, int height);
    ~Spots();
    Spots(const Spots&) = delete;

    // Cells of one solid type grow together.
    int solid(std::string name, const SpotLook& look);
    // Something that stands in a cell of its own, made to look north (along z).
    int piece(std::string name, CenterType kind, std::vector<SpotVariant> variants);
    // Something that joins its neighbours: a shape for each of its pieces, told on which sides it goes on.
    int joined(std::string name, CenterType kind, const std::function<SpotParts(int sides)>& shape);

    // Both corners belong to it.
    void fill(int type, stage::Int3 from, stage::Int3 to, SpotDirection direction = SpotDirection::NORTH,
              char subtype = 0);
    void put(int type, stage::Int3 at, SpotDirection direction = SpotDirection::NORTH, char subtype = 0) {
        fill(type, at, at, direction, subtype);
    }
    void clear(stage::Int3 from, stage::Int3 to) { fill(none, from, to); }
    static constexpr int none = -1; // the type of empty cells

    // Of all that was set, shown or not: whether cells hold only these types, and the first one that a ray meets.
    bool hold(std::initializer_list<int> types, stage::Int3 from, stage::Int3 to) const;
    std::optional<stage::Int3> meets(const stage::Ray& way) const;

    // Our side lets go of a map that it has built: what is set from then on comes as another map, beside what stands.
    void show();
    bool isBeingBuilt() const; // another map now would leave this one unfinished
    void release();

private:
    struct Mesh {
        std::string name;
        std::vector<std::pair<const Resource*, SpotLook>> parts;
    };
    struct Type {
        std::string name, kind; // as the library knows them
        eVoxelSpotDefinitionType definition;
        std::vector<Mesh> meshes;
    };
    const Resource* add(MeshLevel shape);
    int add(std::string name, CenterType kind, std::vector<Mesh> meshes);
    Mesh mesh(std::string name, SpotParts parts);
    void* api() const;
    voxel_core::Map newMap() const;
    voxel_core::Map map(); // made when it is first needed: its types stand then
    void tellTypes();

    World& m_world;
    const int m_width, m_height;
    std::vector<std::pair<int, const Resource*>> m_corners; // by number; all solid types have the same
    std::vector<Type> m_types;
    std::vector<void*> m_told; // its types, as objects of the engine
    voxel_core::Map m_map = nullptr, m_shown = nullptr, m_all = nullptr;
};

Spots& spots(World& world, int width, int height);

} // namespace standin
