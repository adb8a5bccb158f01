// Values of every kind, there and back.
#include "bindings/render/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"
#include "bridge/sandbox_dll.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using namespace native;
using Lines = std::vector<std::string>;

TEST(Members, AnswerWhatTheEngineHolds) {
    const TestEngine engine(TestEngine::notStarted);
    void* const object = engine->create(kType_sFullTransform);
    const engine::sTransform transform(object);
    // Nothing is set yet, so a number reads as 0 and an object as a wrapper that tests false.
    EXPECT_EQ(transform._worldScale(), 0);
    EXPECT_FALSE(transform.parentObject());

    void* const parent = engine->create(kType_cFolderObject);
    engine->set(object, "_worldScale", 2.5);
    engine->set(object, "parentObject", parent);
    engine->set(object, "api_getWorldPosition", sVector3{1, 2, 3});
    EXPECT_EQ(transform._worldScale(), 2.5f);
    // Wrappers compare by the engine object they hold: a second one around the same pointer is
    // equal.
    EXPECT_EQ(transform.parentObject(), engine::cGameEntity(parent));
    EXPECT_EQ(transform.api_getWorldPosition().z, 3);

    const engine::sMeshResource mesh(engine->create(kType_sMeshResource));
    // The arguments are the level, the buffer and its size in bytes. The answer fills the caller's
    // own buffer.
    engine->set(mesh.__Instance(), "getVertices", [](const standin::Arguments& arguments) {
        std::memset(arguments[1].as<void*>(), 7, arguments[2].as<int>());
        return true;
    });
    unsigned char vertices[4] = {};
    EXPECT_TRUE(mesh.getVertices(0, vertices, 3));
    // Checks two bytes at once: 7 * 10 + 0. Byte 2 is the last one written, and byte 3 lies beyond
    // the size of 3 and must stay 0.
    EXPECT_EQ(vertices[2] * 10 + vertices[3], 70);
}

TEST(Members, WhatTheEngineLeavesOutReadsZero) {
    const TestEngine engine(TestEngine::notStarted);
    const engine::sMeshResource mesh(engine->create(kType_sMeshResource));
    const sMatrix4x4 pose = mesh.boneBindPose(3);
    const sMatrix4x4 zero{};
    EXPECT_EQ(std::memcmp(&pose, &zero, sizeof pose), 0);
    // The call did go out. A call is recorded as its name followed by its arguments.
    EXPECT_EQ(engine.lastCall(), "boneBindPose 3");
}

TEST(Members, ABoolIsTheLowestByteOfItsAnswer) {
    const TestEngine engine(TestEngine::notStarted);
    bridge::Entry entry("getRoomSvrSRtt"); // answers 32 bits
    // 0x100 is not zero, but its lowest byte is, so it reads false. 0x1ff ends in 0xff and reads
    // true.
    for (const auto& [answer, seen] : {std::pair{0, false}, {1, true}, {2, true}, {0x100, false}, {0x1ff, true}}) {
        // A null object stands for an entry that belongs to no object.
        engine->set(nullptr, "getRoomSvrSRtt", answer);
        EXPECT_EQ(engine::call<bool>(entry), seen) << answer;
    }
}

TEST(Members, NoTextDiffersFromAnEmptyOne) {
    const TestEngine engine(TestEngine::notStarted);
    const LogRecorder log;
    void* const object = engine->create(kType_cFolderObject);
    const engine::cGameEntity entity(object);
    EXPECT_EQ(entity.name(), std::nullopt);
    // Letters of one, two and four bytes come back unchanged, and the empty text stays a text
    // instead of becoming nullopt.
    for (const std::string text : {"", "box", "h\xc3\xa9llo \xf0\x9f\x99\x82"}) {
        engine->set(object, "name", text);
        EXPECT_EQ(entity.name(), text);
    }
    EXPECT_EQ(log.lines, Lines{});

    // A cut letter, a surrogate, an overlong form, a letter beyond the last.
    for (const std::string text : {"a\xc3", "\xed\xa0\x80", "\xc0\x80", "\xf4\x90\x80\x80"}) {
        engine->set(object, "name", text);
        // A damaged text becomes an empty one, not nullopt, so a caller can still tell it from a
        // missing name.
        EXPECT_EQ(entity.name(), "");
    }
    // One line for each of the four damaged texts.
    EXPECT_EQ(log.lines, Lines(4, "2 The engine gave a text that is no UTF-8."));
}

TEST(Members, ArgumentsReachTheEngine) {
    const TestEngine engine;
    const engine::sMaterialParamSet material(engine->create(kType_sMaterialParamSet));
    // The three cases must stay apart on the way in too: an empty text leaves nothing after the
    // space, a missing one arrives as null and is recorded as "none".
    for (const auto& [given, seen] : {std::pair<engine::Text, const char*>{"_Color", "getIntByShaderValueName _Color"},
                                      {"", "getIntByShaderValueName "},
                                      {std::nullopt, "getIntByShaderValueName none"}}) {
        material.getIntByShaderValueName(given);
        EXPECT_EQ(engine.lastCall(), seen);
    }

    const auto resources = engine::sResourceSystem::instance();
    auto sandbox = engine::sBindingApi::instance().bindingSandbox();
    // True only if the engine gets the sandbox's own pointer. The address of the wrapper, which is
    // what the caller passes, would not match.
    engine->set(resources.__Instance(), "isLODEnabledForCurrentMap",
                [&](const standin::Arguments& arguments) { return arguments[0].as<void*>() == sandbox.__Instance(); });
    EXPECT_TRUE(resources.isLODEnabledForCurrentMap(&sandbox));
    EXPECT_FALSE(resources.isLODEnabledForCurrentMap(nullptr));

    const engine::sMeshResource mesh(engine->create(kType_sMeshResource));
    sMatrix4x4 pose{}, local{};
    // The two matrices differ in different places, so swapped arguments would give 0 below instead
    // of 1 * 10 + 2 = 12.
    pose.m_data15 = 1;
    local.m_data00 = 2;
    mesh.updateBoneBindPose(4, pose, local);
    const auto arguments = engine->calls().back().arguments;
    EXPECT_EQ(arguments[1].as<sMatrix4x4>().m_data15 * 10 + arguments[2].as<sMatrix4x4>().m_data00, 12);
}

TEST(PlainEntries, TakeTextsListsAndBools) {
    const TestEngine engine;
    const std::vector<std::string> places{"Town", "Cave"};
    // The list is looked at inside the answer, while the call still runs. It arrives as an array
    // of C strings closed by a null pointer, hence the null after "Cave".
    engine->set(nullptr, "postLoadGame", [](const standin::Arguments& arguments) {
        const auto names = arguments[4].as<TextArray>();
        EXPECT_STREQ(names[1], "Cave");
        EXPECT_EQ(names[2], nullptr);
        return nullptr;
    });
    const std::vector<std::string> noAssets;
    engine::SandboxDLL::postLoadGame("7", "", {}, true, places, noAssets, 2);
    // The two spaces after 7 enclose the empty second text. The missing third one reads "none",
    // true reads 1, and an empty list arrives as null, not as the address of an empty array.
    EXPECT_EQ(engine.lastCall(), "postLoadGame 7  none 1 address none 2");

    engine->set(nullptr, "getRoomSvrSRtt", 33);
    engine->set(nullptr, "getFrameNetworkDataOutputDir", "/data");
    EXPECT_EQ(engine::SandboxDLL::getRoomSvrSRtt(), 33);
    EXPECT_EQ(engine::SandboxDLL::getFrameNetworkDataOutputDir(), "/data");
}
