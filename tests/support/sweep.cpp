/*
 * Registers a test for each engine class and does the comparing for it. The test creates an object
 * in a fresh engine, wraps it and hands it to `rows`, which exercises its members. For a member,
 * check() has the engine answer with a function that compares the arguments and returns the held
 * value, and then compares what comes back.
 */
#include "bridge/wrapper.h"
#include "support/test_engine.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace sweep {

using standin::Arguments;
using standin::Value;

namespace {
// Values of different types are unequal, and so are functions, even one with itself.
bool same(const Value& a, const Value& b) {
    const auto equal = [&b]<class T>(const T& content) {
        if constexpr (std::is_same_v<T, standin::Function>)
            return false;
        else {
            const T* const other = std::get_if<T>(&b.content());
            return other && *other == content;
        }
    };
    return std::visit(equal, a.content());
}

using Rows = void (*)(const TestEngine& engine, void* object);

struct ClassTest : testing::Test {
    native::eSandboxType type;
    Rows rows;

    ClassTest(native::eSandboxType type, Rows rows) : type(type), rows(rows) {}
    void TestBody() override {
        const TestEngine engine;
        const engine::sBindingBase wrapper(engine->create(type));
        ASSERT_TRUE(wrapper);
        EXPECT_EQ(wrapper.type(), type);
        rows(engine, wrapper.__Instance());
        engine->destroy(wrapper.__Instance());
        // The wrapper has to notice that its object is gone.
        EXPECT_FALSE(wrapper);
    }
};
} // namespace

// Gives a result so that a constant at namespace scope can make the call, before the tests run.
bool addTest(const char* className, native::eSandboxType type, Rows rows) {
    testing::RegisterTest("Rows", className, nullptr, nullptr, __FILE__, __LINE__,
                          [=]() -> testing::Test* { return new ClassTest(type, rows); });
    return true;
}

void expectSame(const Arguments& arrived, const Arguments& passed) {
    EXPECT_TRUE(std::ranges::equal(arrived, passed, same)) << "other arguments arrived";
}

void check(const TestEngine& engine, void* object, const std::string& member, const Arguments& passed,
           const Value& held, const std::function<Value()>& call) {
    SCOPED_TRACE(member);
    int calls = 0;
    engine->set(object, member, [&](const Arguments& arrived) {
        ++calls;
        expectSame(arrived, passed);
        return held;
    });
    EXPECT_TRUE(same(call(), held)) << "another value came back";
    // The arguments are compared only inside the function above, so a call that never reached it
    // must fail here.
    EXPECT_EQ(calls, 1);
    // The function refers to locals of this call and must not be used after it.
    engine->set(object, member, {});
}

} // namespace sweep
