// Machines that are measured, one of them on this machine.
#include "app/backend/login_manager.h"
#include "app/backend/ping_manager.h"
#include "stage/scene/scene_object.h"
#include "support/backend.h"
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace app;
using testing::ContainsRegex;
using testing::HasSubstr;

namespace {

// Sends back what it gets, so many times.
class Peer {
public:
    // The port is left at 0, so the system picks a free one, and getsockname reads it back for the
    // target. The socket is bound before the thread starts, so no probe can come too early.
    explicit Peer(int answers) : m_socket(::socket(AF_INET, SOCK_DGRAM, 0)) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        ::bind(m_socket, reinterpret_cast<sockaddr*>(&place), size);
        ::getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &size);
        target = stage::format("127.0.0.1:{0}", ntohs(place.sin_port));
        // The address is captured by value because it is a local of the constructor, which returns
        // while the thread still runs.
        m_thread = std::thread([this, answers, place] {
            char data[8];
            sockaddr_in from{};
            socklen_t length = sizeof from;
            for (int left = answers; left > 0; --left) {
                // Expects exactly one byte, an 'e'. Anything else ends the thread, and later
                // probes get no answer.
                const auto got =
                    ::recvfrom(m_socket, data, sizeof data, 0, reinterpret_cast<sockaddr*>(&from), &length);
                if (got != 1 || data[0] != 'e') break;
                // Before the last answer it turns to itself. So the next datagram finds nobody, which its sender hears
                // at once; one that still arrived would keep him waiting.
                if (left == 1) ::connect(m_socket, reinterpret_cast<const sockaddr*>(&place), sizeof place);
                ::sendto(m_socket, data, 1, 0, reinterpret_cast<const sockaddr*>(&from), length);
            }
        });
    }
    // Waits until the thread has sent all its answers, so a test has to cause at least that many
    // probes or it hangs here. Closing comes afterwards because the thread uses the socket.
    ~Peer() {
        m_thread.join();
        ::close(m_socket);
    }

    std::string target;

private:
    int m_socket;
    std::thread m_thread;
};

class PingTest : public BackendTest {
protected:
    // The server is set before PingStart, which asks for the list of nodes. So each test begins
    // with that request open, and its first answer is the list.
    PingTest() {
        stage::newObject("GraphQuery")->add<GraphQuery>();
        GraphQuery::setApiSvr("https://a.example/graphql");
        manager = stage::newObject("PingManager")->add<PingManager>();
        step();
        manager->PingStart();
    }

    // Doubled braces become single ones in the format. The node's id contains an & so that the
    // report has to encode it.
    static std::string list(const std::string& cmd, const std::string& target, int times) {
        return stage::format(R"({{"data":[{{"node_id":"a&b","cmd":"{0}","frequency":{{"times":{1},"interval":0}},)"
                             R"("ip":["{2}"]}}]}})",
                             cmd, times, target);
    }
    // Until somebody asks the backend for something. The samples take real time: the app's must not run ahead of it.
    bool asks(std::chrono::milliseconds patience = std::chrono::seconds(30)) {
        const auto before = requests.size();
        // The limit counts real time, so a probe that never reports ends the wait with false
        // instead of blocking the test.
        const auto end = std::chrono::steady_clock::now() + patience;
        app.step(1); // no probe waits longer before it begins
        while (requests.size() == before && std::chrono::steady_clock::now() < end) {
            app.step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return requests.size() > before;
    }

    stage::Ref<PingManager> manager;
};

} // namespace

TEST_F(PingTest, SaysWhatIsLost) {
    EXPECT_THAT(requests.back().address, HasSubstr("/v1/metric/net/nodes"));
    // Three of the five probes are answered, which gives the lost_count=2 in the report.
    const Peer peer(3);
    answer(list("kcp_ping", peer.target, 1));
    ASSERT_TRUE(asks());
    EXPECT_THAT(requests.back().address,
                ContainsRegex("report\\?node_id=a%26b&cmd=kcp_ping&network=.*&dst=127.0.0.1%3A[0-9]+&dst_ip=127.0.0.1&"
                              "src_ip=&min_time=.*&total_count=5&lost_count=2$"));
    answer("{}");
    EXPECT_FALSE(asks(std::chrono::milliseconds(300))) << "once was enough";
}

TEST_F(PingTest, GoesOnWithWhatTheNewestListNames) {
    // With times at 0 nothing is reported, so the next request can only be the one for a new list.
    // It comes between 290 and 310 seconds.
    answer(list("ping", "127.0.0.1", 0));
    EXPECT_EQ(manager->curVersion(), 1);
    app.step(290);
    EXPECT_EQ(requests.size(), 1u);
    app.step(20);
    ASSERT_EQ(requests.size(), 2u);
    answer(list("ping", "127.0.0.1:7", 1)); // another one
    EXPECT_TRUE(asks());

    LoginManager::Instance()->onLogoutFinishEvent();
    const auto asked = requests.size();
    // 2000 seconds without a request, several times the interval of the list: signing out stops
    // the refreshing too. PingStart then asks at once.
    for (int i = 0; i < 20; ++i) app.step(100);
    EXPECT_EQ(requests.size(), asked);
    manager->PingStart();
    EXPECT_EQ(requests.size(), asked + 1);
}

TEST_F(PingTest, LeavesOutWhereNoProbeCanGo) {
    for (const char* address : {"a:b", "2001:db8::1", "2001:12::"}) {
        answer(list("ping", address + std::string(R"(","127.0.0.1)"), 1));
        EXPECT_TRUE(asks()) << "it goes on behind " << address;
        // Stopping and starting again makes the list the newest request, which is the one the next
        // round answers.
        LoginManager::Instance()->onLogoutFinishEvent();
        manager->PingStart();
    }
}

TEST_F(PingTest, AsksAgainSoonWhereTheListCannotBeRead) {
    // After an unreadable list the next attempt comes between 4 and 6 seconds later, not after the
    // usual interval. That attempt is also what the next round answers.
    for (const char* bad : {"", "{}", "no list", R"({"data":7})"}) {
        answer(bad);
        const auto asked = requests.size();
        app.step(4);
        EXPECT_EQ(requests.size(), asked) << bad;
        app.step(2);
        EXPECT_EQ(requests.size(), asked + 1) << bad;
    }
}

// Of 5 probes two came back, after 10 and 25: the average is 35 / 2 = 17 in whole numbers, and 5 -
// 2 = 3 are lost. Without samples the maximum is 0 and all 5 are lost. If the network was not
// reachable, none count as lost, whatever the total.
TEST(PingResult, CountsWhatCameBack) {
    const PingResult some(PingResult::OK, "", "", 5, {10, 25});
    EXPECT_EQ(std::tuple(some.minTime, some.maxTime, some.avgTime, some.lostCount), std::tuple(10, 25, 17, 3));
    const PingResult none(PingResult::OK, "", "", 5, {});
    EXPECT_EQ(std::tuple(none.maxTime, none.lostCount), std::tuple(0, 5));
    EXPECT_EQ(PingResult(PingResult::NetworkNotReachable, "", "", 5, {}).lostCount, 0);
}
