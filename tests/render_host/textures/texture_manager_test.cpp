/*
 * Follows textures from the engine into the shared texture arrays and back. createTexture brings a
 * picture in, AddTexture or addTextureToTextureArray gives it a slice and a part of that slice,
 * and the texture's uvOffsetScale tells where it lies. The array has two slices of 64 by 64: a
 * texture of 64 needs a whole slice, while textures of 32 share one. Colours are read back by
 * drawing on the device, because the host need not keep pixels for the processor. The last test
 * packs several textures into one.
 */
#include "graphics/start.h"
#include "native/engine/builders/texture.h"
#include "render_host/start.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "settings/setting.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/start.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"

using namespace stage;
using namespace graphics;
using namespace render_host;

namespace {

constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1};

class TextureArrays : public AppTest {
protected:
    TextureArrays() {
        startGraphics(app);
        render_host::startRenderHost(app);
        startPresentation(app);
        // Ties the array to a shader and a property, by which the callbacks and CanAddTexture find
        // it.
        manager.RegisterShaderTextureArrayKey("Shader", "_Tex", key);
    }

    // Of one colour, as the engine sends it.
    VRPTexture& texture(int id, int side, const Color& color) {
        // One colour stands for a block of 4 by 4 pixels, so a side of 64 takes 16 * 16 = 256
        // colours.
        const std::vector<Color> colors(std::size_t(side / 4) * (side / 4), color);
        // Sending an id that is already known replaces its picture, which the tests below use for
        // changes of size and colour. The reference returned is to the host's own entry.
        call.createTexture(api, standin::createTexture(engine, standin::painted(unsigned(side / 4), colors, true)), id);
        return *textures.findAvatarTexture(id);
    }
    static Color colorOf(const Asset<Texture>& texture) {
        // The texture may be compressed or live on the device alone, so it is drawn into a small
        // target that can be read.
        const auto target = makeAsset<RenderTarget>(2, 2);
        CommandList list;
        list.blit(texture, target);
        list.execute();
        return copyOf(target)->pixel(0, 0);
    }
    // Of a part of the array, as wide as it is high.
    Color colorAt(int slice, int x, int side) const {
        const auto copied = makeAsset<Texture>(
            TextureDescription{.width = side, .height = side, .format = TextureFormat::ASTC_4}, CpuCopy::drop);
        CommandList list;
        list.copy(manager.GetTextureArray(key), {x, 0, side, side, 0, slice}, copied);
        list.execute();
        return colorOf(copied);
    }

    TestEngine engine;
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    void* const api = nullptr;
    LogRecorder log;
    TextureManager& manager = TextureManager::Instance();
    render_host::PlatformTextureContainer& textures = render_host::PlatformTextureContainer::Instance();
    const TextureArrayKey description{64, 64, TextureFormat::ASTC_4, false, "Test"};
    // Members are initialised in the order they are declared, so this one must stay below manager
    // and description, from which it is made. The 2 is the number of slices.
    const TextureManager::Key key = manager.RegisterTextureKey(description, 2);
};

TEST_F(TextureArrays, GiveEachTextureAPlace) {
    // Registering the same description again returns the first key, and the 9 does not enlarge the
    // array: it is full after two slices below.
    EXPECT_EQ(manager.RegisterTextureKey(description, 9), key) << "as large as it was made";
    TextureArrayKey smaller = description;
    smaller.width = smaller.height = 32;
    EXPECT_EQ(manager.GetTextureArrayKey(smaller), key) << "they fit in";

    VRPTexture &whole = texture(1, 64, red), &first = texture(2, 32, green), &second = texture(3, 32, blue),
               &late = texture(4, 64, red);
    for (VRPTexture* each : {&whole, &first, &second}) {
        EXPECT_TRUE(manager.CanAddTexture(*each, "Shader", "_Tex"));
        manager.AddTexture(*each, "Shader", "_Tex");
    }
    EXPECT_EQ(whole.textureArrayIndex, 0);
    EXPECT_EQ(whole.uvOffsetScale, (Vector4{0, 0, 1, 0}));
    EXPECT_EQ(first.textureArrayIndex, 1);
    EXPECT_EQ(first.uvOffsetScale, (Vector4{0, 0, 0.5f, 6}));
    // The second small texture shares slice 1 with the first and begins at 32 / 64 = 0.5. The
    // third number is its share of the side, again 0.5.
    EXPECT_EQ(second.textureArrayIndex, 1);
    EXPECT_EQ(second.uvOffsetScale, (Vector4{0.5f, 0, 0.5f, 6}));

    EXPECT_FALSE(manager.CanAddTexture(late, "Shader", "_Tex"));
    EXPECT_EQ(manager.AddTexture(late, key), -1) << "it is full";
    // Only the first small texture leaves. The second still holds its part of slice 1, and a
    // texture of 64 needs a slice with nothing in it.
    manager.RemoveTexture(first);
    EXPECT_EQ(manager.AddTexture(late, key), -1) << "half a slice is free";
    call.releaseTexture(api, 1);
    EXPECT_EQ(manager.AddTexture(late, key), 0);
    // With the last small texture gone slice 1 is empty, and can be given away whole.
    call.releaseTexture(api, 3);
    EXPECT_EQ(manager.AddTexture(texture(6, 64, blue), key), 1) << "nothing is left in the other";

    VRPTexture& wide = texture(5, 32, red);
    wide.description.height = 16;
    EXPECT_EQ(manager.AddTexture(wide, key), -1) << "it would run over its neighbours";
}

