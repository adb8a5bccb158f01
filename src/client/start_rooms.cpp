#include "client/start_rooms.h"
#include "stage/graphics/start.h"

namespace client {

// From the bottom up: rooms of one moment of the frame act in this order.
void startRooms(stage::App& app) {
    stage::startGraphics(app);
}

} // namespace client
