#include "Classes/wifiFtp/server/FtpServer.h"

#include <algorithm>
#include <filesystem>

#include "Classes/wifiFtp/server/FtpConnection.h"
#include "os/base/Logger.h"
#include "platform/device/NSBundle.h"
#include "platform/loop/RunLoop.h"

namespace {

// One machine can't take all places, nor all machines the client's file descriptors.
constexpr long MostOfOnePeer = 32;
constexpr size_t MostClients = 128;

std::map<std::string, std::string> loadCommands() {
    const auto path = NSBundle::mainBundle().pathForResource("ftp_commands", "plist");
    if (!path) KEST_LOG(LogError, "ftp_commands.plist missing");
    const PropertyList file = path ? PropertyList::readDictionary(*path) : PropertyList();
    std::map<std::string, std::string> commands;
    for (const auto& [word, handler] : file.entries()) commands[word] = handler.text();
    return commands;
}

}  // namespace

FtpServer::FtpServer(unsigned port, const std::string& directory,
                     WeakRef<FtpServerDelegate> notificationObject, FtpPatience patience)
    : notificationObject_(std::make_shared<WeakRef<FtpServerDelegate>>(notificationObject)) {
    std::error_code error;
    site_.baseDir = std::filesystem::canonical(directory, error);
    site_.commands = loadCommands();
    site_.patience = patience;
    if (notificationObject) {
        site_.isAnonymous = notificationObject->getIsAnonymous();
        site_.userName = notificationObject->getFtpUserName();
        site_.password = notificationObject->getFtpPWD();
    }
    const auto tell = [listener = std::weak_ptr(notificationObject_)](auto news) {
        RunLoop::main().post([listener, news] {
            if (const auto object = listener.lock(); object && *object) news(*object->get());
        });
    };
    site_.didReceiveFileListChanged = [tell] {
        tell([](FtpServerDelegate& object) { object.didReceiveFileListChanged(); });
    };
    site_.didRefuseLogin = [tell](const std::string& address, int tries) {
        tell([address, tries](FtpServerDelegate& object) { object.didRefuseLogin(address, tries); });
    };

    if (!error) listenSocket_ = TcpSocket::listen("", static_cast<int>(port & 0xffff), site_.stop);
    if (!listenSocket_) {
        KEST_LOG(LogError, "The FTP server can't listen on port %u", port);
        return;
    }
    portNumber_ = listenSocket_.localPort();
    accepter_ = std::thread([this] { acceptClients(); });
}

void FtpServer::stopFtpServer() {
    site_.stop.raise();
    if (accepter_.joinable()) accepter_.join();
    listenSocket_.close();
}

void FtpServer::acceptClients() {
    for (;;) {
        if (TcpSocket socket = listenSocket_.accept(TcpSocket::Forever))
            serve(std::move(socket));
        else if (site_.stop.isRaised(0.1))  // else the machine is short of descriptors: not again at once
            break;
    }
    for (Client& client : connections_) client.thread.join();
    connections_.clear();
}

void FtpServer::serve(TcpSocket socket) {
    connections_.remove_if([](Client& client) {
        const bool hasLeft = client.hasLeft;
        if (hasLeft) client.thread.join();
        return hasLeft;
    });
    const std::string address = socket.peerAddress();
    if (connections_.size() >= MostClients ||
        std::ranges::count(connections_, address, &Client::address) >= MostOfOnePeer) {
        socket.write("421 Too many connections.\r\n", 0);
        return;
    }
    Client& client = connections_.emplace_back();
    client.address = address;
    client.thread = std::thread([this, &client, socket = std::move(socket)]() mutable {
        FtpConnection(std::move(socket), site_).run();
        client.hasLeft = true;
    });
}
