#include "app/backend/texture_manager.h"
#include "stage/graphics/image_codec.h"
#include "support/backend.h"

using namespace app;

class TextureManagerTest : public BackendTest {};

TEST_F(TextureManagerTest, OneDownloadServesAll) {
    std::string order;
    std::vector<stage::Asset<stage::Texture>> got;
    const auto want = [&](char name) {
        TextureManager::Instance()->StartDownloadTexture("https://a/b.png",
                                                         [&, name](const auto&, const auto& texture) {
                                                             order += name;
                                                             got.push_back(texture);
                                                         });
    };
    want('a');
    fail();
    EXPECT_EQ(order, "") << "a failed download calls nobody";
    want('b');
    want('c');
    EXPECT_EQ(requests.size(), 2u);
    const stage::Bytes picture = stage::toPng(stage::Texture(3, 2));
    answer(stage::asText(picture));
    EXPECT_EQ(order, "bc");
    want('d');
    EXPECT_EQ(order, "bcd") << "at once";
    TextureManager::Instance()->StartDownloadTexture("https://a/b.png", {}); // only to have it
    EXPECT_EQ(requests.size(), 2u);
    EXPECT_EQ(got[0]->width(), 3);

    stage::Asset<stage::Sprite> sprite;
    TextureManager::Instance()->StartDownloading("https://a/b.png",
                                                 [&](const auto&, const auto& got) { sprite = got; });
    answer(stage::asText(picture));
    ASSERT_TRUE(sprite);
    EXPECT_EQ(sprite->pixels(), stage::Rect(0, 0, 3, 2));
    EXPECT_EQ(sprite->pivot, stage::Vector2());
    EXPECT_TRUE(got[0] == got[1] && got[1] == got[2]);

    TextureManager::Instance()->StartDownloadTexture("https://a/large.png",
                                                     [&](const auto&, const auto& texture) { got = {texture}; });
    answer(stage::asText(stage::toPng(stage::Texture(1000, 500))));
    EXPECT_EQ(got[0]->width(), 256) << "players choose them, and all are kept";
}
