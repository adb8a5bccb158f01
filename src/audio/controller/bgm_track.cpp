/*
 * Runs the commands of a track one after the other, within a budget per frame that all tracks
 * share. AddCmd queues a command, or holds it back while another controller has reserved the
 * track. processCmdPool works from the front until a command is still running or the budget is
 * spent. A command can set other tracks to work inside its own run, so AllTracks counts work and
 * depth for all together. Tracks that got no turn stand in its list, and beginFrame resets the
 * count before it lets them go on.
 */
#include "audio/controller/bgm_track.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "stage/core/log.h"
#include "stage/core/random.h"
#include "stage/device/platform.h"

namespace audio {

using Key = ParamValueKey;

namespace {

// Of all tracks together. The first is what a slow phone does without losing the frame.
constexpr int mostInAFrame = 10'000;
constexpr int mostWithOthers = 2 * mostInAFrame; // while each track still gets its turn
constexpr long mostWaiting = 100'000;
constexpr std::size_t mostInAQueue = 20'000; // a track that is stuck leaves room for the others

struct AllTracks {
    int done = 0;  // commands of this frame, with those that they have sent
    int depth = 0; // tracks at work, one inside the other
    std::vector<std::shared_ptr<BGMTrack>> later;
    const std::shared_ptr<void> waiting = std::make_shared<char>(); // whose other owners are counted
};
AllTracks& all() { return stage::ofApp<AllTracks>(); }

} // namespace

// The queue

void BGMTrack::count(int commands, std::size_t read) {
    // Counts only while a track is at work. Reading 250 characters or entries weighs as much as 2
    // commands.
    if (all().depth) all().done += commands + int(read / 100);
}

void BGMTrack::add(Pool& pool, const std::shared_ptr<BGMCommand>& command) {
    const AllTracks& tracks = all();
    count(1);
    // Each queued command holds a share of waiting, so the count falls by itself when a queue lets
    // one go. With 99,999 queued, use_count is 100,000 and one more gets in; beyond that commands
    // are dropped.
    if (pool.size() < mostInAQueue && tracks.waiting.use_count() <= mostWaiting)
        pool.push_back({command, tracks.waiting});
}

void BGMTrack::AddCmd(const std::shared_ptr<BGMCommand>& command) {
    if (m_occupiedBy && *m_occupiedBy != command->commandOwnerID) return add(m_heldBack, command);
    // Takes effect on queueing, not when the command's turn comes, so what others send from now on
    // is held back behind it.
    if (command->command == BGMControllCommand::Occupy) Occupy(command->commandOwnerID);
    append(command);
}
void BGMTrack::EnqueueBGMCmcEntry(const BGMCmcEntry& entry) {
    for (const auto& command : entry.Cmds) append(command);
}
void BGMTrack::OverrideCmd(const std::shared_ptr<BGMCommand>& command) {
    StopBGM(nullptr, {});
    ClearCmdPool();
    append(command);
}
void BGMTrack::OverrideBGMCmcEntry(const BGMCmcEntry& entry) {
    StopBGM(nullptr, {});
    ClearCmdPool();
    EnqueueBGMCmcEntry(entry);
}

void BGMTrack::forget(const std::function<bool(const BGMCommand&)>& which) {
    // The wait flags belong to the command in front. Once that is gone they are reset, or the next
    // Wait would go on with a time already half run.
    const auto first = m_cmdPool.empty() ? nullptr : m_cmdPool.front().command;
    count(0, m_cmdPool.size());
    std::erase_if(m_cmdPool, [&](const Waiting& waiting) { return which(*waiting.command); });
    if (m_cmdPool.empty() || m_cmdPool.front().command != first) m_isWaiting = m_isWaitingPreviousBGM = false;
}
void BGMTrack::ClearCmdPool() {
    forget([](const BGMCommand&) { return true; });
}
void BGMTrack::ClearOwnerIDCmds(int commandOwnerID) {
    forget([=](const BGMCommand& command) { return command.commandOwnerID == commandOwnerID; });
}
void BGMTrack::ClearSequenceIDCMD(int sequenceID) {
    forget([=](const BGMCommand& command) { return command.sequenceID == sequenceID; });
}

void BGMTrack::beginFrame() {
    all().done = 0;
    finishLater();
}
void BGMTrack::putOff() {
    if (!std::exchange(m_isPutOff, true)) all().later.push_back(shared_from_this());
}
void BGMTrack::finishLater() {
    auto& later = all().later;
    const auto round = std::exchange(later, {});
    for (auto track = round.begin(); track != round.end(); ++track) {
        // Whoever got no turn comes first in the next frame.
        if (all().done >= mostWithOthers) return void(later.insert(later.begin(), track, round.end()));
        (*track)->m_isPutOff = false;
        (*track)->processCmdPool();
    }
}

void BGMTrack::processCmdPool() {
    constexpr int deepest = 32; // the stack ends, too

    // A command can lead back to its own track. What it has queued there is left to the loop that
    // is already running.
    if (m_processing) return;
    sequenceReturnResult.clear(); // whoever wanted one has taken it
    if (m_cmdPool.empty()) return;
    AllTracks& tracks = all();
    if (tracks.depth >= deepest || tracks.done >= mostWithOthers) return putOff();
    m_processing = true;
    const bool isFirst = ++tracks.depth == 1;
    // One command is done all the same: others must not keep a track waiting for ever.
    for (bool isNext = isFirst; !m_cmdPool.empty(); isNext = false) {
        // With 12,000 done the outermost track still runs one command, while a track inside it is
        // put off at once; from 20,000 on the test above puts off both.
        if (!isNext && tracks.done >= mostInAFrame) {
            putOff();
            break;
        }
        const auto command = m_cmdPool.front().command;
        count(1, command->param.size());
        // Finish is the default so that a command that throws leaves the queue; as Running it
        // would stay in front and be tried again each time.
        auto state = CommandState::Finish;
        const auto name = [&] { return stage::format("the sound command {0} {1}", command->command, command->param); };
        if (!stage::guard(name, [&] { state = run(*command); })) count(countOfFailure);
        if (state == CommandState::Running) break;
        // It may have taken out others, and itself.
        if (!m_cmdPool.empty() && m_cmdPool.front().command == command) m_cmdPool.pop_front();
    }
    m_processing = false;
    while (isFirst && !tracks.later.empty() && tracks.done < mostInAFrame) finishLater();
    --tracks.depth;
}

CommandState BGMTrack::run(BGMCommand& command) {
    const auto manager = BGMControlMgr::Instance();
    if (CheckParamKey(command.param, Key::Condition) &&
        !manager->CheckCmdListConditions(GetCMDConditions(command.param), &command))
        return CommandState::Finish;
    command.GetCmdDatas();
    if (command.cmdDatas)
        for (const CmdData& data : *command.cmdDatas)
            if (data.value.is<std::string>()) count(0, data.value.as<std::string_view>().size());
    if (command.JumpCheck(*this)) return CommandState::Finish;
    const CommandState state = command.Execute(*this);
    if (state != CommandState::NotImplemented) return state;
    m_isWaiting = false;
    HandleCommand(command);
    m_deltaTimer = 0;
    return CommandState::Finish;
}

Value BGMTrack::GetSequenceResult(int sequenceID) {
    const auto result = sequenceReturnResult.extract(sequenceID);
    return result ? std::move(result.mapped()) : Value();
}

// Reservations

void BGMTrack::Occupy(int commandOwnerID) { m_occupiedBy = commandOwnerID; }

void BGMTrack::release(int commandOwnerID) {
    if (m_occupiedBy != commandOwnerID) return;
    m_occupiedBy.reset();
    for (Waiting& waiting : std::exchange(m_heldBack, {})) m_cmdPool.push_back(std::move(waiting));
}

// Ends

void BGMTrack::endGame() {
    // Released first so that the commands held back join the queue and run too, with waits cut
    // short by m_hurries. When a command of this very track leads here, processCmdPool returns at
    // once and the rest is dropped.
    if (m_occupiedBy) release(*m_occupiedBy);
    m_hurries = true;
    processCmdPool();
    m_hurries = false;
    ClearCmdPool();
    m_heldBack.clear();
    m_occupiedBy.reset();
    stopSnapshots();
    // Their owners never come back.
    SavedEvents.clear();
    SavedParamEvents.clear();
    // The next game's track has played nothing yet.
    StopBGM(nullptr, {});
    CurrentEvent.clear();
    LastPlayedEvent.clear();
    LastStopTime = 0;
    EventStopTime.clear();
    LastAttachedGameobject = {};
}

void BGMTrack::end() {
    const stage::SoundInstance former = BGMEventInst;
    processCmdPool();
    ClearCmdPool();
    m_heldBack.clear();
    // A one-shot that the last commands have started is left to play; what was there before, or is
    // no one-shot, is stopped.
    if (BGMEventInst == former || !IsOneShot()) StopBGM(nullptr, {});
    BGMEventInst.release();
    stopSnapshots();
}

void BGMTrack::stopSnapshots() {
    for (const auto& [path, snapshot] : snapshots) {
        snapshot.stop(stage::SoundStop::fadingOut);
        snapshot.release();
    }
    snapshots.clear();
}

// What takes time

CommandState BGMTrack::Wait(BGMCommand& command) {
    // The first visit only starts the timer, so unless the track hurries the wait ends on a later
    // one. With 0.5 to wait and frames of 0.25, the visits leave the timer at 0, 0.25 and 0.5, and
    // the fourth finishes.
    if (!m_isWaiting) {
        const OptText shortest = command.literalOf(Key::Key1), longest = command.literalOf(Key::Key2);
        if (hasText(shortest) && hasText(longest))
            command.value = stage::chance().between(stage::parse<float>(*shortest), stage::parse<float>(*longest));
        if (!command.cmdDatas && !command.param.empty()) stage::log("{0}", command.param); // see FmodInterface::Log
        m_isWaiting = true;
        m_deltaTimer = 0;
    } else if (!(m_deltaTimer < command.value)) {
        m_isWaiting = false;
    } else {
        m_deltaTimer += stage::platform().clock.unscaledDelta;
    }
    if (m_hurries) m_isWaiting = false;
    return m_isWaiting ? CommandState::Running : CommandState::Finish;
}

CommandState BGMTrack::WaitPreviousBGM() {
    // Unless the track hurries, the first visit always waits; later ones do so only while a
    // one-shot plays, so a sound of another kind does not hold up the queue.
    m_isWaitingPreviousBGM = !m_hurries && (!m_isWaitingPreviousBGM || (IsPlaying() && IsOneShot()));
    return m_isWaitingPreviousBGM ? CommandState::Running : CommandState::Finish;
}

void BGMTrack::startJump(OptText locator) {
    m_jumpLocator = std::move(locator);
    m_isJumping = true;
}
void BGMTrack::endJump(const std::optional<OptText>& locator) {
    // No argument ends whatever jump there is, an argument without text ends none, and a name ends
    // only the jump that looks for it.
    if (!locator || (*locator && *locator == m_jumpLocator)) m_isJumping = false;
}

} // namespace audio
