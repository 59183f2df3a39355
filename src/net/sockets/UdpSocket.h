#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "net/sockets/ISocket.h"
#include "net/sockets/KCP.h"

namespace Quillory {

/// A connection over UDP: requests a conversation ID from the service, and then uses KCP. All work is done in `Update`.
class UdpSocket final : public ISocket {
public:
    explicit UdpSocket(EventHandler handler);
    ~UdpSocket() override;

    /// `host` must be a numeric IP address.
    void Connect(const std::string& host, int port) override;
    /// Sends the bytes as one KCP message.
    void Send(std::span<const uint8_t> bytes) override;
    void Close() override;
    void Update(int receiveRoom) override;
    SocketRoom RoomFor(int64_t size) const override;

private:
    struct Datagrams;

    bool Open(const std::string& host, uint16_t port);
    void ContinueConnecting();
    void StartConversation(uint32_t id);
    void UpdateConversation(int& receiveRoom);
    void ReportMessages(int& receiveRoom);
    std::optional<std::span<const uint8_t>> Receive();
    void rawSend(std::span<const uint8_t> datagram);
    void clear();

    std::unique_ptr<Datagrams> mSocket;
    std::vector<uint8_t> mTmpRecvBuf, mTmpRecvHandleBuf;
    /// The part of the last received message that hasn't been reported yet.
    std::span<const uint8_t> mMessage;
    std::unique_ptr<KCP> mKcp;
    uint32_t mNextUpdateTime = 0;
    bool mNeedUpdateFlag = false;
    bool mInConnectStage = false;
    bool mConnectSucceed = false;
    /// Whether the socket has failed. `Update` closes it once all received data has been reported.
    bool mFailed = false;
    uint32_t mConnectStartTime = 0;
    std::optional<uint32_t> mLastSendConnectTime;
};

}  // namespace Quillory
