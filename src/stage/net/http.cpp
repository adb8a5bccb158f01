/*
 * Carries HTTP requests over libcurl and hands out their answers. A transfer is set up by begin
 * and then moved on by whichever thread calls step: a worker for send, the reading thread itself
 * for HttpStream. During step, libcurl calls back to store the body, watch the headers and count
 * the bytes sent. The end keeps an order: the outcome goes into result, the connections go back to
 * the pool, then over is set and waiters wake. Where the platform brings a network function of its
 * own, libcurl is left out and the answer arrives through a callback.
 */
#include "stage/net/http.h"
#include "stage/core/background.h"
#include "stage/core/text.h"
#include "stage/device/platform.h"
#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <curl/curl.h>
#include <mutex>

namespace stage {
namespace {

// The length is given because the list holds a zero character, at which a plain literal would
// stop. A zero would also cut short the C strings that libcurl gets.
bool hasLineBreak(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos; }

// Transfers lend each other their open connections. Never destroyed: workers may still use it while the program ends.
class Connections {
public:
    static Connections& shared() {
        static Connections& connections = *new Connections;
        return connections;
    }
    // A multi handle keeps its connections open but must not be used by two threads at once, so it
    // leaves the list while it is lent. With none idle, a new one is made.
    CURLM* borrow() {
        const std::lock_guard lock(m_mutex);
        if (m_idle.empty()) return curl_multi_init();
        CURLM* connections = m_idle.back();
        m_idle.pop_back();
        return connections;
    }
    void giveBack(CURLM* connections) {
        const std::lock_guard lock(m_mutex);
        m_idle.push_back(connections);
    }

private:
    Connections() {
        // open borrows from here before it makes its easy handle, so this runs ahead of the other
        // libcurl calls.
        curl_global_init(CURL_GLOBAL_DEFAULT);
        std::signal(SIGPIPE, SIG_IGN); // a server that hangs up must not end the program
    }

    std::mutex m_mutex;
    std::vector<CURLM*> m_idle;
};

// The program waits for its workers when it ends. Made after them, this goes first and ends what they still transfer.
std::atomic<bool> ending = false;
struct Ending {
    Ending() {
        // The empty task completes whatever statics runOnWorker builds on first use before this
        // object is complete; statics are destroyed in the reverse order.
        runOnWorker([] {});
    }
    ~Ending() { ending = true; }
};

} // namespace

// One request. A single thread steps it; the others look at what is atomic, and at the result once it is over.
class HttpTransfer {
public:
    explicit HttpTransfer(const HttpRequest& request) : m_request(request) {}
    ~HttpTransfer() { close(); }

    static std::shared_ptr<HttpTransfer> begin(const HttpRequest& request);

    // Waits until something happens.
    void step();
    void abort();
    std::int64_t bodySize() const { return std::int64_t(m_request.body.size()); }

    const bool isReal = !platform().network;
    // Belongs to whoever writes the answer until over is set; other threads read it after that.
    HttpResult result;
    std::atomic<std::int64_t> received = 0;
    std::atomic<std::int64_t> length = -1;
    std::atomic<std::int64_t> sent = 0;
    std::atomic<bool> over = false;

private:
    using Time = std::chrono::steady_clock::time_point;

    void open();
    void close();
    void readHead();
    void answer(const HttpResult& answered);
    void end();
    bool isSilent();
    bool leadsElsewhere(const std::string& location) const;
    void forgetWhoAsks();
    static std::size_t receive(char* data, std::size_t, std::size_t size, void* transfer);
    static std::size_t receiveHeader(char* data, std::size_t, std::size_t size, void* transfer);
    static int notePace(void* transfer, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent);

