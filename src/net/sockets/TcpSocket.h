#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "net/sockets/ISocket.h"

namespace Quillory {

/// A TCP connection. Data sent in the same update is written together.
class TcpSocket final : public ISocket {
public:
    explicit TcpSocket(EventHandler handler);
    ~TcpSocket() override;

    /// Connects to a host name or IP address. Does nothing if already connected.
    void Connect(const std::string& host, int port) override;
    void Send(std::span<const uint8_t> bytes) override;
    void Close() override;
    void Update(int receiveRoom) override;
    SocketRoom RoomFor(int64_t size) const override;

private:
    struct Connection;

    void Drop();

    std::shared_ptr<Connection> mClient;
    std::vector<uint8_t> mTmpBuf;
};

}  // namespace Quillory
