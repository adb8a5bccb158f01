/*
 * Plays the clips of a timeline through one mixer for each track. `play` makes the mixers and
 * behaviours, `step` advances the time and runs the mixers, and `stop` ends them and winds back to
 * 0.
 */
#include "stage/effects/timeline.h"
#include <algorithm>
#include <utility>

namespace stage {

double TimelineDirector::length() const {
    double end = 0;
    for (const auto& track : tracks)
        for (const TimelineClip& clip : track->clips) end = std::max(end, clip.end);
    return end;
}

void TimelineDirector::play() {
    if (isPlaying() || !on()) return;
    std::vector<Playing> playing;
    for (const auto& track : tracks) playing.push_back({track->makeMixer(object()), {}});
    for (std::size_t i = 0; i < playing.size(); ++i)
        for (const TimelineClip& clip : tracks[i]->clips)
            playing[i].behaviours.push_back(clip.asset->makeBehaviour(object()));
    m_playing = std::move(playing);
    m_begun = false;
}

void TimelineDirector::stop() {
    // The list is emptied first, so a mixer that calls `stop` from `onDestroy` finds none to end
    // twice.
    for (const Playing& track : std::exchange(m_playing, {}))
        guard("the end of a timeline", [&] { track.mixer->onDestroy(); });
    time = 0;
}

void TimelineDirector::turnedOff() {
    if (isPlaying()) stop();
    Stepped::turnedOff();
}

void TimelineDirector::step(float seconds) {
    if (!isPlaying()) return;
    const double end = length();
    // The first step after `play` leaves the time as it is, so that the starting moment is played
    // too.
    if (m_begun) time += seconds;
    m_begun = true;
    time = std::min(time, end);
    const std::vector<Playing> round = m_playing; // what it sets off may stop it
    for (const Playing& track : round) guard("a track of a timeline", [&] { track.mixer->step(track.behaviours); });
    if (isPlaying() && time >= end) stop();
}

} // namespace stage