    const HttpRequest m_request;
    std::size_t m_headSize = 0;
    std::int64_t m_receivedBefore = 0;
    Time m_quietSince = std::chrono::steady_clock::now();
    std::atomic<bool> m_aborted = false;
    std::atomic<bool> m_answered = false; // in place of the network
    CURL* m_easy = nullptr;
    CURLM* m_connections = nullptr;
    curl_slist* m_headers = nullptr;
    char m_error[CURL_ERROR_SIZE] = "";
};

std::shared_ptr<HttpTransfer> HttpTransfer::begin(const HttpRequest& request) {
    if (hasLineBreak(request.method)) throw ArgumentError("the method has a line break");
    const auto transfer = std::make_shared<HttpTransfer>(request);
    // The callback shares ownership, so an answer that comes after the caller has let go still
    // finds its transfer.
    if (transfer->isReal)
        transfer->open();
    else
        platform().network(request, [transfer](const HttpResult& result) { transfer->answer(result); });
    return transfer;
}

void HttpTransfer::open() {
    static const Ending atExit;
    m_connections = Connections::shared().borrow();
    m_easy = curl_easy_init();
    // curl_easy_setopt is variadic and converts nothing: numbers must arrive as long, hence the L,
    // or as curl_off_t where the option ends in LARGE.
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(m_easy, option, value); };
    const std::string address = replaced(m_request.address, " ", "%20"); // servers list them as people write them
    set(CURLOPT_URL, address.c_str());
    set(CURLOPT_DEFAULT_PROTOCOL, "none"); // an address without a scheme is no address
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 20L); // servers may send each other round in circles
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_ERRORBUFFER, m_error);
    set(CURLOPT_WRITEFUNCTION, &receive);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_HEADERFUNCTION, &receiveHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_XFERINFOFUNCTION, &notePace);
    set(CURLOPT_XFERINFODATA, this);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_QUICK_EXIT, 1L); // nobody waits for a server's name any more once the request is over
    // With a body, libcurl is set up for a POST whatever the method, and the name is put right
    // below: a PUT of 10 bytes is a POST of 10 bytes with CUSTOMREQUEST "PUT". libcurl does not
    // copy the body, so m_request has to outlive the handle.
    const bool sends = m_request.method == "POST" || !m_request.body.empty();
    if (sends) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(m_request.body.size()));
        set(CURLOPT_POSTFIELDS, m_request.body.empty() ? "" : asText(m_request.body).data());
    } else if (m_request.method == "HEAD") {
        set(CURLOPT_NOBODY, 1L);
    }
    if (m_request.method != (sends ? "POST" : "GET")) set(CURLOPT_CUSTOMREQUEST, m_request.method.c_str());
    // libcurl takes "Name:" with nothing behind it as an order to leave that header out, and
    // "Name;" as one to send it empty.
    for (const auto& [name, value] : m_request.headers) // an empty value has a form of its own
        m_headers = curl_slist_append(m_headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
    m_headers = curl_slist_append(m_headers, "Expect:"); // else a long body waits a second for leave to come
    set(CURLOPT_HTTPHEADER, m_headers);
    curl_multi_add_handle(m_connections, m_easy);
}

// Runs at the end of step and again from the destructor, where the cleared m_easy stops it. The
// easy handle must leave the multi handle before that is given back, or the next borrower would
// drive this transfer too.
void HttpTransfer::close() {
    if (!m_easy) return;
    curl_multi_remove_handle(m_connections, m_easy);
    curl_easy_cleanup(m_easy);
    curl_slist_free_all(m_headers);
    Connections::shared().giveBack(m_connections);
    m_easy = nullptr;
}

void HttpTransfer::step() {
    if (!isReal) return over.wait(false);
    curl_multi_poll(m_connections, nullptr, 0, 100, nullptr); // milliseconds: to notice an abort soon enough
    int running = 0;
    curl_multi_perform(m_connections, &running);
    // Asked first, so an abort wins even over an answer that has just become complete.
    if (m_aborted || ending) {
        result.failure = "the request was aborted";
    } else if (running) {
        if (!isSilent()) return;
        result.failure = format("nothing came for {0} seconds", m_request.timeOut);
    } else {
        int left;
        const CURLMsg* message = curl_multi_info_read(m_connections, &left);
        const CURLcode code = message ? message->data.result : CURLE_FAILED_INIT;
        // Needs m_easy, so it comes before close. It also covers answers without a body, for which
        // receive did not run.
        readHead();
        // A callback that refused has already left its reason in failure; libcurl would merely
        // report a failed write.
        if (code != CURLE_OK && result.failure.empty()) result.failure = *m_error ? m_error : curl_easy_strerror(code);
    }
    close(); // whoever sees the end may send the next request over the same connection
    end();
}

