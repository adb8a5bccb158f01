/*
 * Registers what the UI loads, then ties its work to moments of the app's frame and its overlays
 * to the pipeline. Fonts, built-in sprites and image files become known before any of these hooks
 * are added.
 */
#include "stage/ui/start.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_frame.h"
#include "stage/ui/debug_gui.h"
#include "stage/ui/font.h"
#include "stage/ui/sprite.h"
#include "stage/ui/standard_sprites.h"

namespace stage {

namespace {

// A picture as a whole.
AssetPointer readSprite(const std::string& path, BytesView content) {
    const auto texture = makeAsset<Texture>(TextureDescription{.width = 2, .height = 2, .levels = 0});
    texture->name = path.substr(path.rfind('/') + 1);
    texture->wrap = Wrap::clamp; // or its edges would show those on the other side
    // Content that cannot be decoded gives no sprite at all.
    if (!loadImage(*texture, content)) return nullptr;
    // Must come after loading, because the sprite takes its rectangle from the size the texture
    // has now.
    const auto sprite = std::make_shared<Sprite>(texture);
    sprite->name = texture->name;
    return sprite;
}

} // namespace

void startUi(App& app) {
    addFonts();
    addStandardSprites();
    addAssetKind(typeid(Sprite), {".png", ".jpg", ".jpeg"}, readSprite);
    app.at(Moment::begun, fitCanvases);
    app.at(Moment::layout, prepareCanvases);
    app.at(Moment::shown, drawPhone);
    pipelineHooks().drawOverlays.add(drawOverlays);
    pipelineHooks().drawOverlays.add([](CommandList& list) { debugGui().draw(list); });
}

} // namespace stage
