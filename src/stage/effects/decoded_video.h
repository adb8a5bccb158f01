// What a video's player shares with the worker that decodes a little ahead of him. All times are in seconds.
#pragma once
#include "stage/core/bytes.h"
#include "stage/effects/video_source.h"
#include <atomic>
#include <condition_variable>
#include <deque>
#include <limits>
#include <mutex>

namespace stage {

struct DecodedVideo {
    struct Picture {
        double time = 0;
        int width = 0, height = 0;
        Bytes pixels; // emptied when they are shown
    };

    // Stereo without gaps.
    struct Sound {
        static constexpr int rate = 48000;
        static constexpr std::size_t most = 10 * rate * 2; // samples
        static constexpr double margin = 0.01; // a step's sound begins and ends some samples beside the step
        static constexpr double kept = 0.2;    // before the step: beside the frames it may be heard later

        double start = 0;
        std::deque<float> samples;
        double next = 0; // that is heard, counted from the first one

        double end() const { return start + double(samples.size() / 2) / rate; }
        void endAt(double time); // adds silence, or leaves out what overlaps
        void drop(double before);
    };

    static constexpr double forever = std::numeric_limits<double>::infinity();
    // A file may have seconds of pictures before their sound, or the other way round. What is missing for longer never
    // comes: music has a single picture, and a film may end in silence.
    static constexpr double latest = 8;

    std::atomic<bool> unwanted = false, loops = false;
    std::condition_variable changed;
    std::mutex mutex; // of what follows

    std::optional<VideoFacts> facts;
    std::string error;
    bool hasPictures = false;
    std::deque<Picture> pictures;
    int width = 0, height = 0; // that the player needs of them
    std::vector<Sound> sounds;
    double picturesRead = 0; // up to when, decoded or not; for ever while no more can be read
    double end = 0;          // of what is decoded
    bool over = false;
    bool closed = false;            // for as long as the player stands still
    bool arrived = false;           // the wanted picture was there, not only one on the way to it
    double reached = 0, wanted = 0; // where the player is, and where its step leads
    double heard = 0;               // up to when somebody has heard it
    std::optional<double> seek;
    // Where it loops, times go on here from round to round. The player's begin anew with each.
    double roundStart = 0;
    std::deque<double> roundEnds; // of the player's round, and of the next ones, once they are read

    double soundEnd() const;
    // Up to when there are all pictures, and all sound, that will come.
    double seenUntil() const;
    double heardUntil() const;

    bool hasWork() const;
    bool needsPictures() const;
    bool needsSoundFirst() const; // pictures may be late, sound may not

    void wind(double time);
    // Until the player goes on.
    void close();
    // False when nobody wants the video any more.
    bool waitForWork();
};

// What the worker does, until nobody wants the video any more, or it has failed.
void decode(DecodedVideo& video, const std::string& location, const std::string& folder, float patience);
// Nobody does.
void giveUp(DecodedVideo& video);

} // namespace stage
