// Sound banks: what can be heard, and which buses it goes through. A bank is a JSON document with the members below.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/describe.h"

namespace stage {

// Samples a second, of banks and of all that is heard.
inline constexpr int soundRate = 48000;

// Goes from 0 to 1, or to its last label.
struct SoundParameter {
    std::string name;
    float value = 0; // at first
    std::vector<std::string> labels;
    float lowGain = 1, highGain = 1; // how loud it makes its event at both ends

    float gain(float value) const;

    DESCRIBE(SoundParameter, name, value, labels, lowGain, highGain)
};

struct BusFactor {
    std::string bus;
    float factor = 1;

    DESCRIBE(BusFactor, bus, factor)
};

struct BankEvent {
    std::string path, bus = "bus:/";
    std::int32_t length = 0, fadeOut = 0; // milliseconds
    bool loops = false;
    float near = 0, far = 0; // of a 3D event: loudest and all around up to here, silent from there on
    std::vector<SoundParameter> parameters;
    std::vector<float> tones; // in Hz, one after the other
    std::string samples;      // or these: mono, 16 bits each, as Base64

    // A snapshot's, which is an event without a sound: it scales these buses while it plays.
    std::vector<BusFactor> factors;
    std::int32_t fadeIn = 0;
    // The samples, once they are read.
    std::vector<std::int16_t> wave;

    bool isSnapshot() const { return !factors.empty(); }
    bool is3D() const { return far > 0; }
    std::int64_t lengthInSamples() const { return std::int64_t(length) * (soundRate / 1000); }
    float sample(std::int64_t at) const;

    DESCRIBE(BankEvent, path, bus, length, fadeOut, loops, near, far, parameters, tones, samples)
};

struct BankSnapshot {
    std::string path;
    std::int32_t fadeIn = 0, fadeOut = 0; // milliseconds
    std::vector<BusFactor> factors;

    DESCRIBE(BankSnapshot, path, fadeIn, fadeOut, factors)
};

struct BankGroup {
    std::string path;
    std::vector<std::string> buses;

    DESCRIBE(BankGroup, path, buses)
};

struct SoundBank {
    std::vector<std::string> buses;
    std::vector<BankGroup> groups;
    std::vector<SoundParameter> parameters; // for all to read and set
    std::vector<BankSnapshot> snapshots;    // moved to the events when the bank is read
    std::vector<BankEvent> events;

    DESCRIBE(SoundBank, buses, groups, parameters, snapshots, events)
};

struct BankError : Error {
    using Error::Error;
};

// Banks come with user-made games: whatever is wrong with one is a bank error.
SoundBank readBank(BytesView content);

} // namespace stage
