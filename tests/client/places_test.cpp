/*
 * Starts the client's rooms and then walks the engine's list of callbacks, collecting the name of
 * each one that still has no function; the test passes when none is left.
 */
#include "bindings/gizmo_api/classes.h"
#include "bindings/host_api/classes.h"
#include "bindings/render_api/classes.h"
#include "bindings/vorko_ui/classes.h"
#include "client/start_rooms.h"
#include "support/app.h"
#include <gmock/gmock.h>

// Whatever the engine may ask of our side, some room answers.
TEST_F(AppTest, EveryCallOfTheEngineIsServed) {
    client::startRooms(app);
    std::vector<std::string> empty;
// The included list expands these macros: a class opens a block in which Served and className
// stand for it, its callbacks become checks, and ENGINE_END closes the block.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        using Served [[maybe_unused]] = engine::Name;                                                                  \
        [[maybe_unused]] constexpr const char* className = #Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer)                                                                       \
    if (!Served::name.function) empty.push_back(std::string(className) + "." #name);
#include "engine_api/with_callbacks.def"
    EXPECT_THAT(empty, testing::IsEmpty());
}
