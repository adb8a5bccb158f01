// Measures how long the way to another machine and back takes.
#pragma once
#include "stage/core/routine.h"
#include <cstdint>
#include <string>

namespace app {

struct PingResult {
    enum Status { OK, NetworkNotReachable };

    // With the milliseconds of all samples that came back.
    PingResult(Status status, std::string host, std::string ip, int count, const std::vector<int>& times);
    bool IsOK() const { return status == OK; }

    Status status;
    std::string host, ip, srcIp;
    int maxTime = 0, minTime = 0, avgTime = 0; // milliseconds
    int totalCount = 0, lostCount = 0;
};
// None when the measurement itself failed.
using PingCallback = std::function<void(const std::optional<PingResult>&)>;

// The host may be empty, then the address counts alone. Else it is looked up first.
namespace PingProbe { // by echo requests
stage::Routine<> Do(std::string host, std::string ip, int count, PingCallback callback);
}
namespace KcpPingProbe { // by datagrams that the other side sends back
stage::Routine<> Do(std::string host, std::string ip, int port, int count, PingCallback callback);
// Waits: for background tasks.
PingResult Probe(const std::string& host, std::string ip, int port, int count);
} // namespace KcpPingProbe

} // namespace app
