// A command: what a track is to do, and with which parameters.
#pragma once
#include "audio/controller/parameter_text.h"
#include "stage/core/value.h"
#include "stage/sound/sound_system.h"

namespace stage {
class SceneObject;
}

namespace audio {

using stage::hasText;
using stage::OptText;
using stage::Ref;
using stage::SoundResult;
using stage::Value;

class BGMController;
class BGMTrack;

// One parameter.
struct CmdData {
    ParamValueKey keyType;
    std::string name; // as it is written: of a value that is kept under a key, the key's name
    // How the value is found. `Null`, `String`, `LocalKey`, `GlobalKey`, `LuaState`, `BGMKey` or `Condition`.
    ParamValueKey valueType = ParamValueKey::Null;
    OptText stringValue{}; // a plain or quoted text, or what is saved under a `BGMKey`
    Value value{};         // as the command last found it
};

CmdData PrepareCmdData(ParamValueKey key, std::string_view text);

// Each key once, in the order in which they were written.
class CmdDatas {
public:
    // A key that is there already keeps its place.
    void Add(CmdData data);
    const CmdData* find(ParamValueKey key) const;

    auto begin() { return m_datas.begin(); }
    auto end() { return m_datas.end(); }
    std::size_t Count() const { return m_datas.size(); }

private:
    std::vector<CmdData> m_datas;
};

enum class CommandState : std::int32_t { Finish, Running, NotImplemented = 3 }; // the last: its track does it

// Entries keep their commands, and tracks share them while they wait there: the next firing overwrites who sent them.
class BGMCommand {
public:
    explicit BGMCommand(BGMControllCommand command = {}, std::string param = {}, float value = 0,
                        BGMTrackIndex track = {})
        : command(command)
        , param(std::move(param))
        , value(value)
        , track(track) {}
    virtual ~BGMCommand() = default;

    BGMControllCommand command;
    std::string param;
    float value;
    BGMTrackIndex track;
    Ref<stage::Referable> _object; // on which it acts
    SoundResult result = SoundResult::OK;

    Ref<BGMController> owner;
    stage::Vector3 sentFrom;                 // where its owner was: that may be gone when the track comes to it
    int commandOwnerID = -1, sequenceID = 0; // -1: no controller sent it

    // Reads the parameters off the text. An unknown key is a missing-key error.
    void PrepareCmdDatas();
    // Looks up again what they name.
    void GetCmdDatas();
    // The object of its controller, or one that it names itself.
    Ref<stage::SceneObject> place() const;

    // None unless they are given.
    const CmdData* given(ParamValueKey key) const { return cmdDatas ? cmdDatas->find(key) : nullptr; }
    Value valueOf(ParamValueKey key) const;
    OptText textOf(ParamValueKey key) const { return valueOf(key).as<OptText>(); }
    OptText literalOf(ParamValueKey key) const;
    // Whatever has been prepared.
    OptText rawOf(ParamValueKey key) const { return param.empty() ? OptText() : GetParamValueByKey(param, key); }

    // Whether it is left out because its track jumps.
    virtual bool JumpCheck(const BGMTrack& track) const;
    virtual CommandState Execute(BGMTrack&) { return CommandState::NotImplemented; }

    std::optional<CmdDatas> cmdDatas;
};

// The commands that carry themselves out. Any other kind says that it does not, and is left to its track.
std::shared_ptr<BGMCommand> GetCommandByType(BGMControllCommand kind);

// Commands that are fired together.
struct BGMCmcEntry {
    // As games and authored data have them: jumps do nothing.
    struct Command : BGMCommand {
        using BGMCommand::BGMCommand;
        CommandState Execute(BGMTrack& track) override;
    };

    explicit BGMCmcEntry(BGMControlCommandCondition condition)
        : condition(condition)
        , Cmds{std::make_shared<Command>(BGMControllCommand::PlayBGM, "", -2.f)} {}

    BGMControlCommandCondition condition;
    std::string CustomEventName;
    bool overrideCmdPool = false;   // the tracks forget what waits there
    bool overrideOwnerCmds = false; // or what waits there of the same controller
    bool directProcess = false;     // does not wait for the next frame
    std::vector<GlobalCondition> globalCondition;
    std::vector<std::shared_ptr<BGMCommand>> Cmds; // an empty one first

    // With commands of its own.
    std::shared_ptr<BGMCmcEntry> copy() const;
};

} // namespace audio
