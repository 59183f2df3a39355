#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "net/sockets/ISocket.h"

namespace Quillory {

/// A TCP connection. What is sent within one pump leaves together.
class TcpSocket final : public ISocket {
public:
    explicit TcpSocket(EventHandler handler);
    ~TcpSocket() override;

    /// Connects to a name or an address. Does nothing while connected.
    void Connect(const std::string& host, int port) override;
    void Send(std::span<const uint8_t> bytes) override;
    void Close() override;
    void Update(int room) override;
    SocketRoom HasRoom(int64_t size) const override;

private:
    struct Connection;

    void Drop();

    std::shared_ptr<Connection> mClient;
    std::vector<uint8_t> mTmpBuf;
};

}  // namespace Quillory
