/*
 * Walks through the engine's list of classes at compile time and collects the callbacks that have
 * no function behind them, so that a forgotten one is reported by class and name.
 */
#include "bindings/vorko_ui/classes.h"
#include "vorko_test.h"

// Whatever the engine changes of an element is heard.
TEST_F(VorkoTest, ServesEveryChange) {
    std::vector<std::string> empty;
// Each class in the list opens a scope in which `Served` and `className` mean that class.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        using Served [[maybe_unused]] = engine::Name;                                                                  \
        [[maybe_unused]] constexpr const char* className = #Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    if (!Served::name.function) empty.push_back(std::string(className) + "." #name);
#include "engine_api/classes/vorko_ui.def"
    EXPECT_THAT(empty, testing::IsEmpty());
}
