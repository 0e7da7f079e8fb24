// A web server on 127.0.0.1 that answers exactly what a test tells it to, byte by byte, faults included.
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class SocketServer {
  public:
    /// One connection, as long as the handler returns true.
    class Client {
      public:
        explicit Client(int socket) : socket_(socket) {}
        void send(std::string_view bytes) const { ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
        void answer(const std::string& body, const std::string& headers = {}, int status = 200) const {
            send("HTTP/1.1 " + std::to_string(status) +
                 " X\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body);
        }

      private:
        int socket_;
    };
    /// Gets the whole request as it came over the wire.
    using Handler = std::function<bool(const Client&, const std::string& request)>;

    explicit SocketServer(Handler handler) : handler_(std::move(handler)) {
        listener_ = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address);
        socklen_t length = sizeof address;
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
        port_ = ntohs(address.sin_port);
        listen(listener_, 16);
        acceptor_ = std::thread([this] { accept(); });
    }
    ~SocketServer() {
        shutdown(listener_, SHUT_RDWR);
        acceptor_.join();
        for (const int socket : sockets_) shutdown(socket, SHUT_RDWR);
        for (std::thread& thread : threads_) thread.join();
        for (const int socket : sockets_) close(socket);
        close(listener_);
    }
    std::string address(const std::string& path = "/") const {
        return "http://127.0.0.1:" + std::to_string(port_) + path;
    }

  private:
    void accept() {
        for (int socket; (socket = ::accept(listener_, nullptr, nullptr)) >= 0;) {
            sockets_.push_back(socket);
            threads_.emplace_back([this, socket] { serve(socket); });
        }
    }
    void serve(int socket) {
        std::string received;
        char piece[65536];
        for (;;) {
            const size_t head = received.find("\r\n\r\n");
            const size_t length = head == std::string::npos ? 0 : bodyLength(received.substr(0, head));
            if (head != std::string::npos && received.size() >= head + 4 + length) {
                const std::string request = received.substr(0, head + 4 + length);
                received.erase(0, request.size());
                if (!handler_(Client(socket), request)) break;
                continue;
            }
            const ssize_t got = recv(socket, piece, sizeof piece, 0);
            if (got <= 0) return;
            received.append(piece, size_t(got));
        }
        shutdown(socket, SHUT_RDWR);
    }
    static size_t bodyLength(const std::string& head) {
        const size_t at = head.find("Content-Length: ");
        return at == std::string::npos ? 0 : std::stoul(head.substr(at + 16));
    }

    Handler handler_;
    int listener_;
    int port_;
    std::vector<int> sockets_;
    std::vector<std::thread> threads_;
    std::thread acceptor_;
};
