/*
 * Exercises name lookup, datagrams and echo timing against the loopback address, with a plain
 * socket standing in as the far end.
 */
#include "stage/core/error.h"
#include "stage/net/probe.h"
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace stage;

TEST(Probe, HostsAreLookedUp) {
    EXPECT_THAT(lookUp("localhost"), testing::Contains("127.0.0.1"));
    EXPECT_THROW(lookUp("no such host"), NotFound);
}

TEST(Probe, DatagramsGoThereAndBackOrTimeOut) {
    const int other = ::socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    // The port in place is zero, so the system picks a free one, and getsockname then writes it
    // back for the peer to aim at.
    ASSERT_EQ(::bind(other, reinterpret_cast<sockaddr*>(&place), size), 0);
    ASSERT_EQ(::getsockname(other, reinterpret_cast<sockaddr*>(&place), &size), 0);

    UdpPeer peer("127.0.0.1", ntohs(place.sin_port), 0.05);
    peer.send(asBytes("e"));
    char data[8];
    // Receiving overwrites place with the sender's address, which is where the reply goes.
    ASSERT_EQ(::recvfrom(other, data, sizeof data, 0, reinterpret_cast<sockaddr*>(&place), &size), 1);
    ASSERT_EQ(::sendto(other, data, 1, 0, reinterpret_cast<const sockaddr*>(&place), size), 1);
    EXPECT_EQ(asText(peer.receive()), "e");
    EXPECT_THROW(peer.receive(), Error);
    ::close(other);
    EXPECT_THROW(UdpPeer("localhost", 1, 1), Error) << "that is a name, not an address";
}

TEST(Probe, AnEchoFinishesEvenWhereItIsForbidden) {
    Echo echo("127.0.0.1");
    while (!echo.finished()) std::this_thread::yield();
    EXPECT_LT(echo.milliseconds(), 1000);
    // An echo that cannot be sent counts as finished at once, with a negative time.
    Echo nowhere("no address");
    EXPECT_TRUE(nowhere.finished());
    EXPECT_LT(nowhere.milliseconds(), 0);
}