TEST_F(TextureArrays, GiveTheirTexturesBackToWhoeverShowsThem) {
    for (const auto& [id, side, color] : {std::tuple{1, 64, red}, {2, 32, green}, {3, 32, blue}}) {
        texture(id, side, color);
        EXPECT_GE(call.addTextureToTextureArray(api, id, side, "_Tex", "Shader"), 0);
        EXPECT_FALSE(textures.findAvatarTexture(id)->texture) << "only the array has its pixels";
        EXPECT_EQ(colorOf(textures.findTexture(id)), color);
    }
    // A new picture of the same size takes the place of the old one.
    const VRPTexture& second = texture(3, 32, red);
    // The new picture has to lie where the old one did: in the same slice, 32 pixels from its left
    // edge.
    EXPECT_EQ(colorAt(second.textureArrayIndex, 32, 32), red);
    // Neither an unknown texture nor a shader without a registered key gets a place.
    EXPECT_EQ(call.addTextureToTextureArray(api, 9, 64, "_Tex", "Shader"), -1);
    EXPECT_EQ(call.addTextureToTextureArray(api, 1, 64, "_Tex", "Another"), -1);
}

// Merged things know their pictures by their places.
TEST_F(TextureArrays, GiveNoPlaceToAnotherThatMayStillBeShown) {
    const auto add = [&](int id, int side, const Color& color) {
        texture(id, side, color);
        return call.addTextureToTextureArray(api, id, side, "_Tex", "Shader");
    };
    const int first = add(1, 64, red);
    // There are only slices 0 and 1, so 1 - first is the other one. The old place keeps its red
    // pixels, for something merged may still show them.
    EXPECT_EQ(add(1, 32, green), 1 - first) << "it is smaller now";
    EXPECT_EQ(colorAt(first, 0, 64), red);
    // The texture of id 1 now holds one slice by its former size and part of the other by its
    // present one, so no whole slice is left.
    EXPECT_EQ(add(2, 64, blue), -1);
    EXPECT_EQ(add(1, 64, blue), first);
    EXPECT_EQ(colorAt(first, 0, 64), blue) << "what has its former size again is shown at its former place";
    // Releasing the texture gives up its former places as well, so the whole slice can go to
    // another.
    call.releaseTexture(api, 1);
    EXPECT_EQ(add(2, 64, green), first);
}

TEST_F(TextureArrays, TexturesArePackedIntoOne) {
    texture(1, 64, red), texture(2, 32, green), texture(3, 32, blue);
    // Taken before the packing, so that the checks below show the same asset being changed and not
    // replaced.
    const auto shown = textures.findTexture(1);
    int sources[] = {2, 3, 77};
    // Places and sizes are fractions of the result. At 16 pixels, texture 2 fills 0 to 7 both ways
    // and texture 3 fills 8 to 15, so (12, 3) is covered by neither and stays black. Source 77
    // does not exist and is skipped, though it claims the whole picture.
    float x[] = {0, 0.5f, 0}, y[] = {0, 0.5f, 0}, half[] = {0.5f, 0.5f, 1};
    call.packTexture(api, 1, sources, x, y, half, half, 3, 16);
    EXPECT_FALSE(shown->readable()) << "players need it on the device alone";
    // With this off the packed texture keeps a copy for the processor, without which pixel() could
    // not be used below.
    settings::setting().OnlyPlayer = false;
    call.packTexture(api, 1, sources, x, y, half, half, 3, 16);
    ASSERT_EQ(shown->width(), 16) << "whoever shows it sees the new picture";
    EXPECT_EQ(shown->pixel(3, 3), green);
    EXPECT_EQ(shown->pixel(12, 12), blue);
    EXPECT_EQ(shown->pixel(12, 3), Color::black);
    call.packTexture(api, 8, sources, x, y, half, half, 3, 16); // there is none
}

} // namespace
