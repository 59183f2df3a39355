#pragma once

#include <arpa/inet.h>
#include <linux/sockios.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <thread>
#include <utility>

namespace Quillory {

/// Repeats `step` until the condition holds. Returns false if that takes more than 20 real seconds.
template <class Step, class Condition>
bool StepUntil(Step&& step, Condition&& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    for (int turn = 0; !condition(); ++turn) {
        if (std::chrono::steady_clock::now() > end) return false;
        step();
        // The data hasn't arrived yet: give the operating system some time.
        if (turn > 100) std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
    return true;
}

/// Connects the test service to its only client. Call `Poll` regularly to send and receive data.
class PeerLink {
public:
    virtual ~PeerLink() = default;

    /// Sends and receives pending data; `now` is in seconds. Returns whether a new client has connected.
    virtual bool Poll(double now) = 0;
    virtual void Send(const std::string& bytes) = 0;
    /// Closes the socket without notifying the client.
    virtual void Kill() = 0;
    std::string Take() { return std::exchange(received, {}); }

    int port = 0;

    /// Returns a socket on 127.0.0.1. If the port is 0, chooses a free one.
    static int Bind(int kind, int& port) {
        const int handle = socket(AF_INET, kind | SOCK_NONBLOCK, 0);
        sockaddr_in address = Local(port);
        socklen_t size = sizeof address;
        const int yes = 1;
        setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        if (handle < 0 || bind(handle, reinterpret_cast<sockaddr*>(&address), size) != 0)
            throw std::runtime_error("the port " + std::to_string(port) + " is taken");
        getsockname(handle, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        return handle;
    }

protected:
    static sockaddr_in Local(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }

    int Bind(int kind) { return Bind(kind, port); }

    std::string received;
};

class PeerTcpLink final : public PeerLink {
public:
    PeerTcpLink() : mListener(Bind(SOCK_STREAM)) { listen(mListener, 4); }
    ~PeerTcpLink() override {
        Kill();
        close(mListener);
    }

    bool Poll(double) override {
        const int client = accept4(mListener, nullptr, nullptr, SOCK_NONBLOCK);
        if (client >= 0) {
            Kill();
            mClient = client;
            const int yes = 1;
            setsockopt(mClient, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        }
        char buffer[65536];
        ssize_t size;
        while (mClient >= 0 && (size = recv(mClient, buffer, sizeof buffer, 0)) >= 0) {
            received.append(buffer, size);
            if (size == 0) Kill();
        }
        Flush();
        return client >= 0;
    }

    void Send(const std::string& bytes) override {
        mWaiting += bytes;
        Flush();
    }

    void Kill() override {
        if (mClient >= 0) close(mClient);
        mClient = -1;
        mWaiting.clear();
    }

    bool Connected() const { return mClient >= 0; }
    /// Whether the client's system has received everything. The client may not have read it yet.
    bool Delivered() const {
        int rest = 0;
        return mWaiting.empty() && ioctl(mClient, SIOCOUTQ, &rest) == 0 && rest == 0;
    }

private:
    void Flush() {
        if (mClient < 0 || mWaiting.empty()) return;
        const ssize_t size = send(mClient, mWaiting.data(), mWaiting.size(), MSG_NOSIGNAL);
        if (size > 0) mWaiting.erase(0, size);
    }

    int mListener;
    int mClient = -1;
    std::string mWaiting;
};

}  // namespace Quillory
