// An app whose requests a test answers in the network's place.
#pragma once
#include "stage/net/http.h"
#include "support/app.h"
#include <vector>

// Nothing is sent: each request is kept together with its callback, at the same index in two
// lists. A test lets the code ask, then answers the latest request, so there has to be one.
class BackendTest : public AppTest {
protected:
    using Answer = std::function<void(const stage::HttpResult&)>;

    BackendTest() {
        platform.network = [this](const stage::HttpRequest& request, Answer answer) {
            EXPECT_GT(request.timeOut, 0) << request.address << " is never asked for again if no answer comes";
            requests.push_back(request);
            answers.push_back(std::move(answer));
        };
    }

    // To the latest request; it arrives in the next frame.
    void answer(std::string_view body, std::int64_t status = 200) {
        // The status defaults to 200; an error status still arrives as an answer, unlike fail(),
        // which gives a failure text.
        stage::HttpResult result{.status = status};
        stage::append(result.body, stage::asBytes(body));
        answers.back()(result);
        step();
    }
    void fail() {
        answers.back()({.failure = "no way"});
        step();
    }
    std::string header(std::string_view name) const {
        const std::string* value = requests.back().headers.find(name);
        // A text instead of a null pointer, so that tests can compare it directly.
        return value ? *value : "none";
    }
    std::string body() const { return std::string(stage::asText(requests.back().body)); }

    std::vector<stage::HttpRequest> requests;
    std::vector<Answer> answers;
};
