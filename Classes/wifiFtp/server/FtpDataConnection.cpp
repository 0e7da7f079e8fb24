#include "Classes/wifiFtp/server/FtpDataConnection.h"

#include <unistd.h>

#include <vector>

#include "Classes/wifiFtp/server/FtpServer.h"
#include "platform/loop/RunLoop.h"

FtpDataConnection::FtpDataConnection(const TcpSocket& control, const FtpSite& site)
    : site_(site), localAddress_(control.localAddress()), peerAddress_(control.peerAddress()) {}

int FtpDataConnection::listen() {
    listener_ = TcpSocket::listen(localAddress_, 0, site_.stop);
    return listener_.localPort();
}

bool FtpDataConnection::open() {
    if (!listener_) {
        dataSocket_ = TcpSocket::connect(peerAddress_, peerPort_, site_.stop, site_.patience.data);
        return static_cast<bool>(dataSocket_);
    }
    const double end = RunLoop::machineTime() + site_.patience.data;
    for (double left; (left = end - RunLoop::machineTime()) > 0;) {
        dataSocket_ = listener_.accept(left);
        if (!dataSocket_) break;
        if (dataSocket_.peerAddress() == peerAddress_) return true;
        dataSocket_.close();
    }
    return false;
}

bool FtpDataConnection::writeData(std::string_view bytes) {
    return dataSocket_.write(bytes, site_.patience.data);
}

bool FtpDataConnection::writeFile(int file) {
    return dataSocket_.writeFile(file, site_.patience.data);
}

FtpDataConnection::Upload FtpDataConnection::readInto(int file) {
    std::vector<char> block(256 << 10);
    long count;
    while ((count = dataSocket_.read(block.data(), block.size(), site_.patience.data)) > 0)
        if (write(file, block.data(), static_cast<size_t>(count)) != count) return Upload::NotWritten;
    return count == 0 ? Upload::Whole : Upload::BrokenOff;
}
