// What crosses the boundary between our side and the engine, which stands in for the room's server, too: what our side
// calls is sent to the room, what it is told is received from there. Nothing goes over HTTP.
#include "engine_api/records/profiling.h"
#include "native/engine/figures.h"
#include <deque>

using namespace standin;

namespace {

enum Way { sent, received };
// As the developer's tools number them.
enum Message {
    component = 1,
    transforms = 2,
    createObject = 5,
    deleteObject = 6,
    remoteCall = 9,
    notification = 19,
    all
};

// What our side is told, by how the call's name begins. All others are remote calls.
constexpr std::pair<std::string_view, Message> messages[] = {
    {"create", createObject}, {"release", deleteObject}, {"remove", deleteObject},
    {"update", component},    {"mirel_set", component},  {"batchUpdateTransforms", transforms},
    {"receive", notification}};

Message typeOf(std::string_view name) {
    const auto known = std::ranges::find_if(messages, [&](const auto& row) { return name.starts_with(row.first); });
    return known == std::end(messages) ? remoteCall : known->second;
}

struct Sums {
    Traffic of[2][all];

    void add(const Sums& more) {
        for (const Way way : {sent, received})
            for (int type = 0; type < all; ++type) of[way][type].add(more.of[way][type]);
    }
    std::int64_t bytes(Way way) const {
        std::int64_t sum = 0;
        for (const Traffic& traffic : of[way]) sum += traffic.bytes;
        return sum;
    }
};

Traffic calls[all];           // of our side in this second
double seconds = 0;           // of this one that have passed
std::deque<Sums> lastSeconds; // ten at most, the newest first
Sums sinceStart;              // of the game

Sums takeSecond() {
    Sums second;
    for (int type = 0; type < all; ++type) second.of[sent][type] = calls[type].take();
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        [[maybe_unused]] const auto& family = callbacks().Name;
#define ENGINE_END }
#define ENGINE_CALLBACK(R, name, params, answer) second.of[received][typeOf(#name)].add(family.name.traffic.take());
#include "engine_api/with_callbacks.def"
    return second;
}

// All of one way first, then each type of message.
std::vector<NetworkStatCounter> list(const Sums& sums, Way way) {
    std::vector<NetworkStatCounter> rows;
    const auto add = [&](int type, const Traffic& traffic) {
        const auto clipped = [](std::int64_t number) { return int(std::min<std::int64_t>(number, INT32_MAX)); };
        if (traffic.calls)
            rows.push_back({type, 0, clipped(traffic.calls), clipped(traffic.bytes), double(traffic.largest),
                            double(traffic.bytes) / double(traffic.calls)});
    };
    Traffic whole;
    for (const Traffic& traffic : sums.of[way]) whole.add(traffic);
    add(-1, whole);
    for (int type = 0; type < all; ++type) add(type, sums.of[way][type]);
    return rows;
}

} // namespace

namespace standin {

void countCall(const Call& call) {
    const auto* const object = static_cast<const sBindingBase*>(call.object);
    if (object && object->m_type == kType_sGraphicProfilerData) return; // whoever looks costs nothing
    const bool isMessage = call.name == "receiveFlatbuffer";            // has its address and size
    std::size_t bytes = isMessage ? call.arguments[1].as<std::size_t>() : 0;
    if (!isMessage)
        for (const Value& argument : call.arguments) bytes += sizeOf(argument);
    calls[isMessage ? notification : object ? component : remoteCall].count(bytes);
}

void countTraffic(double secondsOfStep) {
    constexpr std::size_t most = 10;
    seconds += secondsOfStep;
    if (seconds < 1) return;
    seconds = 0;
    lastSeconds.push_front(takeSecond());
    if (lastSeconds.size() > most) lastSeconds.pop_back();
    sinceStart.add(lastSeconds.front());
}

void forgetTraffic() {
    takeSecond();
    seconds = 0;
    lastSeconds.clear();
    sinceStart = {};
}

Speed speed() {
    const Sums last = lastSeconds.empty() ? Sums() : lastSeconds.front();
    // What our side sends arrives in the next step, and so does the answer.
    const int roundTrip = int(secondsOfFrame(*standinControl()) * 1000 + 0.5);
    return {int(last.bytes(sent)), int(last.bytes(received)), sinceStart.bytes(sent) + sinceStart.bytes(received),
            roundTrip};
}

} // namespace standin

extern "C" {

EXPORT int getRoomSvrSRtt() {
    const Value given = ask(nullptr, "getRoomSvrSRtt", {}, Note::no);
    return given.none() ? speed().roundTrip : given.as<int>();
}

EXPORT void getRoomSvrVersion(char* dest, int capacity) {
    const Value given = ask(nullptr, "getRoomSvrVersion", {}, Note::no);
    if (dest && capacity > 0)
        std::snprintf(dest, std::size_t(capacity), "%s",
                      given.none() ? "stand-in 1.0" : given.as<std::string>().c_str());
}

EXPORT void getNetwrokDetailStat(int* sendCount, NetworkStatCounter** send, int* receiveCount,
                                 NetworkStatCounter** receive, int* tenSecSendCount, NetworkStatCounter** tenSecSend,
                                 int* tenSecReceiveCount, NetworkStatCounter** tenSecReceive) {
    static std::vector<NetworkStatCounter> kept[4];
    constexpr const char* entry = "getNetwrokDetailStat"; // "getNetwrokDetailStat.send" and so on
    Sums tenSeconds;
    for (const Sums& second : lastSeconds) tenSeconds.add(second);
    handOut({entry, "send"}, kept[0], list(sinceStart, sent), send, sendCount);
    handOut({entry, "receive"}, kept[1], list(sinceStart, received), receive, receiveCount);
    handOut({entry, "tenSecSend"}, kept[2], list(tenSeconds, sent), tenSecSend, tenSecSendCount);
    handOut({entry, "tenSecReceive"}, kept[3], list(tenSeconds, received), tenSecReceive, tenSecReceiveCount);
}

} // extern "C"
