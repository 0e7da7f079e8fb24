// A small HTTP server for the client to talk to: it speaks the platform's protocol, keeps every request it
// got, and answers late, short, wrong or not at all when a rule says so. The program around it is for users
// and scripts; tests start one in their own process.
#pragma once

#include <atomic>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "Exchange.h"
#include "Platform.h"

namespace standin {

class StandInServer {
  public:
    /// Serves the folder's apps, pages and files on 127.0.0.1; port 0 takes a free one.
    explicit StandInServer(const std::string& root, int port = 0);
    ~StandInServer();

    int port() const { return port_; }
    std::string address() const { return "http://127.0.0.1:" + std::to_string(port_); }

    void addRule(const Rule& rule);
    /// Forgets rules, requests and half uploads.
    void reset();
    std::vector<Request> requests() const;
    /// Those with this "cmd".
    std::vector<Request> requests(const std::string& cmd) const;
    /// Writes every request to this file as it comes.
    void setLog(const std::string& path);
    /// Bodies are scrambled with these 1024 bytes, as long as the client plays along.
    void setKey(const std::string& key) { platform_.setKey(key); }
    Platform& platform() { return platform_; }

  private:
    void accept();
    struct Connection {
        explicit Connection(int socket) : socket(socket) {}
        const int socket;
        std::atomic<bool> ended{false};
        std::thread thread;
    };
    void serve(Connection& connection);
    /// Lets go of connections that have ended, or of all.
    void endConnections(bool all);
    /// False when the connection is to end.
    bool answer(int socket, const Request& request, const Rule& rule);
    bool control(const Request& request, Answer& answer);
    Rule ruleFor(const Request& request);
    void note(Request request);

    Platform platform_;
    int port_ = 0;
    int listener_ = -1;
    std::atomic<bool> stopping_{false};
    std::thread accepter_;
    mutable std::mutex mutex_;
    std::list<Connection> connections_;  // of the accepting thread, and of the destructor after it
    std::vector<Request> requests_;
    std::vector<Rule> rules_;
    std::string log_;
};

/// A rule as the control address takes it: lines "name: value", an empty line, then the body. See README.md.
Rule parseRule(const std::string& text);

}  // namespace standin
