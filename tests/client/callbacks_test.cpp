/*
 * Starts the rooms and then lets macros turn the list of engine callbacks into checks, one for
 * each entry, that its slot holds a function. A slot served twice would still be filled, so that
 * half is read from the log.
 */
#include "bindings/gizmo_api/classes.h"
#include "bindings/host_api/classes.h"
#include "bindings/render_api/classes.h"
#include "bindings/vorko_ui/classes.h"
#include "client/start_rooms.h"
#include "support/log_test.h"

// Whatever the engine asks and tells is heard by one room.
TEST_F(LogTest, TheClientServesEveryCallbackOnce) {
    client::startRooms(app);
    EXPECT_FALSE(said("is served twice")) << testing::PrintToString(lines);
    // Names are gathered first, so that one run tells all empty slots.
    std::vector<std::string> empty;
// A class opens a scope of its own, so Served and className can be declared anew for the next.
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
