// Measures the way to machines that the backend names, as often as it says, and reports what was found. From the
// player's login to the logout.
#pragma once
#include "app/backend/ping_probe.h"
#include "stage/core/describe.h"
#include "stage/scene/script.h"

namespace app {

struct PingFrequency {
    std::int32_t times = 0;    // below 0: without end
    std::int32_t interval = 0; // seconds from the end of one to the start of the next
    DESCRIBE(PingFrequency, times, interval)
};

class PingManager : public stage::Script {
public:
    void onStart() override;
    void onUpdate() override;
    void PingStart(); // after each login
    void OnLogout();

    // How many lists of machines have come.
    int curVersion() const { return version; }

private:
    struct PingTask {
        enum eState { kCompelete, kIdle, kPing, kStop };

        void UpdateFrequency(int listVersion, const std::string& node, const PingFrequency& wanted);
        bool hasMore() const { return frequency.times < 0 || count < frequency.times; }
        void waitOrEnd(float seconds);

        std::string cmd, dst, host, ip; // one of the last two
        std::int32_t port = 0;
        int version = 0; // of the last list that names it
        std::string nodeId;
        PingFrequency frequency;
        int count = 0; // begun so far
        eState state = kCompelete;
        float cooldown = 0; // seconds
    };
    enum class HostType { Ip, Domain };

    void QueryPingSvrList();
    void OnPingSvrListPayload(std::int64_t code, const stage::OptText& text);
    void addPingItem(const std::string& nodeId, const std::string& cmd, HostType type, const std::string& target,
                     const PingFrequency& frequency);
    void update(const std::shared_ptr<PingTask>& task, float seconds);
    void OnPingCallback(PingTask& task, const std::optional<PingResult>& result);
    static void ReportPingInfo(const PingTask& task, const PingResult& result);

    bool started = false;
    bool bSyncSvrConfig = false, bGetSvrConfig = false; // a list is asked for; the last answer was one
    float syncSvrTimeSinceLast = 0;                     // seconds since the last request
    int version = 0;
    std::map<std::pair<std::string, std::string>, std::shared_ptr<PingTask>> mapPingTasks; // by command and target
};

} // namespace app
