/*
 * Turns renderers, their materials and lights into the plain records that a bake works with. The
 * base class looks properties up by lists of names, first in a renderer's block or else in its
 * material, and replaces numbers that are not finite. GameSceneExtractor lets the base class do
 * its reading first, then corrects the result for terrain, grass and materials that lay out their
 * textures themselves. Output parameters count only when the method answers true. Colours leave
 * here linear and without alpha.
 */
#include "graphics/path_tracing/scene_extractor.h"
#include "stage/graphics/command_list.h"
#include "stage/scene/resources.h"
#include "stage/scene/scene_object.h"

namespace PathTracing {
namespace {

using stage::Asset;
using stage::Color;
using stage::LightType;
using stage::MeshRenderer;
using stage::Texture;
using stage::Vector3;
using Names = SceneExtractor::Names;

// Reads from one place, never from both. A filled block that has none of the names gives
// `standard`, even if the material would have a value. From the material the first name it has
// decides, and its value is returned as it is, zero or null included, so callers must still check
// the result. The material must not be null when the block is empty.
template <class T> T look(const MeshRenderer& renderer, const Names& names, const T& standard, auto read, auto counts) {
    if (!renderer.block().empty()) {
        for (const std::string& name : names)
            if (const T value = read(renderer.block(), name); counts(value)) return value;
        return standard;
    }
    const std::string* name = SceneExtractor::FindProperty(*renderer.sharedMaterial(), names);
    return name ? read(*renderer.sharedMaterial(), *name) : standard;
}

// Games choose these numbers, and some are none: one would spoil the light of all that it reaches.
float finiteOr(float value, float standard) { return std::isfinite(value) ? value : standard; }
// One channel that is NaN or infinite makes the sum so, and then the whole colour is replaced, not
// just that channel.
Color finiteOr(const Color& value, const Color& standard) { return std::isfinite(value.sum()) ? value : standard; }

Vector3 linear(const Color& color) { return MathUtil::ToVector3(toLinear(color)); }

ExtractedMaterial::Texture extracted(const Asset<Texture>& texture) {
    return texture ? std::make_shared<ExtractedTexture>(ExtractedTexture{.texture = texture}) : nullptr;
}

// None for what cameras draw.
Asset<Texture> pictureOf(const stage::PropertyBlock& from, stage::PropertyId id) {
    const Asset<Texture> texture = from.texture(id);
    const bool flat = texture && texture->kind() == stage::TextureKind::flat && !texture.as<stage::RenderTarget>();
    return flat ? texture : nullptr;
}

// Terrain mixes eight textures. A vertex holds how much there is of the first four as its colour, and of the others as
// its coordinates.
Vector3 terrainColor(const stage::Material& material, const stage::Mesh& mesh) {
    // Each texture is drawn into its own square of 8 by 8 pixels, side by side in a strip 64 wide,
    // and the mean of that square stands for the texture.
    constexpr int layers = 8, side = 8;
    const auto fromAfar = stage::makeAsset<stage::RenderTarget>(layers * side, side);
    stage::CommandList commands;
    for (int i = 0; i < layers; ++i) {
        const Asset<Texture> texture = material.texture("_Tex" + std::to_string(i));
        commands.blit(texture ? texture : Texture::white(), fromAfar, {}, 0,
                      {.x = i * side, .width = side, .height = side});
    }
    commands.execute();
    const std::vector<Color> pixels = stage::copyOf(fromAfar)->pixels();
    Vector3 colors[layers], sum;
    // The pixels lie row by row, so the index divided by 8, modulo 8, gives the square: pixel 75
    // is column 11 of the second row, and 75 / 8 = 9 leaves 1, the second texture. They are made
    // linear before they are averaged, since encoded values do not add up as light does.
    for (std::size_t i = 0; i < pixels.size(); ++i) colors[i / side % layers] += linear(pixels[i]) / float(side * side);

    float all = 0;
    // Takes a vertex apart into its floats, each being the share of the texture at `first` plus
    // its place. The result is the mean over all shares: 3 of the first texture and 1 of the
    // second give three quarters of one and a quarter of the other. Without any shares it is
    // white.
    const auto add = [&]<class Vertex>(const std::vector<Vertex>& vertices, int first) {
        for (const Vertex& vertex : vertices) {
            const auto parts = std::bit_cast<std::array<float, sizeof(Vertex) / sizeof(float)>>(vertex);
            for (std::size_t i = 0; i < parts.size(); ++i) {
                sum += colors[first + i] * parts[i];
                all += parts[i];
            }
        }
    };
    add(mesh.colors(), 0);
    add(mesh.uv(0), 4);
    add(mesh.uv(1), 6);
    return all > 0 ? sum / all : Vector3::one;
}

// Reads what the things of games are drawn with as their shader does: a zero counts, and textures lie where it lays
// them.
class GameSceneExtractor : public SceneExtractor {
public:
    // Added at the end, so the usual names still win where a material has both.
    GameSceneExtractor() {
        albedoNames.push_back("_MainColor");
        glossnessNames.push_back("_Smoothness");
    }

