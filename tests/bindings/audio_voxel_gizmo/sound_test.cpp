#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/audio_voxel_gizmo/sound_event.h"
#include "native/engine/builders/sound.h"
#include "stage/core/error.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace engine {
namespace {

// Each argument with the name of its kind.
std::string textOf(const sAudioEventInstance& event) {
    std::string text;
    for (const auto& value : argumentsOf(event)) {
        // The kind is put in front of numbers and truth values, so that an int 3 and a float 3
        // look different. Texts and vectors get no prefix.
        text += value.is<std::int32_t>() ? "int" : value.is<float>() ? "float" : value.is<bool>() ? "bool" : "";
        text += value.none() ? "none " : value.toText() + ' ';
    }
    return text;
}

TEST(SoundEvents, GiveTheirParametersByKind) {
    const TestEngine engine;
    using Floats = std::vector<float>;
    // Lists of two, three and four floats come back as vectors. Those with one or five have no
    // matching kind and are missing from the result, and the event's name comes first.
    const sAudioEventInstance event(
        standin::createAudioEvent(engine, "hit", {7, 0, 0, 1},
                                  {3, 0.5f, "wood", true, Floats{1}, Floats{1, 2}, Floats{1, 2, 3}, Floats{1, 2, 3, 4},
                                   Floats{1, 2, 3, 4, 5}, 9}));
    EXPECT_EQ(event.senderId(), (sGuid{7, 0, 0, 1}));
    EXPECT_EQ(textOf(event), "hit int3 float0.5 wood boolTrue (1, 2) (1, 2, 3) (1, 2, 3, 4) int9 ");

    // The first kind counts, and one without a kind says nothing.
    engine->set(event.getParam(0).__Instance(), "isFloat", true);
    engine->set(event.getParam(1).__Instance(), "isFloat", false);
    engine->set(event.getParam(2).__Instance(), "string", nullptr);
    engine->set(event.__Instance(), "paramNum", 3);
    EXPECT_EQ(textOf(event), "hit int3 none ");

    // Only ten parameters were made, so reading an eleventh meets null and must throw instead of
    // ending the list early.
    engine->set(event.__Instance(), "paramNum", 11);
    EXPECT_THROW(argumentsOf(event), stage::NullReference);
}

TEST(SoundCommands, AreReadWithTheirEvents) {
    const TestEngine engine;
    // The missing name and the missing parameter must come back as no value, not as empty text,
    // which is why "none" appears for both below.
    const standin::AudioCommandEvent start{.condition = 1,
                                           .customEventName = nullptr,
                                           .overrideOwnerCmds = true,
                                           .directProcess = true,
                                           .commands = {{0, "drip", 2}, {12, nullptr, 6}}};
    // This event has no commands, so its line must end after the flags.
    const standin::AudioCommandEvent boss{
        .condition = 19, .customEventName = "boss", .overrideCmdPool = true, .directProcess = true};
    const sAudioCommandGroup group(standin::createAudioCommandGroup(engine, {"cave", 2, 30, {start, boss}}));
    EXPECT_EQ(group.controllerName(), "cave");
    EXPECT_EQ(group.onEnableWaitFrame(), 2);
    EXPECT_EQ(group.maxDistance(), 30);

    // Everything goes into one text, so a single comparison also covers the order of events and
    // commands and the flags that must not be set.
    std::string text;
    for (int i = 0; i < group.commandEventNum(); ++i) {
        const sAudioCommandEvent event = group.getCommandEvent(i);
        text += std::to_string(event.condition()) + ' ' + event.customEventName().value_or("none");
        if (event.overrideCmdPool()) text += " pool";
        if (event.overrideOwnerCmds()) text += " owner";
        if (event.directProcess()) text += " direct";
        for (int j = 0; j < event.commandNum(); ++j) {
            const sAudioCommand command = event.getCommand(j);
            text += ", " + std::to_string(command.commandType()) + ' ' + command.param().value_or("none") + ' ' +
                    std::to_string(command.track());
        }
        text += '\n';
    }
    EXPECT_EQ(text, "1 none owner direct, 0 drip 2, 12 none 6\n19 boss pool direct\n");
}

} // namespace
} // namespace engine
