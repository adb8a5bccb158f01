/*
 * Settles which addresses a video may be opened from, and supplies a source that needs no decoder.
 * A player passes an address through `videoLocation` and gives the answer to the `open` function
 * of `VideoSettings`; where it is empty, nothing is opened.
 */
#include "stage/effects/video_source.h"
#include "stage/core/files.h"
#include "stage/core/text.h"
#include "stage/device/platform.h"
#include "stage/graphics/texture.h"
#include <algorithm>
#include <filesystem>
#include <utility>

namespace stage {
namespace {

class PlainVideo : public VideoSource {
public:
    std::string error() override { return {}; }
    std::optional<VideoFacts> facts() override { return m_facts; }
    Progress advance(double, double to, bool) override {
        return to < m_facts.length ? Progress::there : Progress::over;
    }
    double passEnd(double) override { return 0; }
    void seek(double) override {}
    void fit(int, int) override {}
    bool takePicture(Texture& texture) override {
        // Handed over once, as it never changes; seeking does not bring it again.
        if (std::exchange(m_taken, true)) return false;
        texture.reset({.width = 16, .height = 9});
        texture.setPixels(std::vector<Color>(16 * 9, Color{0.2f, 0.4f, 0.6f}));
        texture.apply();
        return true;
    }
    void listen(int, double, double) override {}
    Vector2 addSound(int, float, float, std::span<float>) override { return {}; }
    double heard() override { return 0; }

private:
    const VideoFacts m_facts{.length = 10, .frames = 250, .frameRate = 25, .soundTracks = 1, .canSeek = true};
    bool m_taken = false;
};

bool startsWith(std::string_view text, std::string_view lowerCase) {
    // The sizes come first, or a short text would be read past its end.
    return text.size() >= lowerCase.size() &&
           std::equal(lowerCase.begin(), lowerCase.end(), text.begin(),
                      [](char a, char b) { return a == (b >= 'A' && b <= 'Z' ? b + 32 : b); });
}

} // namespace

std::string videoLocation(const std::string& address, const std::string& folder) {
    namespace fs = std::filesystem;
    if (startsWith(address, "http://") || startsWith(address, "https://")) return address;
    if (address.empty() || folder.empty() || address.find('\0') != address.npos) return {};
    std::string path = address;
    for (std::string_view scheme : {"file://", "file:"})
        if (startsWith(path, scheme)) path.erase(0, scheme.size());
    std::error_code failed;
    const fs::path root = fs::weakly_canonical(folder, failed);
    const fs::path file = failed ? fs::path() : fs::weakly_canonical(root / path, failed); // links followed
    // With the root at /g/resources, "../a.mp4" becomes /g/a.mp4, which is "../a.mp4" from the
    // root and refused. Whole names are compared, so /g/resources2 is outside too.
    const fs::path inside = file.lexically_relative(root);
    if (failed || inside.empty() || *inside.begin() == "..") return {};
    return "file:" + file.string();
}

std::unique_ptr<VideoSource> plainVideo(const std::string&, const std::string&) {
    return std::make_unique<PlainVideo>();
}

VideoSettings::VideoSettings() : folder(platform().facts.persistentFolder), open(decodeVideo) {
    // An empty one stays empty, so that `videoLocation` refuses files instead of looking below
    // "/resources".
    if (!folder.empty()) folder += "/resources";
}

} // namespace stage