    // Glass and leaves let light through.
    bool ExtractRenderer(const stage::Ref<MeshRenderer>& renderer, stage::Ref<MeshRenderer>& out,
                         Asset<stage::Mesh>& mesh, std::string& meshName) const override {
        const Asset<stage::Material> look = renderer->sharedMaterial();
        const bool solid = look && look->queue() <= stage::lastOpaqueQueue && !look->keyword("_ALPHATEST_ON");
        return solid && SceneExtractor::ExtractRenderer(renderer, out, mesh, meshName);
    }

    std::optional<ExtractedMaterial> ExtractMaterial(const MeshRenderer& renderer) const override {
        auto material = SceneExtractor::ExtractMaterial(renderer);
        if (!material) return material;
        const Asset<stage::Material> from = renderer.sharedMaterial();
        if (from->has("_GrassColor"))
            material->albedo = material->albedo * linear(finiteOr(from->color("_GrassColor"), Color::white));
        // The colours of these vertices are shares of textures and no tint. If the mesh cannot be
        // read, the albedo found so far stays.
        if (from->has("_Tex0")) {
            const auto holder = renderer.object()->component<stage::MeshHolder>();
            const Asset<stage::Mesh> mesh = holder ? holder->sharedMesh() : nullptr;
            if (mesh && mesh->readable()) material->albedo = terrainColor(*from, *mesh);
            material->shaderID = Untinted;
        }
        if (from->has("_PreSkinnedPositionTex")) material->shaderID = Untinted; // a part of a person
        // Must come after the plain assignments above, which would wipe this flag out.
        if (from->pass("lit") < 0 || !from->passOn("lit")) material->shaderID |= Unseen;

        const stage::PropertyBlock& block = renderer.block();
        // Chooses for each property by itself: the block if it sets that one, or else the
        // material. This differs from look(), where a filled block hides the whole material and a
        // zero in it is passed over.
        const auto source = [&](stage::PropertyId id) -> const stage::PropertyBlock& {
            return block.own(id).slots.empty() ? *from : block;
        };
        const auto value = [&](stage::PropertyId id) { return source(id).vector(id); };
        const auto number = [&](stage::PropertyId id, float standard) { return finiteOr(value(id).x, standard); };
        if (from->has("_VertexColor") && number("_VertexColor", 1) == 0) material->shaderID |= Untinted;
        // Other materials keep what the base class read, along with the flags set so far.
        if (!from->has("_UVSpaceType")) return material;

        const auto color = [&](stage::PropertyId id, const Color& standard) {
            return linear(finiteOr(source(id).color(id), standard));
        };
        const Asset<Texture> picture = pictureOf(block.ownTexture("_MainTex") ? block : *from, "_MainTex");
        const float ownGlow = number("_EmissionStrength", 0);
        material->albedoTex = extracted(picture ? picture : Texture::white());
        // Replaces the albedo from above, tints included, and has to be set before the emission,
        // which adds a part of it: an albedo of 0.5 with a strength of 2 adds 1.
        material->albedo = color("_MainColor", Color::white);
        material->emission =
            color("_EmissionColor", Color::black) * number("_EmissionIntensity", 1) + material->albedo * ownGlow;
        material->metallic = number("_Metallic", 0);
        material->glossness = number("_Smoothness", 0);

        const stage::Vector4 offsets = value("_UVOffsets"), params = value("_UVParams"), part = value("_MainTex_ST"),
                             size = value("_ObjectScale");
        // The texture's own scale and shift are worked into the offset: an offset of 0.5 with
        // scale 2 and shift 0.25 gives 1.25. The last two places carry the kinds of layout and
        // scale instead.
        material->uvTileOffset = {offsets.x * part.x + part.z, offsets.y * part.y + part.w, value("_UVSpaceType").x,
                                  value("_PrimitiveScaleType").x};
        material->uvCustomParam = {params.x * part.x, params.y * part.y, params.z, params.w};
        material->customData = {size.x, size.y, size.z, ownGlow};
        material->shaderID |= WornAsInGames | (value("_Cull").x == 0 ? TwoSided : 0);
        return material;
    }
};

} // namespace

// The answer points into `names` and holds no longer than that list does.
const std::string* SceneExtractor::FindProperty(const stage::Material& material, const Names& names) {
    for (const std::string& name : names)
        if (material.has(name)) return &name;
    return nullptr;
}

Asset<Texture> SceneExtractor::GetTexture(const MeshRenderer& renderer, const Names& names,
                                          const Asset<Texture>& standard) {
    const auto found = look<Asset<Texture>>(
        renderer, names, standard, [](auto& from, auto& name) { return pictureOf(from, name); },
        [](auto& texture) { return bool(texture); });
    // A material may have the name but no texture under it, or one that cameras draw; look() then
    // returns null. `standard` may be null as well.
    return found ? found : standard;
}
// In a block a zero reads as not set, in a material it is meant: with a standard of 1, a block's 0
// gives 1 and a material's 0 stays 0. A NaN ends the search and becomes the standard.
float SceneExtractor::GetFloat(const MeshRenderer& renderer, const Names& names, float standard) {
    const float found = look(
        renderer, names, standard, [](auto& from, auto& name) { return from.number(name); },
        [](float value) { return value != 0; });
    return finiteOr(found, standard);
}
// Only a colour equal to Color::clear is passed over in a block, so an opaque black there still
// counts.
Color SceneExtractor::GetColor(const MeshRenderer& renderer, const Names& names, const Color& standard) {
    const Color found = look(
        renderer, names, standard, [](auto& from, auto& name) { return from.color(name); },
        [](const Color& value) { return !(value == Color::clear); });
    return finiteOr(found, standard);
}

bool SceneExtractor::ExtractRenderer(const stage::Ref<MeshRenderer>& renderer, stage::Ref<MeshRenderer>& out,
                                     Asset<stage::Mesh>& mesh, std::string& meshName) const {
    const auto holder = renderer->object()->component<stage::MeshHolder>();
    // Each bit of the mask stands for a layer: 5 lets layers 0 and 2 through, and the default of 1
    // just layer 0. Whether the renderer is enabled is left to the caller.
    if (!(layerMask >> renderer->object()->layer & 1) || !renderer->sharedMaterial() || !holder ||
        !holder->sharedMesh())
        return false;
    out = renderer;
    mesh = holder->sharedMesh();
    meshName = mesh->name;
    return true;
}

std::optional<ExtractedMaterial> SceneExtractor::ExtractMaterial(const MeshRenderer& renderer) const {
    if (!renderer.sharedMaterial()) return {};
    ExtractedMaterial material;
    material.albedoTex = extracted(GetTexture(renderer, albedoTextureNames, Texture::white()));
    material.metallicGlossTex = extracted(GetTexture(renderer, metallicGlossTextureNames, Texture::black()));
    material.normalTex = extracted(GetTexture(renderer, normalTextureNames, {}));
    material.emissionTex = extracted(GetTexture(renderer, emissionTextureNames, {}));
    material.albedo = linear(GetColor(renderer, albedoNames, Color::white));
    // Reads material.albedo, which must be set by now.
    material.emission =
        linear(GetColor(renderer, emissionNames, Color::black)) * GetFloat(renderer, emissionIntensityNames, 1) +
        material.albedo * GetFloat(renderer, albedoEmissionStrengthNames, 0);
    material.metallic = GetFloat(renderer, metallicNames, 0);
    material.glossness = GetFloat(renderer, glossnessNames, 0.5f);
    return material;
}

bool SceneExtractor::ExtractLight(const stage::Light& light, LightData& data, float defaultLightSource) const {
    using BakeType = stage::LightAdditionalData::BakeType;
    const auto more = light.object()->component<stage::LightAdditionalData>();
    // A light without the additional data is left out, too. `data` is untouched in these cases.
    if (!light.enabled() || !more || more->bakeType == BakeType::realtime) return false;
    const stage::SceneObject& object = *light.object();
    data.color = linear(light.color) * light.intensity;
    data.position = object.position();
    data.direction = object.forward();
    data.attenuation = light.range;
    data.setMixed(more->bakeType == BakeType::mixed);
    data.setCustomFalloff(!more->useInverseSquareFallOff);
    // With the 0 in first place, std::max turns a NaN into 0 as well.
    data.falloffExponent = std::max(0.f, more->falloffExponent);
    switch (light.type) {
    case LightType::directional:
        data.setType(LightBakeType::Directional);
        data.dimension.z = 0.0046748472f; // as wide as the sun is seen
        break;
    case LightType::spot: {
        const float outer = std::cos(stage::halfCone(light.spotAngle));
        // The kernels get a scale and an offset that turn the cosine of an angle into brightness:
        // 0 at the outer edge, 1 at the inner one. With cosines of 0.5 and 0.75 the edge is 0.25,
        // the scale 4 and the offset -2, so 0.5 * 4 - 2 = 0 and 0.75 * 4 - 2 = 1. The lower bound
        // prevents a division by zero when both angles are equal.
        const float edge = std::max(0.001f, std::cos(stage::halfCone(light.innerSpotAngle)) - outer);
        data.dimension = {1 / edge, -outer / edge, defaultLightSource};
        data.sourceRadius = std::max(0.f, more->sourceRadius);
        data.setType(LightBakeType::Spot);
        break;
    }
    case LightType::point:
        data.dimension.z = defaultLightSource;
        data.sourceRadius = std::max(0.f, more->sourceRadius);
        data.setType(LightBakeType::Point);
        break;
    case LightType::area:
        // The two sides in full length, turned with the object.
        data.dPdu = object.right() * light.areaSize.x;
        data.dPdv = object.up() * light.areaSize.y;
        data.setType(LightBakeType::Rect);
    }
    return true;
}

// SceneManager::ForView loads the extractor by this name when it is given none, so this has to run
// before.
void addSceneExtractor() {
    stage::addAsset(typeid(SceneExtractor), "Settings/SceneExtractor",
                    [] { return std::make_shared<GameSceneExtractor>(); });
}

} // namespace PathTracing
