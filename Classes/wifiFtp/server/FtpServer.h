// Shares one folder by FTP. Each client is served on a thread of its own, so that none can hold up the window
// or another client.
#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <thread>

#include "Classes/wifiFtp/server/FtpGuesses.h"
#include "platform/base/WeakRef.h"
#include "platform/net/TcpSocket.h"

/// Main thread. The login is asked for once, when the server starts.
class FtpServerDelegate {
  public:
    virtual bool getIsAnonymous() const { return true; }
    virtual std::string getFtpUserName() const { return {}; }
    virtual std::string getFtpPWD() const { return {}; }
    /// A file has been stored, deleted or moved.
    virtual void didReceiveFileListChanged() {}
    /// That many wrong passwords have come from there.
    virtual void didRefuseLogin(const std::string& /*address*/, int /*tries*/) {}

  protected:
    ~FtpServerDelegate() = default;
};

/// Seconds without a byte after which a client is given up.
struct FtpPatience {
    double command = 600;
    double data = 60;
};

/// What all connections of a server share. But for the guesses it doesn't change while they run.
struct FtpSite {
    std::string baseDir;  // links resolved; no client gets out of it
    bool isAnonymous = true;
    std::string userName, password;
    std::map<std::string, std::string> commands;  // word in lower case -> name of its handler
    FtpPatience patience;
    std::function<void()> didReceiveFileListChanged;
    std::function<void(const std::string& address, int tries)> didRefuseLogin;
    mutable FtpGuesses guesses;
    StopSignal stop;
};

class FtpServer {
  public:
    /// Listens on all interfaces; port 0 takes a free one.
    FtpServer(unsigned port, const std::string& directory, WeakRef<FtpServerDelegate> notificationObject = {},
              FtpPatience patience = {});
    ~FtpServer() { stopFtpServer(); }

    bool isListening() const { return accepter_.joinable(); }
    int portNumber() const { return portNumber_; }
    /// Drops every client, with what it has half sent.
    void stopFtpServer();

  private:
    struct Client {
        std::string address;
        std::atomic<bool> hasLeft{false};
        std::thread thread;
    };
    void acceptClients();
    void serve(TcpSocket socket);

    FtpSite site_;
    std::shared_ptr<WeakRef<FtpServerDelegate>> notificationObject_;
    TcpSocket listenSocket_;
    int portNumber_ = 0;
    std::thread accepter_;
    std::list<Client> connections_;  // the accepting thread's
};
