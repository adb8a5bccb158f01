// Where a video player's pictures and sound come from, and which addresses it may open at all.
#pragma once
#include "stage/core/maths.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace stage {

class Texture;

struct VideoFacts {
    double length = 0; // in seconds; 0 when it has no end
    std::int64_t frames = 0;
    double frameRate = 0;
    int soundTracks = 0;
    bool canSeek = false;
};

// For the main thread, but for its sound; none of its calls waits.
class VideoSource {
public:
    enum class Progress { waiting, there, over };

    virtual ~VideoSource() = default;
    // Why it has failed; empty while all is well.
    virtual std::string error() = 0;
    // None until it is open.
    virtual std::optional<VideoFacts> facts() = 0;
    // Takes a step, and keeps the sound that it passes. While it is `waiting`, its picture stands still, and so should
    // the time. One that loops goes on beyond its end, or is `over` where it cannot.
    virtual Progress advance(double from, double to, bool loops) = 0;
    // Where this time is beyond the end of a round, all times count from the start of the next one from now on. Answers
    // by how much they are less; 0 where it is not.
    virtual double passEnd(double time) = 0;
    virtual void seek(double time) = 0;
    // Pictures from now on need to be no larger than to cover this; 0: as they are.
    virtual void fit(int width, int height) = 0;
    // Fills the texture when there is another picture than last time.
    virtual bool takePicture(Texture& texture) = 0;
    // A track's sound goes on from this time; if it was left no further away than that, from that very sample.
    virtual void listen(int track, double from, double closeBy) = 0;
    // From any thread: adds to 48 kHz stereo what the track has next, and answers the sample that follows.
    virtual Vector2 addSound(int track, float speed, float volume, std::span<float> stereo) = 0;
    // Up to when that has given any: beside the frames it goes on, however long they take.
    virtual double heard() = 0;
};

// What to open for an address from game content: one with http or https as it is, or a file below the folder. Empty for
// all others.
std::string videoLocation(const std::string& address, const std::string& folder);

// Opens on a worker. Playlists and redirects lead nowhere that `videoLocation` refuses.
std::unique_ptr<VideoSource> decodeVideo(const std::string& location, const std::string& folder);
// Opens anything at once, and shows one colour for ten seconds.
std::unique_ptr<VideoSource> plainVideo(const std::string& location, const std::string& folder);

// How the app plays videos.
struct VideoSettings {
    VideoSettings();
    std::string folder; // with the resources of games
    float patience = 3; // seconds that a server may be silent; then it is asked again, a few times
    std::function<std::unique_ptr<VideoSource>(const std::string& location, const std::string& folder)> open;
};

} // namespace stage
