/*
 * Measures the way to other machines with IPv4 sockets: names are looked up, datagrams exchanged,
 * or one ICMP echo timed. Sockets are connected to their peer, so later calls name no address.
 * UdpPeer blocks up to its time limit and throws on failure, while Echo does not block and reports
 * failure as a finished request without a time.
 */
#include "stage/net/probe.h"
#include "stage/core/error.h"
#include "stage/core/text.h"
#include "stage/device/platform.h"
#include <arpa/inet.h>
#include <cerrno>
#include <netdb.h>
#include <netinet/ip_icmp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace stage {
namespace {

// Reads errno, so it must follow the failed call with nothing between that could change it.
[[noreturn]] void fail(std::string_view what) {
    throw Error(format("cannot {0}: {1}", what, std::generic_category().message(errno)));
}

// Takes numeric addresses, no host names. On datagram sockets connect sends nothing; it fixes the
// peer and keeps out what others send.
bool connectTo(int socket, const std::string& address, std::uint16_t port) {
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(port);
    if (::inet_pton(AF_INET, address.c_str(), &target.sin_addr) != 1) {
        // inet_pton leaves errno alone when the text is no address.
        errno = EINVAL;
        return false;
    }
    return ::connect(socket, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0;
}

} // namespace

std::vector<std::string> lookUp(const std::string& host) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM; // else each address comes once for every type
    addrinfo* first = nullptr;
    if (const int result = ::getaddrinfo(host.c_str(), nullptr, &wanted, &first))
        throw NotFound(format("cannot look up {0}: {1}", host, ::gai_strerror(result)));
    std::vector<std::string> addresses;
    for (const addrinfo* entry = first; entry; entry = entry->ai_next) {
        char text[INET_ADDRSTRLEN];
        const auto* address = reinterpret_cast<const sockaddr_in*>(entry->ai_addr);
        addresses.emplace_back(::inet_ntop(AF_INET, &address->sin_addr, text, sizeof text));
    }
    ::freeaddrinfo(first);
    return addresses;
}

UdpPeer::UdpPeer(const std::string& address, std::uint16_t port, double timeOut)
    : m_socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0)) {
    // Split into whole seconds and microseconds: 1.5 becomes 1 and 500000. The system takes 0 as
    // no limit.
    const timeval limit{time_t(timeOut), suseconds_t((timeOut - double(time_t(timeOut))) * 1e6)};
    if (m_socket >= 0 && ::setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit) == 0 &&
        ::setsockopt(m_socket, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit) == 0 &&
        connectTo(m_socket, address, port))
        return;
    // The destructor does not run when a constructor throws, so the socket is closed here; close
    // may overwrite errno.
    const int why = errno;
    ::close(m_socket);
    errno = why;
    fail(format("reach {0}", address));
}

UdpPeer::~UdpPeer() { ::close(m_socket); }

void UdpPeer::send(BytesView datagram) {
    if (::send(m_socket, datagram.data(), datagram.size(), 0) < 0) fail("send");
}

Bytes UdpPeer::receive() {
    // Larger than the longest UDP datagram, so nothing is cut off. A size of 0 is a valid, empty
    // datagram.
    Bytes datagram(65536);
    const ssize_t size = ::recv(m_socket, datagram.data(), datagram.size(), 0);
    if (size < 0) fail("receive");
    datagram.resize(std::size_t(size));
    return datagram;
}

Echo::Echo(const std::string& address)
    : m_socket(::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_ICMP))
    , m_sent(platform().clock.realTime()) {
    // The rest stays zero: for this kind of socket the system fills in identifier and checksum.
    icmphdr request{};
    request.type = ICMP_ECHO;
    if (m_socket < 0 || (connectTo(m_socket, address, 0) && ::send(m_socket, &request, sizeof request, 0) > 0)) return;
    ::close(m_socket);
    m_socket = -1;
}

Echo::~Echo() {
    if (m_socket >= 0) ::close(m_socket);
}

bool Echo::finished() {
    if (m_socket < 0) return true;
    icmphdr reply;
    const ssize_t size = ::recv(m_socket, &reply, sizeof reply, 0);
    // Nothing has come yet. No time limit applies here; the caller decides when to give up.
    if (size < 0 && (errno == EAGAIN || errno == EINTR)) return false;
    // Timed when asked, not on arrival: sent at 10.0 and seen at 10.25 gives 250. Other outcomes
    // leave -1.
    if (size >= ssize_t(sizeof reply) && reply.type == ICMP_ECHOREPLY)
        m_milliseconds = int((platform().clock.realTime() - m_sent) * 1000);
    ::close(m_socket);
    m_socket = -1;
    return true;
}

} // namespace stage
