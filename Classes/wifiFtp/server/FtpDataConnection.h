// The channel that carries one listing or one file. It is only ever made with the machine at the other end of
// the control connection, and closes when it goes.
#pragma once

#include <string>

#include "platform/net/TcpSocket.h"

struct FtpSite;

class FtpDataConnection {
  public:
    FtpDataConnection(const TcpSocket& control, const FtpSite& site);

    /// Passive: the client will call. Answers the port, 0 when there is none.
    int listen();
    /// Active: the client waits at this port.
    void setPeerPort(int port) { peerPort_ = port; }
    bool open();

    bool writeData(std::string_view bytes);
    bool writeFile(int file);
    enum class Upload { Whole, BrokenOff, NotWritten };
    Upload readInto(int file);

  private:
    const FtpSite& site_;
    std::string localAddress_, peerAddress_;
    int peerPort_ = 0;
    TcpSocket listener_, dataSocket_;
};
