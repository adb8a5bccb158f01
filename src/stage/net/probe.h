// How far away another machine is. The look-up and the UDP peer wait: they are for background tasks.
#pragma once
#include "stage/core/bytes.h"

namespace stage {

// IPv4 addresses of a host, "192.0.2.1", in the order in which to try them. An unknown host is a not-found error.
std::vector<std::string> lookUp(const std::string& host);

// Exchanges datagrams with one address. What fails or takes too long is an error.
class UdpPeer {
public:
    // The time-out is for each call, in seconds.
    UdpPeer(const std::string& address, std::uint16_t port, double timeOut);
    ~UdpPeer();
    UdpPeer(const UdpPeer&) = delete;
    UdpPeer& operator=(const UdpPeer&) = delete;

    void send(BytesView datagram);
    Bytes receive();

private:
    int m_socket;
};

// An echo request, sent when it is made. Ask it once a frame.
class Echo {
public:
    explicit Echo(const std::string& address);
    ~Echo();
    Echo(const Echo&) = delete;
    Echo& operator=(const Echo&) = delete;

    bool finished();
    // Of the way there and back; below 0 when there is no answer, or the system does not let us ask.
    int milliseconds() const { return m_milliseconds; }

private:
    int m_socket; // below 0 once it is finished
    double m_sent;
    int m_milliseconds = -1;
};

} // namespace stage
