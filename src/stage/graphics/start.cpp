/*
 * Registers readers that turn asset files into materials, textures and compute shaders, adds the
 * built-in assets and pipeline settings, and hooks the drawing functions to three moments of the
 * app. The readers share one form: path and content go in, an asset comes out.
 */
#include "stage/graphics/start.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/builtin_textures.h"
#include "stage/graphics/compute.h"
#include "stage/graphics/head_text.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"

namespace stage {
namespace {

// A head without more: the shader, queue and keywords, then values as "_MainColor = 1 1 1 1" or "_MainTex = path".
AssetPointer readMaterial(const std::string& path, BytesView content) {
    auto material = std::make_shared<Material>();
    material->name = path.substr(path.rfind('/') + 1);
    std::string_view text = textOf(content), line;
    while (takeHeadLine(text, line)) {
        // take cuts the key off line, so whole keeps the full text for property lines, which are
        // split at '=' instead.
        const std::string_view whole = line, key = take(line, ' ');
        if (key == "shader") {
            material->setShader(Shader::find(line));
        } else if (key == "queue") {
            material->setQueue(parse<std::int32_t>(line));
        } else if (key == "keywords") {
            while (!line.empty()) material->setKeyword(take(line, ' '), true);
        } else {
            std::string_view value = whole;
            const PropertyId id = take(value, '=');
            // The first word decides: if it is no number, the entire value is the path of a
            // texture.
            if (!tryParse<float>(value.substr(0, value.find(' ')))) {
                material->set(id, loadAsset<Texture>(std::string(value)));
                continue;
            }
            std::vector<float> numbers;
            while (!value.empty()) numbers.push_back(parse<float>(take(value, ' ')));
            // The kind comes from the shader set so far, so the shader line must stand above
            // colours; without it, four numbers are stored as a plain vector.
            const ShaderProperty* property = material->shader() ? material->shader()->property(id) : nullptr;
            if (numbers.size() == 1) {
                material->set(id, numbers[0]);
            } else {
                // Missing numbers become 0 and those after the fourth are dropped: "1 0.5 0" gives
                // 1, 0.5, 0, 0, so a colour written with three numbers has alpha 0.
                numbers.resize(4);
                if (property && property->kind == PropertyKind::color)
                    material->set(id, Color{numbers[0], numbers[1], numbers[2], numbers[3]});
                else
                    material->set(id, Vector4{numbers[0], numbers[1], numbers[2], numbers[3]});
            }
        }
    }
    return material;
}

AssetPointer readTexture(const std::string& path, BytesView content) {
    // With smaller levels, which it keeps: surfaces far away do not flicker.
    auto texture = std::make_shared<Texture>(TextureDescription{.width = 2, .height = 2, .levels = 0});
    texture->name = path.substr(path.rfind('/') + 1);
    // An image that cannot be loaded gives a null asset.
    return loadImage(*texture, content) ? texture : nullptr;
}

} // namespace

void startGraphics(App& app) {
    addAssetKind(typeid(Material), {".material"}, readMaterial);
    addAssetKind(typeid(Texture), {".png", ".jpg", ".jpeg"}, readTexture);
    addAssetKind(typeid(ComputeShader), {".compute"}, [](const std::string& path, BytesView content) {
        return std::make_shared<ComputeShader>(path, textOf(content));
    });
    addBuiltinMeshes();
    addBuiltinTextures();
    addPipelineSettings();
    app.at(Moment::begun, beginStep);
    app.at(Moment::drawing, drawFrame);
    app.at(Moment::shown, RenderTarget::tidyPool);
}

} // namespace stage
