// HTTP. A frame never waits for it: send a request and await the call in a routine, or ask it once a frame. Worker
// threads read long bodies piece by piece. Certificates are always checked; nothing is retried here. A redirect to
// another server takes along none of the headers that name the player or the device.
#pragma once
#include "stage/core/bytes.h"
#include <memory>
#include <utility>

namespace stage {

// A name appears once, whatever its case; the last value wins.
class HttpHeaders {
public:
    // A line break is an argument error: it would begin another header.
    void set(std::string_view name, std::string_view value);
    // None when there is no such header.
    const std::string* find(std::string_view name) const;
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

private:
    std::vector<std::pair<std::string, std::string>> m_entries;
};

struct HttpRequest {
    std::string address;
    std::string method = "GET";
    HttpHeaders headers{};
    Bytes body{};
    std::size_t mostBytes = 64 << 20; // of the answer that are kept at a time; more is a failure
    double timeOut = 0;               // seconds without a byte of the answer that are a failure; 0: none
};

struct HttpResult {
    std::int64_t status = 0; // 0 when no answer began
    Bytes body{};
    std::string failure{}; // why there is no whole answer; empty when there is

    bool networkError() const { return !failure.empty(); }
    bool httpError() const { return !networkError() && status >= 400; }
    // Empty when all went well.
    std::string error() const;
    std::string_view text() const { return asText(body); }
};

class HttpTransfer;

// A request on its way. Dropping it ends it without an answer.
class HttpCall {
public:
    HttpCall() = default;
    explicit HttpCall(std::shared_ptr<HttpTransfer> transfer) : m_transfer(std::move(transfer)) {}
    HttpCall(HttpCall&&) = default;
    HttpCall& operator=(HttpCall&& other) noexcept {
        std::swap(m_transfer, other.m_transfer);
        return *this;
    }
    ~HttpCall();

    bool done() const;
    float progress() const; // 0 to 1, of both bodies; 0 while the length is unknown
    std::int64_t received() const;
    // Waits for the end and gives the result, once.
    HttpResult get();

private:
    std::shared_ptr<HttpTransfer> m_transfer;
};

[[nodiscard]] HttpCall send(const HttpRequest& request);

// For worker threads: `length` and `read` wait. A request that fails, be it by its status, is an error. For a part of
// the body, set the header "Range".
class HttpStream {
public:
    explicit HttpStream(const HttpRequest& request);
    HttpStream(const HttpStream&) = delete;
    HttpStream& operator=(const HttpStream&) = delete;
    ~HttpStream();

    // Of the body; -1 when the server doesn't tell.
    std::int64_t length();
    // The next piece of the body; empty at its end.
    Bytes read();
    // From any thread: whoever waits gets an error.
    void abort();

private:
    void waitForBody();

    std::shared_ptr<HttpTransfer> m_transfer;
};

} // namespace stage
