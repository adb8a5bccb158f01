// Games send whatever they like, in any order.
#include "audio_test.h"
#include "stage/core/random.h"
#include "stage/sound/sound_components.h"
#include "support/random_play.h"

namespace {

// Makes random command events for the tests below. The events hold bare pointers to their
// parameter texts, so the fixture keeps those texts for as long as it lives.
class RandomSounds : public AudioTest, protected RandomPlay {
protected:
    std::string parameters() {
        // Paths, keys, numbers and plain words are mixed without regard to the key they end up
        // under, so a number may stand where a path belongs, and the other way round. The lone
        // quote, "nan" and the numbers too large for an int are there for the parsers.
        static constexpr const char* values[] = {"event:/Song",
                                                 "event:/Click",
                                                 "event:/Passing",
                                                 "snapshot:/Quiet",
                                                 "snapshot:/Dusk",
                                                 "brook",
                                                 "bus:/Music",
                                                 "global.a",
                                                 "local.a",
                                                 "global.bgmTrack",
                                                 "local.selfTrack",
                                                 "local.builtin_gameObject",
                                                 "local.builtin_controller",
                                                 "ed.f(1)",
                                                 "1",
                                                 "-1",
                                                 "0.02",
                                                 "nan",
                                                 "1e30",
                                                 "99999999999",
                                                 "true",
                                                 "\"",
                                                 "a",
                                                 "source",
                                                 "b",
                                                 "string",
                                                 "NumPlus",
                                                 "closet",
                                                 ""};
        const auto& keys = enumerationOf(audio::ParamValueKey()).all;
        // One text in four is a bare value without a key. The others begin like "Param brook;Event
        // a;" and get up to four more items.
        if (!below(4)) return pick(values);
        std::string text = std::string("Param ") + pick(values) + ";Event " + pick(names) + ';';
        for (int i = below(5); i > 0; --i) {
            const std::string_view key = pick(keys).name;
            // The brackets make each += work on text itself, so "Volume" and "1" would be added as
            // "Volume 1;" without a temporary string. A skipped key still uses up its turn, so
            // there may be fewer items than were drawn.
            if (key != "GameObject") (((text += key) += ' ') += pick(values)) += ';'; // no text may name that one
        }
        return text;
    }
    standin::AudioCommandEvent anyEvent() {
        standin::AudioCommandEvent event{below(22), pick(names), !below(5), !below(5), !below(3)};
        for (int i = below(6); i > 0; --i) {
            // The text has to be stored before the command is made, since the command takes a
            // pointer into texts.back().
            texts.push_back(parameters());
            // Half of the draws choose among four kinds that play, fire or wait, which makes
            // sounds and full queues far more frequent than an even draw from 60 numbers would.
            const Kind kind =
                below(2) ? pick({Kind::PlayBGM, Kind::FireEvent, Kind::PlayOneShot, Kind::Wait}) : Kind(below(60));
            // One command in twenty asks for track -1. The others use tracks 0 to 6, the same
            // seven that must be empty at the end of a game.
            event.commands.push_back({int(kind), texts.back().c_str(), below(20) ? below(7) : -1});
        }
        return event;
    }
    std::vector<standin::AudioCommandEvent> anyEvents() {
        std::vector<standin::AudioCommandEvent> events;
        for (int i = below(6); i > 0; --i) events.push_back(anyEvent());
        return events;
    }

    static constexpr const char* names[] = {"a", "b", "NumPlus", "c"};
    // A deque leaves its elements in place when it grows at the end. In a vector the strings would
    // move, and the c_str() pointers in earlier commands would dangle.
    std::deque<std::string> texts;
};

} // namespace

