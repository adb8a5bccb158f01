/*
 * Tells the kind of network from the system's own tables: finds the card of the default route,
 * then looks up what kind of device that card is. A file that is not there reads as empty, which
 * ends as no route, or as a card that is no modem.
 */
#include "stage/device/network.h"
#include "stage/core/text.h"

namespace stage {
namespace {

std::string told(const std::string& path) { return hasFile(path) ? readText(path) : std::string(); }

// The network card that all takes for which there is no other route; empty without one.
std::string cardOfDefaultRoute(const std::string& tables) {
    const std::string routes = told(tables + "/route"), newerRoutes = told(tables + "/ipv6_route");
    for (const std::string_view route : split(routes, '\n')) {
        const auto columns = split(route, '\t');
        // A destination of zeros is the default route; the heading line never matches.
        if (columns.size() > 1 && columns[1] == "00000000") return std::string(columns[0]);
    }
    // The newer table writes 32 hexadecimal digits, then the prefix length, here 0.
    const std::string everybody = std::string(32, '0') + " 00 ";
    for (const std::string_view route : split(newerRoutes, '\n')) {
        const std::string_view card = route.substr(route.rfind(' ') + 1);
        if (route.starts_with(everybody) && card != "lo") return std::string(card); // that one leads nowhere
    }
    return {};
}

} // namespace

Reachability reachability(const std::string& system) {
    const std::string card = cardOfDefaultRoute(system + "/proc/net");
    if (card.empty()) return Reachability::none;
    const bool isModem = told(system + "/sys/class/net/" + card + "/uevent").find("DEVTYPE=wwan") != std::string::npos;
    return isModem ? Reachability::carrier : Reachability::localNetwork;
}

} // namespace stage
