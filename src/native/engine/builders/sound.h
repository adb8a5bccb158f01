// Makes the engine's sound commands and events, for tests and demo worlds. Their numbers have names in
// audio/controller/sound_static.h; worlds/courtyard.cpp shows how to use them. What they play lies in a bank: a file of
// assets/banks/, with what stage/sound/bank.h lists.
#pragma once
#include "audio/controller/sound_static.h"
#include "native/engine/builders/list.h"
#include <memory>

namespace standin {

// SetBGMParam reads its Value only beside "FMODParamType float_in_param;", or "FMODParamType string;" for a label.
struct AudioCommand {
    int type;
    Text parameter;
    int track;
};
struct AudioCommandEvent {
    int condition;
    Text customEventName;
    bool overrideCmdPool = false, overrideOwnerCmds = false, directProcess = false;
    std::vector<AudioCommand> commands = {};
};
// The sound is heard each time that the game fires the event.
inline AudioCommandEvent once(Text event, Text sound) {
    return {.condition = int(audio::BGMControlCommandCondition::OnCustomEvent),
            .customEventName = event,
            .commands = {{int(audio::BGMControllCommand::PlayOneShot), sound, int(audio::BGMTrackIndex::Default)}}};
}
struct AudioCommandGroup {
    Text controllerName;
    int onEnableWaitFrame, maxDistance;
    std::vector<AudioCommandEvent> events;
};

// It ends with its owner, if it has one.
inline void* createAudioCommandGroup(Control& engine, const AudioCommandGroup& content, void* owner = nullptr) {
    std::vector<Value> events;
    for (const auto& [condition, name, overridePool, overrideOwner, direct, list] : content.events) {
        std::vector<Value> commands;
        for (const auto& [type, parameter, track] : list) {
            void* const command = engine.create(kType_sAudioCommand, owner);
            engine.set(command, "commandType", type);
            engine.set(command, "param", parameter);
            engine.set(command, "track", track);
            commands.push_back(command);
        }
        void* const event = engine.create(kType_sAudioCommandEvent, owner);
        engine.set(event, "condition", condition);
        engine.set(event, "customEventName", name);
        engine.set(event, "overrideCmdPool", overridePool);
        engine.set(event, "overrideOwnerCmds", overrideOwner);
        engine.set(event, "directProcess", direct);
        setList(engine, event, "commandNum", "getCommand", std::move(commands));
        events.push_back(event);
    }
    void* const group = engine.create(kType_sAudioCommandGroup, owner);
    engine.set(group, "controllerName", content.controllerName);
    engine.set(group, "onEnableWaitFrame", content.onEnableWaitFrame);
    engine.set(group, "maxDistance", content.maxDistance);
    setList(engine, group, "commandEventNum", "getCommandEvent", std::move(events));
    return group;
}

using AudioEventParameter = std::variant<int, float, Text, bool, std::vector<float>>;

inline void* createAudioEvent(Control& engine, Text name, const sGuid& sender,
                              const std::vector<AudioEventParameter>& content) {
    struct Fill {
        Control& engine;
        void* parameter;

        void operator()(int number) { set("isInt", "int_", number); }
        void operator()(float number) { set("isFloat", "float_", number); }
        void operator()(Text text) { set("isString", "string", text); }
        void operator()(bool truth) { set("isBool", "bool_", truth); }
        void operator()(const std::vector<float>& vector) {
            engine.set(parameter, "vectorSize", vector.size());
            // The floats live as long as the parameter.
            set("isVector", "vector",
                [held = std::make_shared<const std::vector<float>>(vector)](const Arguments&) { return held->data(); });
        }
        void set(const char* kind, const char* member, Value value) {
            engine.set(parameter, kind, true);
            engine.set(parameter, member, std::move(value));
        }
    };
    std::vector<Value> parameters;
    for (const auto& value : content) {
        void* const parameter = engine.create(kType_sAudioEventParam);
        std::visit(Fill{engine, parameter}, value);
        parameters.push_back(parameter);
    }
    void* const event = engine.create(kType_sAudioEventInstance);
    engine.set(event, "eventName", name);
    engine.set(event, "senderId", sender);
    setList(engine, event, "paramNum", "getParam", std::move(parameters));
    return event;
}

} // namespace standin
