// The platform's backend, in the network's place. Answers take a frame at least, as they do on any network.
//
//     client::Backend& backend = client::playBackend(app);
//     backend.treat("joinGameV2", {.error = 1058, .retryable = true}); // the next one is refused
//     backend.treat("leaveGameV1", {.lost = true});                    // and that one never answered
#pragma once
#include "client/demo/people.h"
#include <deque>
#include <functional>

namespace stage {
class App;
struct HttpRequest;
struct HttpResult;
} // namespace stage

namespace client {

class Backend {
public:
    Rooms rooms; // with the demo's games, until they are changed
    People people;

    // What becomes of a request. Unless it comes to nothing, the backend does what it is asked after `delay`.
    struct Treatment {
        double delay = 0;       // seconds
        bool lost = false;      // never answered: whoever asked gives up by himself
        bool cutOff = false;    // ends with a network error
        std::int32_t error = 0; // refused with this code ...
        bool retryable = false; // ... and perhaps not the next time
    };
    // For one request of that name. Several are used up in their order.
    void treat(std::string operation, Treatment treatment) { m_treatments[std::move(operation)].push_back(treatment); }
    void treatWell() { m_treatments.clear(); } // from now on

    // All so far, by the names of their first operations: "playTeamGame", "matchplay" for "/p/play/matchplay".
    std::vector<std::string> requests;
    std::size_t unanswered() const { return m_waiting.size(); }

private:
    friend Backend& playBackend(stage::App& app);
    using Reply = std::function<void(const stage::HttpResult&)>;
    struct Asked;
    struct Waiting {
        double due; // never, if it is infinite
        std::function<stage::HttpResult()> answer;
        Reply reply;
    };

    void receive(const stage::HttpRequest& request, Reply reply);
    void step();
    stage::HttpResult answer(const Asked& asked, const Treatment& treatment);

    std::map<std::string, std::deque<Treatment>> m_treatments;
    std::vector<Waiting> m_waiting; // in order of arrival
};

// Takes the network's place until the app ends.
Backend& playBackend(stage::App& app);

} // namespace client
