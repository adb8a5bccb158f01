// Pictures from the web, for the entries of lists: each is downloaded once and kept while the app runs.
#pragma once
#include "foundation/singleton.h"
#include "stage/ui/sprite.h"
#include <map>

namespace app {

class TextureManager : public foundation::BehaviourSingleton<TextureManager> {
public:
    using TextureCallback = std::function<void(const std::string& url, const stage::Asset<stage::Texture>& texture)>;

    // At once when the picture is there. A download that fails calls nobody; the next request begins a new one.
    void StartDownloadTexture(const std::string& url, TextureCallback callback);

    // Once, as a sprite that begins at its lower left corner. Nobody keeps it or hears of a failure.
    using SpriteCallback = std::function<void(const std::string& url, const stage::Asset<stage::Sprite>& sprite)>;
    void StartDownloading(const std::string& url, SpriteCallback callback) {
        run(DownloadSprite(url, std::move(callback)));
    }

private:
    stage::Routine<> DownloadTexture(std::string url);
    static stage::Routine<> DownloadSprite(std::string url, SpriteCallback callback);

    std::map<std::string, stage::Asset<stage::Texture>> m_texturePool;
    std::map<std::string, std::vector<TextureCallback>> m_ongoingTasks;
};

} // namespace app
