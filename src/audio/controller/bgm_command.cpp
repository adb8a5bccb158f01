/*
 * Turns the text of a command into typed parameters, finds their current values and supplies the
 * commands that can run by themselves. PrepareCmdDatas has to come first: it splits the text and
 * lets PrepareCmdData decide for each parameter how its value is found. GetCmdDatas then looks the
 * values up, and can do so again before each run, as keys may have changed. What it finds is read
 * through valueOf, textOf and literalOf. A command that answers NotImplemented leaves the work to
 * its track.
 */
#include "audio/controller/bgm_command.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "stage/core/log.h"

namespace audio {

using Key = ParamValueKey;

// Parameters

CmdData PrepareCmdData(ParamValueKey key, std::string_view text) {
    // The kind of key is asked first, then the beginning of the text. An empty text keeps the
    // value type Null, so GetCmdDatas finds no value for it.
    CmdData data{.keyType = key, .name = std::string(text)};
    if (text.empty()) return data;
    const auto namesScript = text.starts_with(SoundStatic::LuaStatePrefix);
    switch (key) {
    case Key::BGMKey:
    case Key::Condition:
    case Key::LocalKey:
    case Key::GlobalKey:
    case Key::PreProcess:
        // For these the key alone settles how the value is found; the text is kept as the name,
        // whatever it begins with.
        data.valueType = key;
        return data;
    case Key::LuaState:
        if (namesScript) data.valueType = Key::LuaState;
        return data;
    default:
        break;
    }
    if (namesScript) {
        data.valueType = Key::LuaState;
    } else if (text.starts_with(SoundStatic::LocalKeyPrefix)) {
        data.valueType = Key::LocalKey;
    } else if (text.starts_with(SoundStatic::GlobalKeyPrefix)) {
        data.valueType = Key::GlobalKey;
    } else {
        if (text.starts_with('"') && text.ends_with('"')) {
            // Takes off all the quotes at both ends, so ""hi"" becomes hi. A text of nothing but
            // quotes has no other character to find: min() then removes all of it, and npos + 1
            // wraps to 0, which leaves an empty text.
            text.remove_prefix(std::min(text.find_first_not_of('"'), text.size()));
            text = text.substr(0, text.find_last_not_of('"') + 1);
        }
        data.valueType = Key::String;
        // Kept beside the value because GetCmdDatas clears the value and restores it from here.
        // The name still has its quotes.
        data.stringValue = std::string(text);
        data.value = text;
    }
    return data;
}

void CmdDatas::Add(CmdData data) {
    const auto former = std::ranges::find(m_datas, data.keyType, &CmdData::keyType);
    if (former == m_datas.end())
        m_datas.push_back(std::move(data));
    else
        *former = std::move(data);
}
// The pointer leads into the vector, so it holds only until the next Add.
const CmdData* CmdDatas::find(ParamValueKey key) const {
    const auto found = std::ranges::find(m_datas, key, &CmdData::keyType);
    return found == m_datas.end() ? nullptr : &*found;
}

void BGMCommand::PrepareCmdDatas() {
    // Cleared first and set again at the very end: if the text is empty or a key is unknown, the
    // command has no parameters at all rather than some old or half-read ones.
    cmdDatas.reset();
    if (param.empty()) return;
    CmdDatas datas;
    for (const std::string_view piece : stage::split(param, parameterEnd)) {
        const std::size_t blank = piece.find(' ');
        // A piece without a blank has no text behind its name and is passed over, without an error
        // even if the name is unknown.
        if (blank == std::string_view::npos) continue;
        const std::string_view name = piece.substr(0, blank);
        const auto& keys = enumerationOf(ParamValueKey()).all;
        const auto key = std::ranges::find(keys, name, &stage::Enumerator::name);
        // GameObject is in the enumeration but may not be written in a text, so it counts as
        // unknown.
        if (key == keys.end() || ParamValueKey(key->value) == Key::GameObject)
            throw stage::KeyMissing(stage::format("no command has a parameter \"{0}\"", name));
        CmdData data = PrepareCmdData(ParamValueKey(key->value), stage::trimmed(piece.substr(blank)));
        // Conditions and preprocessing are checked for their names but not kept: given() does not
        // find them, and they remain in `param` alone.
        if (data.keyType != Key::Condition && data.keyType != Key::PreProcess) datas.Add(std::move(data));
    }
    cmdDatas = std::move(datas);
}

void BGMCommand::GetCmdDatas() {
    const auto manager = BGMControlMgr::Instance();
    // Without a manager the values stay as they were last found.
    if (!cmdDatas || !manager) return;
    for (CmdData& data : *cmdDatas) {
        // Otherwise a key that has no value any more would leave the former one behind.
        data.value = {};
        switch (data.valueType) {
        case Key::String:
            data.value = data.stringValue;
            break;
        case Key::LocalKey:
            if (owner) data.value = owner->GetLocalKey(data.name);
            break;
        case Key::GlobalKey:
            data.value = manager->GetGlobalKey(data.name);
            break;
        case Key::BGMKey: {
            const auto& saved = manager->GetBGMTrackInstance(track)->SavedKeyData;
            const auto found = saved.find(data.name);
            // Goes into stringValue too, so that literalOf answers with saved data as it does with
            // plain text.
            data.stringValue = found == saved.end() ? OptText() : found->second;
            data.value = data.stringValue;
            break;
        }
        default:
            break; // no script answers
        }
    }
}

Ref<stage::SceneObject> BGMCommand::place() const {
    // What the command names itself goes before its owner: first a controller, then an object.
    // With neither and no owner the place is null.
    if (const auto controller = _object.as<BGMController>()) return controller->object();
    if (const auto object = _object.as<stage::SceneObject>()) return object;
    return owner ? owner->object() : nullptr;
}

Value BGMCommand::valueOf(ParamValueKey key) const {
    const CmdData* const data = given(key);
    return data ? data->value : Value();
}
OptText BGMCommand::literalOf(ParamValueKey key) const {
    const CmdData* const data = given(key);
    // Differs from valueOf for local and global keys: what is found under those goes into `value`
    // alone, so here they give nothing.
    return data ? data->stringValue : OptText();
}

// Steps

bool BGMCommand::JumpCheck(const BGMTrack& track) const { return track.isJumping(); }

CommandState BGMCmcEntry::Command::Execute(BGMTrack& track) {
    if (command == BGMControllCommand::Wait) return track.Wait(*this);
    if (command == BGMControllCommand::WaitPreviousBGM) return track.WaitPreviousBGM();
    // This includes the jumps, which GetCommandByType gives classes of their own.
    return CommandState::NotImplemented;
}

std::shared_ptr<BGMCmcEntry> BGMCmcEntry::copy() const {
    const auto entry = std::make_shared<BGMCmcEntry>(*this);
    // Copying the entry copied only the pointers, so both entries would share their commands. The
    // new ones take over kind, text, value, track and object; the prepared parameters, owner and
    // result stay behind, so a copy has to be prepared anew. They are plain Commands, whatever
    // class they had before.
    for (auto& command : entry->Cmds) {
        const auto own = std::make_shared<Command>(command->command, command->param, command->value, command->track);
        own->_object = command->_object;
        command = own;
    }
    return entry;
}

namespace {

struct JumpStartCommand : BGMCommand {
    using BGMCommand::BGMCommand;
    CommandState Execute(BGMTrack& track) override {
        track.startJump(textOf(Key::Param));
        return CommandState::Finish;
    }
};
struct JumpEndCommand : BGMCommand {
    using BGMCommand::BGMCommand;
    // Never left out: it has to run while the track jumps, since it is what ends the jump.
    bool JumpCheck(const BGMTrack&) const override { return false; }
    CommandState Execute(BGMTrack& track) override {
        track.endJump(given(Key::Param) ? std::optional(textOf(Key::Param)) : std::nullopt);
        return CommandState::Finish;
    }
};
struct PlainCommand : BGMCommand {
    using BGMCommand::BGMCommand;
    CommandState Execute(BGMTrack&) override {
        // Only a warning; the answer below still hands the command to its track.
        stage::logWarning("{0} still not implemented. At {1}", command,
                          owner ? owner->object()->name : "GameObject not found");
        return CommandState::NotImplemented;
    }
};

} // namespace

std::shared_ptr<BGMCommand> GetCommandByType(BGMControllCommand kind) {
    switch (kind) {
    case BGMControllCommand::Wait:
    case BGMControllCommand::WaitPreviousBGM:
        return std::make_shared<BGMCmcEntry::Command>(kind);
    case BGMControllCommand::JumpStart:
        return std::make_shared<JumpStartCommand>(kind);
    case BGMControllCommand::JumpEnd:
        return std::make_shared<JumpEndCommand>(kind);
    default:
        // A number outside the enumeration becomes a command of the kind None, so callers get an
        // object in any case.
        if (nameOf(kind).empty()) return std::make_shared<BGMCmcEntry::Command>(BGMControllCommand::None, "", -2.f);
        return std::make_shared<PlainCommand>(kind);
    }
}

} // namespace audio
