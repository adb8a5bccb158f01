// What a glTF file holds, whether text (.gltf) or binary (.glb). Files come from outside: whatever they point to is
// checked here, and all of it is turned into our left-handed space. Left out are animations, shapes to blend, cameras
// and lights.
#pragma once
#include "stage/core/json.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/texture.h"
#include <optional>

namespace graphics {

struct GltfFile {
    struct Node {
        int number; // in the file
        int parent; // in the list below, before this one; -1 for none
        std::string name{};
        stage::Vector3 position{};
        stage::Quaternion rotation{};
        stage::Vector3 scale = stage::Vector3::one;
        stage::Asset<stage::Mesh> mesh{};
        std::vector<int> materials{}; // of the mesh's parts; -1 for none
        std::vector<int> bones{};     // in the list below; none for a mesh that does not bend
    };
    struct Material {
        std::string name;
        stage::Json extras; // whatever its maker has added
        stage::Color color; // as it looks
        int texture = -1;   // of the colour
        float metallic = 0, smoothness = 0;
        stage::Color emission; // as it looks
        bool seeThrough = false, twoSided = false;
        std::optional<float> cutoff{}; // below this opacity nothing is there
    };
    struct Texture {
        std::vector<std::string> names; // some files name the texture, some its picture
        stage::BytesView picture{};     // PNG or JPEG
        stage::Wrap wrap = stage::Wrap::repeat;
        stage::Filter filter = stage::Filter::trilinear;
    };

    std::vector<Node> nodes; // of the default scene, or else the first
    std::vector<Material> materials;
    std::vector<Texture> textures;
    std::optional<int> defaultScene;
    std::vector<stage::Json> sceneExtras; // of each scene; not present without any

    std::shared_ptr<const void> content; // where the pictures lie
};

// Other files that it needs lie in the folder. Whatever is wrong with it is an error.
GltfFile readGltf(const std::string& folder, stage::Bytes content);

} // namespace graphics
