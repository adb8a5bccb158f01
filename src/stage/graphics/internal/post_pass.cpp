/*
 * Draws passes over whole pictures, and builds soft, wide versions of a picture from them.
 * drawPass() is the single step: one pass of a material, one source, one target, carried out
 * before it returns. softened() chains such steps through ever smaller temporary targets and back
 * up. The materials are shared and keep their values, so callers set what a pass needs right
 * before it.
 */
#include "stage/graphics/internal/post_pass.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <map>

namespace stage {

RenderTargetDescription smaller(const Texture& than, int times, PixelFormat format) {
    return {.width = std::max(1, than.width() / times),
            .height = std::max(1, than.height() / times),
            .format = format,
            .space = than.space()};
}

// Map entries do not move, so the reference stays good when other names are added.
const Asset<Material>& postMaterial(std::string_view name) {
    struct Kept {
        std::map<std::string, Asset<Material>, std::less<>> materials;
    };
    auto& materials = ofApp<Kept>().materials;
    auto found = materials.find(name);
    if (found == materials.end())
        found =
            materials.emplace(std::string(name), makeAsset<Material>(Shader::find("Post/" + std::string(name)))).first;
    return found->second;
}

void drawPass(const Asset<Material>& material, std::string_view pass, const Asset<Texture>& picture,
              const Asset<RenderTarget>& to, const TextureRegion& part) {
    PropertyBlock block;
    block.set("_MainTex", picture);
    CommandList list;
    // A negative width stands for the whole target, and no viewport is set.
    list.setTarget(to, Asset<Texture>(), part.level, part.slice);
    if (part.width >= 0) list.setViewport({float(part.x), float(part.y), float(part.width), float(part.height)});
    list.drawMesh(wholePictureMesh(), Matrix4(), material, 0, material->pass(pass), block);
    list.execute();
}

Scratch softened(const Asset<Texture>& picture, int levels, std::string_view firstPass,
                 const std::function<float(int level)>& spread) {
    // Needs at least one level, since the first is what it returns. From a width of 1280, three
    // levels are 640, 320 and 160 wide.
    const Asset<Material>& material = postMaterial("Colors");
    std::vector<Scratch> halves;
    for (int level = 0; level < levels; ++level) {
        halves.emplace_back(smaller(*picture, 2 << level));
        if (level == 0)
            drawPass(material, firstPass, picture, halves[0]);
        else
            drawPass(material, "halve", halves[level - 1], halves[level]);
    }
    // With three levels this runs for 1, then 0; the smallest has nothing below it to take over.
    for (int level = levels - 1; level-- > 0;) {
        // A second target, because the pass reads this level while it writes. The move below swaps
        // the two, and the old one is given back at the end of the round.
        Scratch joined(halves[level]->description());
        material->set("_Spread", spread(level));
        material->set("_BloomTex", Asset<Texture>(halves[level + 1]));
        drawPass(material, "spread", halves[level], joined);
        halves[level] = std::move(joined);
    }
    return std::move(halves.front());
}

} // namespace stage
