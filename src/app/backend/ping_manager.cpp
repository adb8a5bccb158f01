/*
 * Fetches the list of machines to measure and probes each at its own pace. onUpdate drives it: it
 * counts down the tasks, starts the probes that are due and asks for a new list after 300 seconds,
 * or after 5 while the last answer was none. A probe calls back into OnPingCallback, which reports
 * the result and sets the next wait. The list's version tells the tasks still wanted from those no
 * longer named. PingStart begins all this, and OnLogout halts it.
 */
#include "app/backend/ping_manager.h"
#include "app/backend/login_manager.h"
#include "settings/util.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/random.h"
#include "stage/device/platform.h"
#include "stage/net/address.h"

namespace app {
namespace {

// Each address and domain of a node becomes a task of its own, with the node's command and
// frequency.
struct PingNode {
    std::string node_id, cmd;
    PingFrequency frequency;
    std::vector<std::string> ip, domain; // each with a port, if it needs one
    DESCRIBE(PingNode, node_id, cmd, frequency, ip, domain)
};
struct PingConfigPayload {
    std::optional<std::vector<PingNode>> data;
    DESCRIBE(PingConfigPayload, data)
};

// So that not all begin at once.
float firstWait() { return stage::chance().between(0.f, 1.f); }

} // namespace

void PingManager::onStart() { LoginManager::Instance()->onLogoutFinishEvent.add({this, &PingManager::OnLogout}); }

void PingManager::PingStart() {
    // A second login without a logout between changes nothing.
    if (std::exchange(started, true)) return;
    bGetSvrConfig = false;
    // Tasks of the former login are at kStop, which UpdateFrequency does not lift. Left in the
    // map, they would be found again and never run.
    mapPingTasks.clear();
    QueryPingSvrList();
}

void PingManager::OnLogout() {
    started = false;
    stopAll();
    // Keeps a callback that still arrives from putting its task back to waiting.
    for (const auto& [name, task] : mapPingTasks) task->state = PingTask::kStop;
}

void PingManager::onUpdate() {
    if (!started) return;
    const auto seconds = float(stage::platform().clock.delta);
    for (const auto& [name, task] : mapPingTasks) update(task, seconds);
    syncSvrTimeSinceLast += seconds;
    // While a request is open the call returns at once and the seconds run on, so after a slow
    // failure the next request may follow immediately.
    if (syncSvrTimeSinceLast >= (bGetSvrConfig ? 300 : 5)) QueryPingSvrList();
}

// The list

void PingManager::QueryPingSvrList() {
    if (std::exchange(bSyncSvrConfig, true)) return;
    syncSvrTimeSinceLast = 0;
    // The manager may be gone when the answer comes, hence the reference that is checked.
    GraphQuery::HttpGet("/v1/metric/net/nodes", [manager = stage::Ref(this)](std::int64_t code, const auto& text) {
        if (manager) manager->OnPingSvrListPayload(code, text);
    });
}

void PingManager::OnPingSvrListPayload(std::int64_t code, const stage::OptText& text) {
    // Cleared before anything can go wrong: whichever way this ends early, the next request is
    // allowed and comes after the short wait.
    bSyncSvrConfig = bGetSvrConfig = false;
    if (!text) return stage::log("OnPingSvrListPayload content is null http code {0}", code);
    const auto payload = stage::Json::parse(*text).as<PingConfigPayload>();
    if (!payload.data) return stage::log("OnPingSvrListPayload j == null || j.data == null");
    // Raised before the tasks are added, which take the new number. If list 3 no longer names a
    // machine, its task stays at 2 and update passes over it until a later list names it again.
    ++version;
    for (const PingNode& node : *payload.data) {
        for (const auto& target : node.ip) addPingItem(node.node_id, node.cmd, HostType::Ip, target, node.frequency);
        for (const auto& target : node.domain)
            addPingItem(node.node_id, node.cmd, HostType::Domain, target, node.frequency);
    }
    bGetSvrConfig = true;
}

void PingManager::addPingItem(const std::string& nodeId, const std::string& cmd, HostType type,
                              const std::string& target, const PingFrequency& frequency) {
    if (cmd.empty() || target.empty()) return;
    // A known task is kept with its count and its remaining wait, so a new list does not start the
    // measuring afresh.
    const auto known = mapPingTasks.find({cmd, target});
    auto task = known == mapPingTasks.end() ? nullptr : known->second;
    if (!task) {
        task = std::make_shared<PingTask>();
        task->cmd = cmd, task->dst = target;
        // "host:8000" gives the host and port 8000; without a colon the port stays 0. A task whose
        // port cannot be read is dropped before it gets into the map.
        const auto parts = stage::split(target, ':');
        (type == HostType::Domain ? task->host : task->ip) = parts[0];
        const auto port = parts.size() > 1 ? stage::tryParse<std::int32_t>(parts[1]) : task->port;
        if (!port || parts.size() > 2) return; // an IPv6 address: no probe goes there
        task->port = *port;
    }
    task->UpdateFrequency(version, nodeId, frequency);
    mapPingTasks[{cmd, target}] = task;
}

// One machine

void PingManager::PingTask::waitOrEnd(float seconds) {
    // With 3 times wanted, the third probe brings count to 3 and the task is complete; below 0 it
    // goes on waiting.
    state = hasMore() ? kIdle : kCompelete;
    cooldown = seconds;
}

void PingManager::PingTask::UpdateFrequency(int listVersion, const std::string& node, const PingFrequency& wanted) {
    version = listVersion;
    nodeId = node;
    // At least one second, else an interval of 0 would start the next probe in the very next
    // frame.
    frequency = {wanted.times, std::max(wanted.interval, 1)};
    // New tasks begin as complete too, so this starts them, and wakes a finished one whose limit
    // has risen: from 3 to 5 means two more. A task that is waiting or probing is left as it is.
    if (state == kCompelete) waitOrEnd(firstWait());
}

void PingManager::update(const std::shared_ptr<PingTask>& task, float seconds) {
    if (task->version != version || task->state != PingTask::kIdle) return;
    task->cooldown -= seconds;
    if (task->cooldown > 0) return;
    ++task->count;
    // Set before the probe starts, because the callback may come at once, as for an unknown
    // command, and its new state must not be overwritten.
    task->state = PingTask::kPing;
    constexpr int samples = 5;
    // Holding the task itself keeps it alive even if the map is cleared meanwhile.
    const PingCallback callback = [this, task](const auto& result) { OnPingCallback(*task, result); };
    if (task->cmd == "ping")
        run(PingProbe::Do(task->host, task->ip, samples, callback));
    else if (task->cmd == "kcp_ping")
        run(KcpPingProbe::Do(task->host, task->ip, task->port, samples, callback));
    else
        callback({});
}

void PingManager::OnPingCallback(PingTask& task, const std::optional<PingResult>& result) {
    // A probe whose samples were all lost is still OK and is reported; one without a network is
    // not.
    if (result && result->IsOK()) ReportPingInfo(task, *result);
    if (task.state != PingTask::kStop) task.waitOrEnd(float(task.frequency.interval));
}

void PingManager::ReportPingInfo(const PingTask& task, const PingResult& result) {
    std::string query;
    const auto add = [&](const char* name, const auto& value) {
        query +=
            stage::format("{0}{1}={2}", query.empty() ? "?" : "&", name, stage::escaped(stage::format("{0}", value)));
    };
    add("node_id", task.nodeId);
    add("cmd", task.cmd);
    add("network", settings::Util::GetNetworkTypeString());
    add("dst", task.dst);
    add("dst_ip", result.ip);
    add("src_ip", result.srcIp);
    add("min_time", result.minTime);
    add("max_time", result.maxTime);
    add("avg_time", result.avgTime);
    add("total_count", result.totalCount);
    add("lost_count", result.lostCount);
    // Nobody waits for the answer, and a report that is lost is not repeated.
    GraphQuery::HttpGet("/v1/metric/net/report" + query, [](std::int64_t, const stage::OptText&) {});
}

} // namespace app
