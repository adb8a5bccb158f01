// A whole particle system, read through the wrappers from its component down to each key of each curve.
#include "bindings/particles/classes.h"
#include "native/engine/builders/particles.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using namespace native;
using standin::createParticles;

namespace engine {
namespace {

// Visits all values of a particle object and of its parts, always in the same order. The first walk gives each a number
// of its own, the second finds it there.
struct Walk {
    const TestEngine& engine;
    bool reading;
    int values = 0;

    template <class T> void visit(const sBindingBase& object, const char* name, const T& answer) {
        ++values;
        if constexpr (std::is_trivially_copyable_v<T>) {
            T number;
            if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
                number = static_cast<T>(values);
            else
                std::memset(&number, values % 255 + 1, sizeof number);
            if (reading)
                EXPECT_EQ(std::memcmp(&answer, &number, sizeof number), 0) << object.type() << ' ' << name;
            else
                engine->set(object.__Instance(), name, number);
        }
    }
};

#define ENGINE_CLASS(Name, Base) [[maybe_unused]] void visit(Walk& walk, const Name& object);
#include "engine_api/classes/particles.def"
void visit(Walk&, const cGameEntity&) {} // belongs to another family

template <class T> void visitAnswer(Walk& walk, const sBindingBase& object, const char* name, const T& answer) {
    if constexpr (std::is_base_of_v<sBindingBase, T>)
        visit(walk, answer);
    else
        walk.visit(object, name, answer);
}
template <class Read> void visitMember(Walk& walk, const sBindingBase& object, const char* name, Read read) {
    if constexpr (!std::is_invocable_v<Read, int>)
        visitAnswer(walk, object, name, read());
    else // a list of objects has three, one of values gives the same for each index
        for (int index = 0; index < (std::is_enum_v<decltype(read(0))> ? 1 : 3); ++index)
            visitAnswer(walk, object, name, read(index));
}

#define ENGINE_CLASS(Name, Base) void visit([[maybe_unused]] Walk& walk, [[maybe_unused]] const Name& object) {
#define ENGINE_END }
#define ENGINE_MEMBER(T, host, entry, params, args)                                                                    \
    visitMember(walk, object, #host, [&] params { return object.host args; });
#define ENGINE_RECORD_MEMBER ENGINE_MEMBER
#include "engine_api/classes/particles.def"

} // namespace
} // namespace engine

TEST(Particles, EachValueOfASystemIsItsOwn) {
    const TestEngine engine;
    const engine::sVorkoParticleComponent system(createParticles(engine, kType_sVorkoParticleComponent)[""]);
    const engine::sParticleRenderComponent renderer(createParticles(engine, kType_sParticleRenderComponent)[""]);
    for (const bool reading : {false, true}) {
        engine::Walk walk{engine, reading};
        visit(walk, system);
        visit(walk, renderer);
        EXPECT_GT(walk.values, 1000);
    }
}

TEST(Particles, PartsAreFoundByTheirPath) {
    const TestEngine engine;
    const auto parts = createParticles(engine, kType_sVorkoParticleComponent);
    const engine::sVorkoParticleComponent system(parts.at(""));
    engine->set(parts.at("mainModule.getStartSizeAt.2.curveMax.at.1"), "value", 5);
    engine->set(parts.at("customDataModule.customData2.color.gradient.getColorKeyAt.0"), "color", sColor{0, 0, 7, 1});

    const auto curve = system.mainModule().getStartSizeAt(2).curveMax();
    EXPECT_EQ(curve.length(), 3);
    EXPECT_EQ(curve.at(1).value(), 5);
    EXPECT_FALSE(curve.at(3));
    EXPECT_EQ(system.customDataModule().customData2().color().gradient().getColorKeyAt(0).color().b, 7);
    EXPECT_FALSE(system.inheritVelocityModule().enabled());
}
