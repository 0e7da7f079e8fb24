#include "StandInServer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace standin {
namespace {

/// Reads requests from one connection; waits in short steps, so that a stopping server isn't held up.
class Reader {
  public:
    Reader(int socket, const std::atomic<bool>& stopping) : socket_(socket), stopping_(stopping) {}

    bool readHead(Request& request) {
        size_t end;
        while ((end = buffer_.find("\r\n\r\n")) == std::string::npos)
            if (!more()) return false;
        std::istringstream head(buffer_.substr(0, end));
        buffer_.erase(0, end + 4);
        std::string line, version;
        std::getline(head, line);
        std::istringstream(line) >> request.method >> request.path >> version;
        while (std::getline(head, line)) {
            if (!line.empty() && line.back() == '\r') line.pop_back();
            const size_t colon = line.find(':');
            if (colon == std::string::npos) continue;
            const size_t value = line.find_first_not_of(' ', colon + 1);
            request.headers.emplace_back(line.substr(0, colon),
                                         value == std::string::npos ? "" : line.substr(value));
        }
        return true;
    }

    /// The whole body, or with a limit that many bytes of it; false when the connection ended before.
    bool readBody(Request& request, long limit) {
        if (strcasecmp(request["Transfer-Encoding"].c_str(), "chunked") == 0) return chunks(request.body);
        const size_t size = strtoul(request["Content-Length"].c_str(), nullptr, 10);
        return take(limit >= 0 ? std::min<size_t>(limit, size) : size, request.body);
    }

  private:
    bool more() {
        char bytes[65536];
        while (!stopping_) {
            pollfd waiting{socket_, POLLIN, 0};
            const int ready = poll(&waiting, 1, 50);
            if (ready < 0) return false;
            if (ready == 0) continue;
            const ssize_t count = recv(socket_, bytes, sizeof bytes, 0);
            if (count <= 0) return false;
            buffer_.append(bytes, count);
            return true;
        }
        return false;
    }
    bool take(size_t count, std::string& into) {
        while (buffer_.size() < count) {
            if (more()) continue;
            into += buffer_;
            return false;
        }
        into.append(buffer_, 0, count);
        buffer_.erase(0, count);
        return true;
    }
    bool chunks(std::string& into) {
        for (;;) {
            size_t end;
            while ((end = buffer_.find("\r\n")) == std::string::npos)
                if (!more()) return false;
            const size_t size = strtoul(buffer_.c_str(), nullptr, 16);
            buffer_.erase(0, end + 2);
            std::string ending;
            if (!take(size, into) || !take(2, ending)) return false;
            if (size == 0) return true;
        }
    }
    int socket_;
    const std::atomic<bool>& stopping_;
    std::string buffer_;
};

bool sendAll(int socket, const char* bytes, size_t count) {
    while (count > 0) {
        const ssize_t sent = send(socket, bytes, count, MSG_NOSIGNAL);
        if (sent <= 0) return false;
        bytes += sent;
        count -= sent;
    }
    return true;
}

void setHeader(Headers& headers, const std::string& name, const std::string& value) {
    std::erase_if(headers, [&](auto& each) { return strcasecmp(each.first.c_str(), name.c_str()) == 0; });
    if (!value.empty()) headers.emplace_back(name, value);
}

}  // namespace

StandInServer::StandInServer(const std::string& root, int port) : platform_(root) {
    listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int yes = 1;
    setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (bind(listener_, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(listener_, 64) != 0) {
        close(listener_);
        throw std::runtime_error("port " + std::to_string(port) + " is taken");
    }
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
    port_ = ntohs(address.sin_port);
    accepter_ = std::thread([this] { accept(); });
}

StandInServer::~StandInServer() {
    stopping_ = true;
    shutdown(listener_, SHUT_RDWR);
    accepter_.join();
    close(listener_);
    endConnections(true);
}

void StandInServer::endConnections(bool all) {
    for (auto connection = connections_.begin(); connection != connections_.end();) {
        if (!all && !connection->ended) {
            ++connection;
            continue;
        }
        shutdown(connection->socket, SHUT_RDWR);
        connection->thread.join();
        close(connection->socket);
        connection = connections_.erase(connection);
    }
}

void StandInServer::accept() {
    while (!stopping_) {
        const int socket = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) continue;
        const int yes = 1;
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        endConnections(false);
        Connection& connection = connections_.emplace_back(socket);
        connection.thread = std::thread([this, &connection] { serve(connection); });
    }
}

void StandInServer::serve(Connection& connection) {
    const int socket = connection.socket;
    Reader reader(socket, stopping_);
    for (Request request; reader.readHead(request); request = {}) {
        const Rule rule = ruleFor(request);
        const bool whole = reader.readBody(request, rule.take);
        if (!whole || rule.take >= 0) {
            platform_.keepPart(request);
            break;
        }
        if (!answer(socket, request, rule)) break;
    }
    shutdown(socket, SHUT_RDWR);
    connection.ended = true;
}

