/*
 * Reads a sound bank from JSON and works out the loudness of its events sample by sample.
 * readBank() parses, lets finish() check each event and decode its samples, and then turns the
 * snapshots into events. BankEvent::sample() later draws on the decoded wave, or computes tones
 * where there is none.
 */
#include "stage/sound/bank.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/core/maths.h"
#include <algorithm>
#include <numbers>
#include <utility>

namespace stage {
namespace {

void finish(BankEvent& event) {
    if (event.path.empty()) throw FormatError("an event has no path");
    if (event.length <= 0 || event.fadeOut < 0) throw FormatError("no such length: " + event.path);
    // Written as a negation so that NaN fails, too. Half the sample rate, 24000 Hz, is the highest
    // tone that samples can carry.
    for (const float tone : event.tones)
        if (!(tone >= 0 && tone <= soundRate / 2)) throw FormatError("no such tone: " + event.path);

    // Takes the text out of the event, so the samples are not kept twice.
    const Bytes bytes = fromBase64(std::exchange(event.samples, {}));
    event.wave.resize(bytes.size() / sizeof(std::int16_t));
    // An odd count is refused: 5 bytes make 2 samples, which are only 4 bytes.
    if (event.wave.size() * sizeof(std::int16_t) != bytes.size()) throw FormatError("half a sample: " + event.path);
    if (!bytes.empty()) std::memcpy(event.wave.data(), bytes.data(), bytes.size());
}

} // namespace

// With three labels the last is 2, so a value of 1 lies halfway between both gains. Without
// labels, or with one, the value itself is the way.
float SoundParameter::gain(float value) const {
    const float last = labels.size() > 1 ? float(labels.size() - 1) : 1;
    return lerp(lowGain, highGain, value / last);
}

float BankEvent::sample(std::int64_t at) const {
    if (!wave.empty()) return std::size_t(at) < wave.size() ? float(wave[std::size_t(at)]) / 32768 : 0;
    if (tones.empty()) return 0;
    constexpr double loudness = 0.25; // several together still fit
    // The tones share the length evenly: with two in 1000 ms, or 48000 samples, sample 24000 is
    // the first of tone 1. `at` has to stay below the length, or the number would run past the
    // tones.
    const std::int64_t length = lengthInSamples(), count = std::int64_t(tones.size()), number = at * count / length;
    double gain = loudness, tone = tones[std::size_t(number)];
    if (count > 1 || !loops) {
        // Each tone rises and falls: without that it would click.
        constexpr double rise = 0.002 * soundRate;
        const double begin = double(number * length) / double(count), end = begin + double(length) / double(count);
        gain *= std::min({(double(at) - begin) / rise, (end - double(at)) / rise, 1.0});
    } else if (tone > 0) {
        // One that goes on and on has no ends: its last wave is whole, and joins the first.
        const double seconds = double(length) / soundRate;
        // Rounds to whole waves, but at least one: 3 Hz over 0.5 seconds would be 1.5 waves, so it
        // becomes 2 waves, or 4 Hz.
        tone = std::max(std::round(tone * seconds), 1.0) / seconds;
    }
    return float(gain * std::sin(2 * std::numbers::pi * tone * double(at) / soundRate));
}

SoundBank readBank(BytesView content) {
    try {
        const Json json = Json::parse(textOf(content));
        if (json.kind() != Json::Kind::Object) throw FormatError("it is no object");
        auto bank = json.as<SoundBank>();
        for (BankEvent& event : bank.events) finish(event);
        // Comes after the events were finished, since a snapshot's event keeps a length of 0,
        // which finish() refuses.
        for (BankSnapshot& snapshot : std::exchange(bank.snapshots, {})) {
            if (snapshot.path.empty() || snapshot.factors.empty()) throw FormatError("a snapshot says nothing");
            if (snapshot.fadeIn < 0 || snapshot.fadeOut < 0) throw FormatError("no such length: " + snapshot.path);
            BankEvent& event = bank.events.emplace_back();
            event.path = std::move(snapshot.path);
            event.factors = std::move(snapshot.factors);
            event.fadeIn = snapshot.fadeIn;
            event.fadeOut = snapshot.fadeOut;
            event.loops = true;
        }
        return bank;
    } catch (const Error& error) { throw BankError(std::string("This is no sound bank: ") + error.what()); }
}

} // namespace stage
