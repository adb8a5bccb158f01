// A track: one sound at a time, and the commands that wait for their turn. Those of one step run at once, up to the
// first that takes time. One that fails is logged and left out.
#pragma once
#include "audio/controller/bgm_command.h"
#include "stage/scene/scene_object.h"
#include <deque>
#include <map>

namespace audio {

class BGMTrack : public std::enable_shared_from_this<BGMTrack> {
public:
    explicit BGMTrack(BGMTrackIndex trackIndex, const Ref<BGMController>& owner = {})
        : trackIndex(trackIndex)
        , owner(owner) {}
    BGMTrack(const BGMTrack&) = delete;

    const BGMTrackIndex trackIndex;
    const Ref<BGMController> owner; // of a controller's own track

    // From a controller. While another one has reserved the track, it waits until that lets go.
    void AddCmd(const std::shared_ptr<BGMCommand>& command);
    // From the app, whoever has reserved the track.
    void EnqueueCmd(const std::shared_ptr<BGMCommand>& command) { append(command); }
    void EnqueueBGMCmcEntry(const BGMCmcEntry& entry);
    // In place of all that plays and waits.
    void OverrideCmd(const std::shared_ptr<BGMCommand>& command);
    void OverrideBGMCmcEntry(const BGMCmcEntry& entry);

    // Does nothing inside itself: what a command fires is done after it. Many tracks deep it is put off until they are
    // done.
    void processCmdPool();
    // Games choose the commands, and events may fire each other for ever: all tracks together do so many in a frame.
    // Whatever is left waits for the next one.
    static void beginFrame();
    // While one is at work: something that takes as long as so many commands, or reads so many letters or entries.
    static void count(int commands, std::size_t read = 0);
    static constexpr int countOfFailure = 50; // which goes to the log
    void ClearCmdPool();
    void ClearOwnerIDCmds(int commandOwnerID);
    void ClearSequenceIDCMD(int sequenceID);
    std::size_t waiting() const { return m_cmdPool.size() + m_heldBack.size(); }

    // Lets go when this controller has reserved the track.
    void release(int commandOwnerID);
    // What a game has left is done without waiting, so that its counts are right in the next one.
    void endGame();
    // The last step. What loops fades away, a sound that it has just begun may end by itself.
    void end();

    // What a sequence has returned in the last step.
    Value GetSequenceResult(int sequenceID);

    // The one sound. Where it is, and how it begins, is said by the command.
    SoundResult PlayBGM(const BGMCommand* command, const OptText& path);
    SoundResult PlayLastBGM(const BGMCommand* command) { return playAgain(command, LastPlayedEvent); }
    SoundResult ReplayBGM(const BGMCommand* command) { return playAgain(command, CurrentEvent); }
    // Only while it plays this path, if there is one.
    SoundResult StopBGM(const BGMCommand* command, const OptText& path);
    bool IsPlaying() const;
    bool IsOneShot() const;
    bool IsDirty() const; // it plays something else than it was last told
    const stage::SoundInstance& GetBGMEventInstance() const { return BGMEventInst; }

    // In milliseconds: where an event was stopped last, or with an empty path the sound itself.
    void SetTimelinePosition(std::int32_t position, const OptText& path);
    std::int32_t GetTimelinePosition(const OptText& path) const;

    void SetBGMParam(const std::string& name, float value);
    // Also sets a label, or a whole list.
    void SetParameterByCmd(BGMCommand& command, const stage::SoundInstance& sound);

    void SaveEventFromBGMInst(const BGMCommand& command);
    SoundResult LoadEventToBGMInst(const BGMCommand& command);
    void SaveParamFromBGMInst(int commandOwnerID);
    void LoadParamToBGMInst(int commandOwnerID);
    void saveToKey(const std::string& key, const std::string& value);
    std::map<std::string, std::string> SavedKeyData; // events by key

    bool toDestroy = false; // the manager drops it

    // Steps of commands that take time, or skip others.
    CommandState Wait(BGMCommand& command);
    CommandState WaitPreviousBGM();
    bool isJumping() const { return m_isJumping; }
    void startJump(OptText locator);
    void endJump(const std::optional<OptText>& locator);

private:
    friend struct CommandKinds;
    struct Waiting {
        std::shared_ptr<BGMCommand> command;
        std::shared_ptr<void> counted; // held by each that waits anywhere
    };
    using Pool = std::deque<Waiting>;

    void putOff();
    static void finishLater();
    static void add(Pool& pool, const std::shared_ptr<BGMCommand>& command);
    void append(const std::shared_ptr<BGMCommand>& command) { add(m_cmdPool, command); }
    void stopSnapshots();
    void forget(const std::function<bool(const BGMCommand&)>& which);
    CommandState run(BGMCommand& command);
    void HandleCommand(BGMCommand& command);
    void Occupy(int commandOwnerID);

    std::string playingPath() const;
    SoundResult playAgain(const BGMCommand* command, const std::string& path);
    SoundResult replaceInStep(const BGMTrack* other, BGMTrackIndex index, const std::string& path);
    void place(const BGMCommand* command);
    void SetEventStopTime(const std::string& path, const BGMCommand* command);
    std::int32_t GetEventStopTime(const std::string& path) const;

    Pool m_cmdPool, m_heldBack;
    bool m_processing = false, m_hurries = false, m_isPutOff = false;
    std::optional<int> m_occupiedBy;
    bool m_isWaiting = false, m_isWaitingPreviousBGM = false;
    double m_deltaTimer = 0;
    bool m_isJumping = false;
    OptText m_jumpLocator;
    std::map<int, Value> sequenceReturnResult;

    stage::SoundInstance BGMEventInst;
    std::string CurrentEvent, LastPlayedEvent;
    std::int32_t LastStopTime = 0;
    std::map<std::string, std::int32_t> EventStopTime; // by path in small letters
    Ref<stage::SceneObject> LastAttachedGameobject;
    std::map<std::string, stage::SoundInstance> snapshots; // by path

    // What controllers have saved.
    struct SavedParameters {
        std::string path;
        std::vector<std::pair<std::string, float>> values;
    };
    std::map<int, std::string> SavedEvents;
    std::map<int, SavedParameters> SavedParamEvents;
};

} // namespace audio