// Counts from the last step that saw new bytes of the body, or from construction. With a timeOut
// of 5 and the last bytes seen at second 3, the first step after second 8 fails. Bytes sent do not
// count.
bool HttpTransfer::isSilent() {
    const Time now = std::chrono::steady_clock::now();
    if (std::exchange(m_receivedBefore, received) != received) m_quietSince = now;
    return m_request.timeOut > 0 && now - m_quietSince > std::chrono::duration<double>(m_request.timeOut);
}

void HttpTransfer::abort() {
    // The stepping thread notices this after its poll, which lasts 100 milliseconds at the
    // longest.
    m_aborted = true;
    if (!isReal) answer({.failure = "the request was aborted"});
}

void HttpTransfer::end() {
    over = true;
    over.notify_all();
}

void HttpTransfer::readHead() {
    long status = 0;
    curl_off_t bodyLength = -1;
    curl_easy_getinfo(m_easy, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(m_easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &bodyLength);
    result.status = status;
    length = bodyLength;
}

// Takes less than what came: that ends the transfer.
constexpr std::size_t refused = 0;

std::size_t HttpTransfer::receive(char* data, std::size_t, std::size_t size, void* self) {
    HttpTransfer& transfer = *static_cast<HttpTransfer*>(self);
    // On the first piece, status and length must be filled in at once: HttpStream looks at them as
    // soon as there is a body.
    if (transfer.received == 0) transfer.readHead();
    // Counts what is held now, not what came in total. With a limit of 100, 90 held and 20
    // arriving make 110 and are refused; had a stream taken the 90 out before, the 20 would pass.
    if (transfer.result.body.size() + size > transfer.m_request.mostBytes) {
        transfer.result.failure = format("the answer is longer than {0} bytes", transfer.m_request.mostBytes);
        return refused;
    }
    append(transfer.result.body, asBytes({data, size}));
    transfer.received += std::int64_t(size);
    return size;
}

// Called for each line of each answer's head, and for what may follow a body.
std::size_t HttpTransfer::receiveHeader(char* data, std::size_t, std::size_t size, void* self) {
    constexpr std::size_t most = 1 << 20;
    HttpTransfer& transfer = *static_cast<HttpTransfer*>(self);
    // The sum runs on through redirects, so the limit of 1048576 bytes is for the heads of the
    // whole chain.
    if ((transfer.m_headSize += size) > most) {
        transfer.result.failure = "the answer's headers do not end";
        return refused;
    }
    std::string_view line = trimmed({data, size});
    constexpr std::string_view name = "location:";
    if (sameText(line.substr(0, name.size()), name) &&
        transfer.leadsElsewhere(std::string(trimmed(line.substr(name.size())))))
        transfer.forgetWhoAsks();
    return size;
}

// Compares scheme, host and port, with the scheme's usual port filled in. From "https a 443 ", a
// relative location gives the same text and stays; plain http on the same host gives "http a 80 "
// and leads elsewhere.
bool HttpTransfer::leadsElsewhere(const std::string& location) const {
    const char* here = nullptr;
    curl_easy_getinfo(m_easy, CURLINFO_EFFECTIVE_URL, &here);
    const auto server = [&](const char* address) {
        const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
        curl_url_set(parts.get(), CURLUPART_URL, here, 0);
        if (address) curl_url_set(parts.get(), CURLUPART_URL, address, 0); // relative ones too
        std::string name;
        for (const CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT})
            if (char* text = nullptr; curl_url_get(parts.get(), part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK) {
                name += std::string(text) + " ";
                curl_free(text);
            }
        return name;
    };
    return !sameText(server(nullptr), server(location.c_str()));
}

// Only what describes the bodies goes on.
void HttpTransfer::forgetWhoAsks() {
    // libcurl keeps the pointer to the list, so the new one is set before the old is freed. The
    // missing colon lets "accept" match Accept-Language as well. What is dropped stays dropped on
    // later redirects, even on the way back to the first server.
    curl_slist* kept = nullptr;
    for (const curl_slist* header = m_headers; header; header = header->next)
        for (const std::string_view name : {"accept", "content-type:", "range:", "expect:"})
            if (sameText(std::string_view(header->data).substr(0, name.size()), name))
                kept = curl_slist_append(kept, header->data);
    curl_easy_setopt(m_easy, CURLOPT_HTTPHEADER, kept);
    curl_slist_free_all(std::exchange(m_headers, kept));
}

int HttpTransfer::notePace(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
    static_cast<HttpTransfer*>(self)->sent = sent;
    return 0;
}

void HttpTransfer::answer(const HttpResult& answered) {
    // An abort and the platform's answer may meet; the first writes result, the later one must
    // leave it alone.
    if (m_answered.exchange(true)) return;
    result = answered;
    length = received = std::int64_t(result.body.size());
    end();
}

void HttpHeaders::set(std::string_view name, std::string_view value) {
    // Checked before the erasure, so a refused value leaves the former one in place.
    if (hasLineBreak(name) || hasLineBreak(value)) throw ArgumentError(format("the header {0} has a line break", name));
    std::erase_if(m_entries, [&](const auto& entry) { return sameText(entry.first, name); });
    m_entries.emplace_back(name, value);
}

// The pointer leads into m_entries and holds until the next set.
const std::string* HttpHeaders::find(std::string_view name) const {
    for (const auto& [known, value] : m_entries)
        if (sameText(known, name)) return &value;
    return nullptr;
}

std::string HttpResult::error() const { return httpError() ? format("HTTP status {0}", status) : failure; }

HttpCall send(const HttpRequest& request) {
    // The worker shares the transfer, so it outlives a dropped call: the drop aborts it, step ends
    // it, and the loop stops.
    const auto transfer = HttpTransfer::begin(request);
    if (transfer->isReal)
        runOnWorker([transfer] {
            while (!transfer->over) transfer->step();
        });
    return HttpCall(transfer);
}

HttpCall::~HttpCall() {
    if (m_transfer) m_transfer->abort();
}

bool HttpCall::done() const { return !m_transfer || m_transfer->over; }

std::int64_t HttpCall::received() const { return m_transfer ? m_transfer->received.load() : 0; }

float HttpCall::progress() const {
    if (done()) return 1;
    // An unknown length of -1 counts as 0. With 100 bytes to send and 300 to come, 100 sent and
    // 100 received give 200 / 400 = 0.5.
    const std::int64_t up = m_transfer->bodySize(), down = std::max<std::int64_t>(0, m_transfer->length);
    return up + down > 0 ? float(m_transfer->sent + received()) / float(up + down) : 0;
}

HttpResult HttpCall::get() {
    // Empties the call, so a second get throws, and the destructor has nothing left to abort.
    const std::shared_ptr<HttpTransfer> transfer = std::exchange(m_transfer, nullptr);
    if (!transfer) throw Error("the request has no result");
    transfer->over.wait(false);
    return std::move(transfer->result);
}

HttpStream::HttpStream(const HttpRequest& request) : m_transfer(HttpTransfer::begin(request)) {}

HttpStream::~HttpStream() = default;

// Steps the transfer on the caller's own thread, so nothing is fetched between reads. The error is
// checked on every call: a failure is thrown even if pieces are still unread.
void HttpStream::waitForBody() {
    while (!m_transfer->over && m_transfer->result.body.empty()) m_transfer->step();
    const std::string error = m_transfer->result.error();
    if (!error.empty()) throw Error(error);
}

std::int64_t HttpStream::length() {
    waitForBody();
    return m_transfer->length;
}

Bytes HttpStream::read() {
    waitForBody();
    // Taking the piece out makes the next call step again and frees room under mostBytes.
    return std::exchange(m_transfer->result.body, {});
}

void HttpStream::abort() { m_transfer->abort(); }

} // namespace stage
