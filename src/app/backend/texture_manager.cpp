/*
 * Serves textures by address from a pool, and lets requests that come during a download wait for
 * that one. The routine behind it takes the waiting callbacks out of m_ongoingTasks, fills the
 * pool and calls them. Sprites share the download alone and neither read nor fill the pool.
 */
#include "app/backend/texture_manager.h"
#include "app/backend/http_request_mgr.h"
#include "stage/graphics/image_codec.h"

namespace app {

namespace {

// None when it fails.
stage::Routine<stage::Asset<stage::Texture>> download(std::string url) {
    constexpr int longestSide = 256; // players choose their pictures, and no list shows them larger
    const stage::HttpResult result = co_await stage::send({.address = url, .timeOut = HttpRequestMgr::timeOut});
    auto texture = stage::makeAsset<stage::Texture>(1, 1);
    texture->wrap = stage::Wrap::clamp;
    if (!result.error().empty() || !stage::loadImage(*texture, result.body, longestSide)) texture = {};
    co_return texture;
}

} // namespace

void TextureManager::StartDownloadTexture(const std::string& url, TextureCallback callback) {
    if (const auto cached = m_texturePool.find(url); cached != m_texturePool.end()) {
        if (callback) callback(url, cached->second);
        return;
    }
    // The request that creates the entry starts the download; later ones only add their callback
    // to it.
    const auto [task, isNew] = m_ongoingTasks.try_emplace(url);
    task->second.push_back(std::move(callback));
    if (isNew) run(DownloadTexture(url));
}

stage::Routine<> TextureManager::DownloadTexture(std::string url) {
    const auto texture = co_await download(url);
    // Taken out before the result is tested: after a failure the next request then finds no entry
    // and begins anew.
    const std::vector<TextureCallback> waiting = std::move(m_ongoingTasks.extract(url).mapped());
    if (!texture) co_return;
    m_texturePool.emplace(url, texture);
    for (const TextureCallback& callback : waiting)
        if (callback) stage::guard("whoever waits for a picture", [&] { callback(url, texture); });
}

stage::Routine<> TextureManager::DownloadSprite(std::string url, SpriteCallback callback) {
    const auto texture = co_await download(url);
    if (texture && callback)
        callback(url, stage::makeAsset<stage::Sprite>(texture, stage::SpriteValues{.pivot = {}, .border = {}}));
}

} // namespace app