// Plays twenty games of sixty random acts each. Whatever happened, a finished game must leave no
// waiting commands and no additional listeners behind.
TEST_F(RandomSounds, DoesNoHarm) {
    stage::sceneSound().loadBank("Master");
    stage::newObject("ear")->add<stage::SoundListener>();
    std::ptrdiff_t played = 0;
    for (unsigned game = 1; game <= 20; ++game) {
        // Both sources of chance start from the game's number, so the draws are the same in each
        // run and the number in a failure message names the seed.
        random.seed(game);
        stage::chance() = stage::Random(game);
        std::vector<void*> entities;
        for (int act = 0; act < 60; ++act) {
            const int what = below(8);
            // Without an entity there is nothing to remove or update, so this case comes first and
            // also covers an empty list. Of the eight numbers 0 and 1 add, 2 removes, 3 updates, 4
            // and 5 fire an event, and 6 and 7 let frames pass.
            if (what < 2 || entities.empty()) {
                entities.push_back(addSource(anyEvents(), pick({"source", "brook", "a"})).entity);
            } else if (what == 2) {
                void* const gone = entities.back();
                entities.pop_back();
                // The guid is read from the entity, so the controller has to be removed before the
                // entity is destroyed.
                call.removeFmodController(api, engine->get(gone, "guid").as<engine::sGuid>());
                engine->destroy(gone);
            } else if (what == 3) {
                update(pick(entities), anyEvents(), below(30));
            } else if (what < 6) {
                hostCall.fireFmodEvent(api, pick(names));
            } else {
                step(below(4));
            }
        }
        for (void* const entity : entities) {
            call.removeFmodController(api, engine->get(entity, "guid").as<engine::sGuid>());
            engine->destroy(entity);
        }
        host().endGame();
        for (int index = 0; index < 7; ++index) EXPECT_EQ(track(Track(index)).waiting(), 0) << "game " << game;
        // The number must be the same after each game. A source that left its listener behind
        // would raise it from game to game.
        EXPECT_EQ(manager().customEventHandler.listeners(), 16) << "game " << game;
        played += std::ranges::count_if(log.lines, [](const auto& line) { return line.ends_with("Start 1"); });
        log.lines.clear();
    }
    // Guards against a test that passes because nothing was ever played.
    EXPECT_GT(played, 5);
}

// Objects of the app that touch each other, and switch each other off by it.
TEST_F(RandomSounds, OfTouchedObjectsDoesNoHarm) {
    const auto object = [&](std::size_t number) { return manager().GetGlobalKey("global." + std::to_string(number)); };
    const auto put = [&](std::size_t number) {
        const auto made = manager().GenerateGameObject("drum");
        made->add<stage::BoxCollider>()->isTrigger = below(2);
        const auto controller = made->add<audio::BGMController>();
        for (int i = below(5); i > 0; --i) {
            // The conditions drawn are the numbers 3 to 10. The target is any of the eight keys,
            // so an object may also switch itself off or remove itself while its own command runs.
            const auto entry = std::make_shared<audio::BGMCmcEntry>(When(3 + below(8)));
            entry->directProcess = below(2);
            const std::string target = "global." + std::to_string(below(8));
            const Kind kind = pick({Kind::DisableObject, Kind::EnableObject, Kind::InvokeObject, Kind::PlayBGM,
                                    Kind::RemoveClosetGameObject, Kind::Log});
            entry->Cmds.push_back(std::make_shared<audio::BGMCmcEntry::Command>(kind, target + ";SetObject " + target));
            controller->GameObjectCmdList.push_back(entry);
        }
        // The list of entries is complete before init() runs, and the object gets its key last.
        controller->init();
        manager().SetGlobalKey("global." + std::to_string(number), made);
    };
    std::ptrdiff_t touched = 0;
    for (unsigned game = 1; game <= 10; ++game) {
        random.seed(game);
        for (std::size_t i = 0; i < 8; ++i) put(i);
        for (int act = 0; act < 200; ++act) {
            const auto number = std::size_t(below(8));
            const auto chosen = object(number).as<stage::Ref<stage::SceneObject>>();
            // An object that is gone is replaced when its number is drawn again, so commands
            // meanwhile may name a key whose object no longer exists.
            if (!chosen)
                put(number);
            else if (!below(20))
                stage::destroy(chosen);
            else
                chosen->setPosition({float(below(4)) * 0.8f, float(below(3)) * 0.8f, 0});
            // A frame after each act lets the move take effect before the next object is moved.
            // The eight objects share only 4 x 3 places, so they meet often.
            step();
        }
        for (std::size_t i = 0; i < 8; ++i) stage::destroy(object(i).as<stage::Ref<stage::SceneObject>>());
        touched += std::ranges::count_if(log.lines, [](const auto& line) { return line.find("]Log:") != line.npos; });
        log.lines.clear();
    }
    // Log lines come from the entries' own commands, so this shows that enough of them really ran.
    EXPECT_GT(touched, 50);
}
