/*
 * Mixes the voices into stereo samples and writes them to WAV files. Within a step, advance()
 * turns time into a count of samples and give() mixes that many for the sink; a sink that asks
 * calls next() instead. Both end in mix(), which adds up the voices and keeps the sum within full
 * scale.
 */
#include "stage/sound/mixer.h"
#include <algorithm>
#include <utility>

namespace stage {

WavFile::WavFile(std::string path) : m_path(std::move(path)), m_file(m_path, std::ios::binary) { writeHead(); }

void WavFile::writeHead() {
    constexpr std::uint16_t plain = 1, channels = 2, bits = 16, frame = channels * bits / 8;
    // The size field has 32 bits and the one before it holds 36 more, so the cap leaves room for
    // that sum.
    const auto size = std::uint32_t(std::min<std::uint64_t>(m_size, 0xffffffffu - 36));
    Bytes head;
    append(head, asBytes("RIFF"));
    append(head, size + 36);
    append(head, asBytes("WAVEfmt "));
    append(head, std::uint32_t(16));
    append(head, plain);
    append(head, channels);
    append(head, std::uint32_t(soundRate));
    append(head, std::uint32_t(soundRate * frame));
    append(head, frame);
    append(head, bits);
    append(head, asBytes("data"));
    append(head, size);
    m_file.write(asText(head).data(), std::streamsize(head.size()));
    if (!m_file) throw Error("cannot write " + m_path);
}

void WavFile::take(std::span<const float> stereo) {
    Bytes samples;
    samples.reserve(stereo.size() * 2);
    for (const float sample : stereo) append(samples, toInt<std::int16_t>(sample * 32768));
    m_file.write(asText(samples).data(), std::streamsize(samples.size()));
    m_size += samples.size();
}

void WavFile::finish() {
    // The head always has the same length, so writing it again with the final size leaves the
    // samples behind it untouched.
    m_file.seekp(0);
    writeHead();
    m_file.close();
    if (!m_file) throw Error("cannot write " + m_path);
}

std::int64_t Mixer::advance(double seconds) {
    if (seconds > 0) m_time += seconds;
    // Rounds the total time, not the step, so errors do not add up: two steps of 0.48 samples give
    // 0 and then 1.
    const std::int64_t until = toInt<std::int64_t>(round(m_time * soundRate));
    return until - std::exchange(m_samples, until);
}

void Mixer::give(std::int64_t samples) {
    // Without a sink the buffer is empty, but the voices still go through their samples and so
    // keep time.
    m_stereo.assign(m_sink ? std::size_t(samples) * 2 : 0, 0);
    mix(samples, m_stereo);
    if (!m_stereo.empty()) m_sink->take(m_stereo);
}

void Mixer::next(std::span<float> stereo) {
    const std::lock_guard lock(m_mutex);
    // The voices add to what is there, so the buffer has to start silent.
    std::ranges::fill(stereo, 0.f);
    mix(std::int64_t(stereo.size() / 2), stereo);
    m_asked += std::int64_t(stereo.size() / 2);
}

void Mixer::mix(std::int64_t samples, std::span<float> stereo) {
    for (const auto& voice : m_voices) voice->mix(samples, stereo);
    if (stereo.empty()) return;
    beside(stereo);
    float loudest = 1;
    for (float& sample : stereo) {
        if (!std::isfinite(sample)) sample = 0;
        loudest = std::max(loudest, std::abs(sample));
    }
    // What is too loud is turned down as a whole: cut off, it would crackle. This goes evenly, but in time for each
    // sample, and up again within a second.
    const float before = m_gain, count = float(stereo.size());
    // Counts both channels, 96000 values a second, so the gain climbs by at most 1 in that time. A
    // peak of 2 brings it down to 0.5.
    const float after = std::min(1 / loudest, before + count / (2 * soundRate));
    for (float& sample : stereo) {
        // The upper bound turns a loud sample down at once, even if the even slope has not got
        // that far. For a silent sample it is infinite.
        m_gain = clamp(m_gain + (after - before) / count, std::min(before, after), 1 / std::abs(sample));
        sample *= m_gain;
    }
    m_gain = after;
}

} // namespace stage
