// Where the particles of a shape start, and which way they go.
#pragma once
#include "stage/core/random.h"
#include "stage/effects/particle_modules.h"
#include "stage/scene/scene_object.h"
#include <optional>

namespace stage {

struct ParticleStart {
    Vector3 position, direction = Vector3::forward; // of length 1
    Color color = Color::white;
};

class ParticleSource {
public:
    // Of one particle: the time of its system, and its place among those that are emitted at once.
    struct Turn {
        float time = 0;
        int index = 0, count = 1;
    };
    // In the space of the system's object. None where the shape's texture is cut away.
    std::optional<ParticleStart> next(const ParticleShape& shape, const SceneObject& object, const Turn& turn,
                                      Random& random);
    void readTextureAnew() { m_texture = {}; }

private:
    std::optional<ParticleStart> onMesh(const ParticleShape& shape, const SceneObject& object, const Turn& turn,
                                        Random& random);
    Color textureAt(const ParticleShape& shape, Vector2 uv);

    struct Points {
        Asset<Mesh> mesh;
        std::uint32_t version = 0;
        int part = -1, uvChannel = 0;
        std::vector<Vector3> positions, normals;
        std::vector<Color> colors;
        std::vector<Vector2> uv;
        std::vector<std::uint32_t> indices; // three a triangle
        std::vector<BoneWeights> weights;
    } m_points; // of the last mesh
    // What `onMesh` needs of it.
    const Points& pointsOf(const Asset<Mesh>& mesh, const ParticleShape& shape);
    Asset<Texture> m_texture, m_pixels; // the last one, and a small copy to read from
};

} // namespace stage
