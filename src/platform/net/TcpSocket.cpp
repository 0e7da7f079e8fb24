#include "platform/net/TcpSocket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/sendfile.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstring>
#include <utility>

namespace {

struct Endpoint {
    sockaddr_storage bytes{};
    socklen_t length = sizeof bytes;
    sockaddr* address() { return reinterpret_cast<sockaddr*>(&bytes); }
};

/// A new socket for that place, or -1.
int socketFor(const std::string& address, int port, Endpoint& place) {
    addrinfo hints{}, *found = nullptr;
    hints.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    hints.ai_socktype = SOCK_STREAM;
    if (port < 0 || port > 65535) return -1;
    if (getaddrinfo(address.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return -1;
    std::memcpy(&place.bytes, found->ai_addr, place.length = found->ai_addrlen);
    freeaddrinfo(found);
    return socket(place.bytes.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
}

void setOption(int socket, int level, int option, int value) {
    setsockopt(socket, level, option, &value, sizeof value);
}

/// Address and port of one end of a socket.
std::pair<std::string, int> describe(int socket, int (*ask)(int, sockaddr*, socklen_t*)) {
    Endpoint end;
    char host[NI_MAXHOST], port[NI_MAXSERV];
    if (ask(socket, end.address(), &end.length) != 0 ||
        getnameinfo(end.address(), end.length, host, sizeof host, port, sizeof port,
                    NI_NUMERICHOST | NI_NUMERICSERV) != 0)
        return {};
    const std::string_view text = host, mapped = "::ffff:";
    const bool isMapped = text.starts_with(mapped) && text.find('.') != text.npos;
    return {std::string(isMapped ? text.substr(mapped.size()) : text), std::atoi(port)};
}

bool mayTryAgain() {
    return errno == EAGAIN || errno == EINTR;
}

int milliseconds(double seconds) {
    return seconds < 0 ? -1 : static_cast<int>(seconds * 1000);
}

}  // namespace

StopSignal::StopSignal() : descriptor_(eventfd(0, EFD_CLOEXEC)) {}

StopSignal::~StopSignal() {
    close(descriptor_);
}

void StopSignal::raise() {
    eventfd_write(descriptor_, 1);
}

bool StopSignal::isRaised(double seconds) const {
    pollfd signal{descriptor_, POLLIN, 0};
    return poll(&signal, 1, milliseconds(seconds)) > 0;
}

TcpSocket& TcpSocket::operator=(TcpSocket&& other) noexcept {
    close();
    descriptor_ = std::exchange(other.descriptor_, -1);
    stop_ = other.stop_;
    return *this;
}

void TcpSocket::close() {
    if (*this) ::close(std::exchange(descriptor_, -1));
}

TcpSocket TcpSocket::listen(const std::string& address, int port, const StopSignal& stop) {
    Endpoint place;
    TcpSocket made(socketFor(address.empty() ? "::" : address, port, place), &stop);
    if (made) {
        setOption(made.descriptor_, SOL_SOCKET, SO_REUSEADDR, 1);
        if (address.empty()) setOption(made.descriptor_, IPPROTO_IPV6, IPV6_V6ONLY, 0);
        if (bind(made.descriptor_, place.address(), place.length) == 0 &&
            ::listen(made.descriptor_, SOMAXCONN) == 0)
            return made;
        made.close();
    }
    return address.empty() ? listen("0.0.0.0", port, stop) : TcpSocket();  // a machine without IPv6
}

TcpSocket TcpSocket::connect(const std::string& address, int port, const StopSignal& stop, double seconds) {
    Endpoint place;
    TcpSocket made(socketFor(address, port, place), &stop);
    if (!made || (::connect(made.descriptor_, place.address(), place.length) != 0 && errno != EINPROGRESS))
        return {};
    if (!made.waitFor(POLLOUT, seconds) || made.peerAddress().empty()) return {};
    return made;
}

TcpSocket TcpSocket::accept(double seconds) {
    if (!waitFor(POLLIN, seconds)) return {};
    TcpSocket peer(accept4(descriptor_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC), stop_);
    if (!peer) return {};
    // The second of two short replies would wait for the peer's word on the first.
    setOption(peer.descriptor_, IPPROTO_TCP, TCP_NODELAY, 1);
    // A byte that is sent as urgent would go missing from the stream.
    setOption(peer.descriptor_, SOL_SOCKET, SO_OOBINLINE, 1);
    return peer;
}

std::string TcpSocket::localAddress() const {
    return describe(descriptor_, getsockname).first;
}

std::string TcpSocket::peerAddress() const {
    return describe(descriptor_, getpeername).first;
}

int TcpSocket::localPort() const {
    return describe(descriptor_, getsockname).second;
}

bool TcpSocket::waitFor(short events, double seconds) const {
    if (!*this) return false;
    pollfd both[] = {{descriptor_, events, 0}, {stop_->descriptor_, POLLIN, 0}};
    int ready;
    do {
        ready = poll(both, 2, milliseconds(seconds));
    } while (ready < 0 && errno == EINTR);
    return ready > 0 && both[1].revents == 0;
}

long TcpSocket::receive(char* into, size_t room, double seconds, int flags) {
    while (waitFor(POLLIN, seconds)) {
        const long count = recv(descriptor_, into, room, flags);
        if (count >= 0) return count;
        if (!mayTryAgain()) return flags & MSG_PEEK ? 0 : -1;
    }
    return -1;
}

long TcpSocket::read(char* into, size_t room, double seconds) {
    return receive(into, room, seconds, 0);
}

long TcpSocket::peek(char* into, size_t room, double seconds) {
    return receive(into, room, seconds, MSG_PEEK);
}

bool TcpSocket::write(std::string_view bytes, double seconds) {
    while (!bytes.empty() && waitFor(POLLOUT, seconds)) {
        const long count = send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count < 0 && !mayTryAgain()) return false;
        if (count > 0) bytes.remove_prefix(static_cast<size_t>(count));
    }
    return bytes.empty();
}

bool TcpSocket::writeFile(int file, double seconds) {
    // sendfile can't be told to keep quiet about a peer that has gone.
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
    while (waitFor(POLLOUT, seconds)) {
        const long count = sendfile(descriptor_, file, nullptr, 8 << 20);
        if (count == 0) return true;
        if (count < 0 && !mayTryAgain()) break;
    }
    return false;
}
