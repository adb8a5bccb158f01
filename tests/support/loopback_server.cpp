/*
 * Listens on a loopback port, with one thread that accepts clients and starts a further thread for
 * each of them. Such a thread collects bytes until a whole request is there, passes it to the
 * answer function and sends back what that gives. The destructor shuts the open sockets down to
 * wake threads that wait in a read, then joins them. m_mutex guards the list of these sockets, and
 * m_open counts the clients whose sockets are not closed yet.
 */
#include "support/loopback_server.h"
#include <algorithm>
#include <arpa/inet.h>
#include <csignal>
#include <openssl/ssl.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace {

// The certificate names itself as issuer, is signed with its own key and holds for an hour from
// now. The context takes its own references to both, so they are freed here; the caller owns the
// context.
SSL_CTX* selfSigned() {
    std::signal(SIGPIPE, SIG_IGN); // OpenSSL writes to clients that have hung up
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("127.0.0.1"), -1, -1,
                               0);
    X509_set_issuer_name(certificate, name);
    X509_sign(certificate, key, EVP_sha256());

    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    X509_free(certificate);
    EVP_PKEY_free(key);
    return context;
}

// A socket, with TLS where there is a context.
class Connection {
public:
    // The handshake waits for the client, on the client's own thread. If it fails, m_open is false
    // and the first receive() ends the conversation.
    Connection(int socket, SSL_CTX* tls) : m_socket(socket) {
        if (!tls) return;
        m_ssl = SSL_new(tls);
        SSL_set_fd(m_ssl, socket);
        m_open = SSL_accept(m_ssl) == 1;
    }
    // SSL_free accepts null, and it leaves the socket open, because SSL_set_fd does not hand over
    // ownership: serve() closes it later.
    ~Connection() { SSL_free(m_ssl); }

    // Appends what comes next; false once the client hung up.
    bool receive(std::string& text) {
        char data[4096];
        const long size = !m_open ? 0
                          : m_ssl ? SSL_read(m_ssl, data, sizeof data)
                                  : ::recv(m_socket, data, sizeof data, 0);
        if (size > 0) text.append(data, std::size_t(size));
        return size > 0;
    }
    void send(std::string_view text) {
        // One write may take only a part of the text, so the rest is offered again until nothing
        // is left or the client is gone.
        while (!text.empty()) {
            const long size = m_ssl ? SSL_write(m_ssl, text.data(), int(text.size()))
                                    : ::send(m_socket, text.data(), text.size(), MSG_NOSIGNAL);
            if (size <= 0) return;
            text.remove_prefix(std::size_t(size));
        }
    }

private:
    int m_socket;
    SSL* m_ssl = nullptr;
    bool m_open = true;
};

// Head and body; 0 while some of it is missing.
std::size_t lengthOfRequest(const std::string& text) {
    const std::size_t head = text.find("\r\n\r\n");
    if (head == text.npos) return 0;
    // A field after the blank line belongs to the body and does not count. Without the field, npos
    // is greater than head, so the body length is 0.
    const std::size_t field = text.find("Content-Length: ");
    const std::size_t body = field < head ? std::stoul(text.substr(field + 16)) : 0;
    // With head at 40 and a body of 10 bytes the request has 40 + 4 + 10 = 54 bytes; after 53 of
    // them the result is still 0.
    return text.size() < head + 4 + body ? 0 : head + 4 + body;
}

} // namespace

LoopbackServer::LoopbackServer(Answer answer, Security security) : m_answer(std::move(answer)) {
    if (security == Security::selfSigned) m_tls = selfSigned();
    m_listener = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    // The port in `place` is still 0, so bind picks a free one, and getsockname writes it back for
    // address() to use.
    if (::bind(m_listener, reinterpret_cast<sockaddr*>(&place), size) != 0 || ::listen(m_listener, 16) != 0 ||
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&place), &size) != 0)
        throw std::runtime_error("the loopback server cannot listen");
    m_port = ntohs(place.sin_port);
    m_accepting = std::thread([this] { accept(); });
}

LoopbackServer::~LoopbackServer() {
    ::shutdown(m_listener, SHUT_RDWR);
    // Has to come first: once this thread has ended, no socket or thread is added, so the two
    // loops below reach all of them.
    m_accepting.join();
    {
        // Released before the joins, because each serving thread takes the same mutex on its way
        // out.
        const std::lock_guard lock(m_mutex);
        for (int socket : m_sockets) ::shutdown(socket, SHUT_RDWR);
    }
    for (std::thread& thread : m_threads) thread.join();
    ::close(m_listener);
    SSL_CTX_free(m_tls);
}

std::string LoopbackServer::address(const std::string& path) const {
    return (m_tls ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(m_port) + path;
}

void LoopbackServer::waitUntilAllHungUp() const {
    // wait() sleeps while the count equals the one just read; the loop then looks again until it
    // is 0.
    for (int open; (open = m_open) != 0;) m_open.wait(open);
}

std::string LoopbackServer::reply(int status, const std::string& body) {
    return "HTTP/1.1 " + std::to_string(status) + " x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           body;
}

void LoopbackServer::accept() {
    for (int socket; (socket = ::accept(m_listener, nullptr, nullptr)) >= 0;) {
        ++m_connections;
        ++m_open;
        const std::lock_guard lock(m_mutex);
        m_sockets.push_back(socket);
        m_threads.emplace_back([this, socket] { serve(socket); });
    }
}

void LoopbackServer::serve(int socket) {
    {
        Connection client(socket, m_tls);
        std::string text;
        while (client.receive(text)) {
            const std::size_t length = lengthOfRequest(text);
            if (!length) continue;
            // Runs on the client's thread, so several clients can be inside the function at the
            // same time.
            const std::string answer = m_answer(text.substr(0, length));
            if (answer.empty()) break;
            text.erase(0, length);
            client.send(answer);
            if (answer.find("\r\nConnection: close\r\n") != answer.npos) break;
        }
    }
    ::shutdown(socket, SHUT_WR); // what was sent still arrives
    // Erasing and closing under one lock keeps the destructor from shutting down a descriptor that
    // is already closed and perhaps in use again.
    const std::lock_guard lock(m_mutex);
    std::erase(m_sockets, socket);
    ::close(socket);
    --m_open;
    m_open.notify_all();
}
