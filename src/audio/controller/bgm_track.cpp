#include "audio/controller/bgm_track.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "stage/core/log.h"
#include "stage/core/random.h"
#include "stage/device/platform.h"

namespace audio {

using Key = ParamValueKey;

namespace {

// Games choose the commands, and events may fire each other for ever.
constexpr int mostInAStep = 10'000;
constexpr std::size_t mostWaiting = 100'000;

// A step with all the steps that it leads to on other tracks.
struct Steps {
    int depth = 0, done = 0;
};

} // namespace

// The queue

void BGMTrack::append(const std::shared_ptr<BGMCommand>& command) {
    if (waiting() < mostWaiting) m_cmdPool.push_back(command);
}

void BGMTrack::AddCmd(const std::shared_ptr<BGMCommand>& command) {
    if (m_occupiedBy && *m_occupiedBy != command->commandOwnerID) {
        if (waiting() < mostWaiting) m_heldBack.push_back(command);
        return;
    }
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
    const auto first = m_cmdPool.empty() ? nullptr : m_cmdPool.front();
    std::erase_if(m_cmdPool, [&](const auto& command) { return which(*command); });
    if (m_cmdPool.empty() || m_cmdPool.front() != first) m_isWaiting = m_isWaitingPreviousBGM = false;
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

void BGMTrack::processCmdPool() {
    if (m_processing) return;
    sequenceReturnResult.clear(); // whoever wanted one has taken it
    if (m_cmdPool.empty()) return;
    m_processing = true;
    Steps& steps = stage::ofApp<Steps>();
    if (++steps.depth == 1) steps.done = 0;
    while (!m_cmdPool.empty() && steps.done++ < mostInAStep) {
        const auto command = m_cmdPool.front();
        auto state = CommandState::Finish;
        stage::guard([&] { return stage::format("the sound command {0} {1}", command->command, command->param); },
                     [&] { state = run(*command); });
        if (state == CommandState::Running) break;
        // It may have taken out others, and itself.
        if (!m_cmdPool.empty() && m_cmdPool.front() == command) m_cmdPool.pop_front();
    }
    --steps.depth;
    m_processing = false;
}

CommandState BGMTrack::run(BGMCommand& command) {
    const auto manager = BGMControlMgr::Instance();
    if (CheckParamKey(command.param, Key::Condition) &&
        !manager->CheckCmdListConditions(GetCMDConditions(command.param), &command))
        return CommandState::Finish;
    command.GetCmdDatas();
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
    for (const auto& command : std::exchange(m_heldBack, {})) m_cmdPool.push_back(command);
}

// Ends

void BGMTrack::endGame() {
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
}

void BGMTrack::end() {
    const stage::SoundInstance former = BGMEventInst;
    processCmdPool();
    ClearCmdPool();
    m_heldBack.clear();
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
    m_isWaitingPreviousBGM = !m_hurries && (!m_isWaitingPreviousBGM || (IsPlaying() && IsOneShot()));
    return m_isWaitingPreviousBGM ? CommandState::Running : CommandState::Finish;
}

void BGMTrack::startJump(OptText locator) {
    m_jumpLocator = std::move(locator);
    m_isJumping = true;
}
void BGMTrack::endJump(const std::optional<OptText>& locator) {
    if (!locator || (*locator && *locator == m_jumpLocator)) m_isJumping = false;
}

} // namespace audio
