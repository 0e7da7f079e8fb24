// TCP for worker threads: every call waits, but only for so long, and not at all once its stop signal is
// raised.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Ends the waiting of all sockets that were made with it. Any thread.
class StopSignal {
  public:
    StopSignal();
    StopSignal(const StopSignal&) = delete;
    ~StopSignal();
    void raise();
    /// Waits at most so long for it.
    bool isRaised(double seconds = 0) const;

  private:
    friend class TcpSocket;
    int descriptor_;
};

class TcpSocket {
  public:
    static constexpr double Forever = -1;

    /// None. So is what couldn't be made or has been closed.
    TcpSocket() = default;
    TcpSocket(TcpSocket&& other) noexcept { *this = std::move(other); }
    TcpSocket& operator=(TcpSocket&& other) noexcept;
    ~TcpSocket() { close(); }
    explicit operator bool() const { return descriptor_ >= 0; }
    void close();

    /// Addresses are numeric; an empty one is all interfaces. Port 0 takes a free one.
    static TcpSocket listen(const std::string& address, int port, const StopSignal& stop);
    static TcpSocket connect(const std::string& address, int port, const StopSignal& stop, double seconds);
    TcpSocket accept(double seconds);

    /// IPv4 addresses are dotted, also on a socket that takes both families.
    std::string localAddress() const;
    std::string peerAddress() const;
    int localPort() const;

    /// How many bytes have come; 0 at the stream's end, below 0 when it broke or stayed silent.
    long read(char* into, size_t room, double seconds);
    /// The same, leaving the bytes to be read again; a stream that broke counts as ended.
    long peek(char* into, size_t room, double seconds);
    /// The time counts anew with every progress.
    bool write(std::string_view bytes, double seconds);
    /// The rest of an open file.
    bool writeFile(int file, double seconds);

  private:
    TcpSocket(int descriptor, const StopSignal* stop) : descriptor_(descriptor), stop_(stop) {}
    bool waitFor(short events, double seconds) const;
    long receive(char* into, size_t room, double seconds, int flags);

    int descriptor_ = -1;
    const StopSignal* stop_ = nullptr;
};