bool StandInServer::answer(int socket, const Request& request, const Rule& rule) {
    Answer answer;
    if (!control(request, answer)) {
        const Request readable = platform_.readable(request);
        note(readable);
        answer = platform_.answer(readable);
    }

    const auto wait = [this](long milliseconds) {
        for (; milliseconds > 0 && !stopping_; milliseconds -= 10)
            std::this_thread::sleep_for(std::chrono::milliseconds(std::min(milliseconds, 10L)));
    };
    wait(rule.silent ? 3600000 : rule.delay);
    if (rule.silent || stopping_) return false;
    if (rule.nonsense) {
        static const char noise[] = "\x01\x02 what? \xff\xfe no HTTP here\r\n";
        sendAll(socket, noise, sizeof noise - 1);
        return false;
    }

    if (rule.status) answer.status = rule.status;
    if (rule.body) answer.body = *rule.body;
    for (const auto& [name, value] : rule.headers) setHeader(answer.headers, name, value);
    setHeader(answer.headers, "Content-Length", std::to_string(answer.body.size()));

    std::string head = "HTTP/1.1 " + std::to_string(answer.status) + " Answer\r\n";
    for (const auto& [name, value] : answer.headers) head += name + ": " + value + "\r\n";
    head += "\r\n";
    if (!sendAll(socket, head.data(), head.size())) return false;

    const size_t count = rule.cut >= 0 ? std::min<size_t>(rule.cut, answer.body.size()) : answer.body.size();
    const size_t piece = rule.pace ? std::max<size_t>(rule.pace / 20, 1) : count;
    for (size_t at = 0; at < count; at += piece) {
        if (at > 0) wait(50);
        if (stopping_ || !sendAll(socket, answer.body.data() + at, std::min(piece, count - at))) return false;
    }
    return rule.cut < 0 && strcasecmp(request["Connection"].c_str(), "close") != 0;
}

bool StandInServer::control(const Request& request, Answer& answer) {
    if (request.path == "/control/rule") {
        addRule(parseRule(request.body));
    } else if (request.path == "/control/reset") {
        reset();
    } else {
        return false;
    }
    answer.headers.emplace_back("Content-Type", "text/plain");
    answer.body = "ok\n";
    return true;
}

Rule StandInServer::ruleFor(const Request& request) {
    if (request.path.starts_with("/control/")) return {};
    std::lock_guard lock(mutex_);
    for (auto rule = rules_.rbegin(); rule != rules_.rend(); ++rule) {
        const bool fits = std::all_of(rule->when.begin(), rule->when.end(), [&](auto& each) {
            return (each.first == "path" ? request.path : request[each.first]) == each.second;
        });
        if (!fits || rule->times == 0) continue;
        if (rule->times > 0) --rule->times;
        return *rule;
    }
    return {};
}

void StandInServer::note(Request request) {
    request.bodySize = request.body.size();
    request.bodyHash = std::hash<std::string>()(request.body);
    if (request.body.size() > 1 << 20) request.body.resize(1 << 20);
    std::lock_guard lock(mutex_);
    requests_.push_back(request);
    if (log_.empty()) return;
    std::ofstream file(log_, std::ios::app | std::ios::binary);
    file << request.method << ' ' << request.path << '\n';
    for (const auto& [name, value] : request.headers) file << name << ": " << value << '\n';
    file << '\n' << request.body << "\n\n";
}

void StandInServer::addRule(const Rule& rule) {
    std::lock_guard lock(mutex_);
    rules_.push_back(rule);
}

void StandInServer::reset() {
    std::lock_guard lock(mutex_);
    rules_.clear();
    requests_.clear();
    platform_.forgetClients();
}

std::vector<Request> StandInServer::requests() const {
    std::lock_guard lock(mutex_);
    return requests_;
}

std::vector<Request> StandInServer::requests(const std::string& cmd) const {
    std::vector<Request> found = requests();
    std::erase_if(found, [&](const Request& request) { return request["cmd"] != cmd; });
    return found;
}

void StandInServer::setLog(const std::string& path) {
    std::lock_guard lock(mutex_);
    log_ = path;
}

Rule parseRule(const std::string& text) {
    Rule rule;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (!line.empty() && line.back() == '\r') line.pop_back();
        if (line.empty()) {
            rule.body = std::string(std::istreambuf_iterator<char>(lines), {});
            break;
        }
        const size_t colon = line.find(':');
        const std::string name = line.substr(0, colon);
        const size_t start = colon == std::string::npos ? colon : line.find_first_not_of(' ', colon + 1);
        const std::string value = start == std::string::npos ? "" : line.substr(start);
        const long number = atol(value.c_str());
        if (name == "times")
            rule.times = number;
        else if (name == "delay")
            rule.delay = number;
        else if (name == "status")
            rule.status = number;
        else if (name == "cut")
            rule.cut = number;
        else if (name == "take")
            rule.take = number;
        else if (name == "pace")
            rule.pace = number;
        else if (name == "silent")
            rule.silent = true;
        else if (name == "nonsense")
            rule.nonsense = true;
        else if (name.starts_with("set "))
            rule.headers.emplace_back(name.substr(4), value);
        else if (name.starts_with("when "))
            rule.when.emplace_back(name.substr(5), value);
    }
    return rule;
}

}  // namespace standin
