#pragma once

#include <span>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

enum class NetClientEvent {
    ConnectedEvent = 0,
    /// The connection failed, was closed or timed out.
    DisconnectEvent = 1,
    RcvMsgEvent = 2,
};

/// Whether a socket accepts a frame: now, only after earlier ones have been sent, or never, because it is too long.
enum class SocketRoom { Now, Later, Never };

/// Transports the bytes of one session. Frames and encryption are left to the session.
class ISocket {
public:
    /// Receives the event, the bytes (only valid during the call), and the reason for a disconnect. The handler may
    /// close the socket.
    using EventHandler = Delegate<void(NetClientEvent, std::span<const uint8_t>, std::string_view)>;

    virtual ~ISocket() = default;

    /// Starts connecting. The result is reported as an event.
    virtual void Connect(const std::string& host, int port) = 0;
    virtual void Send(std::span<const uint8_t> bytes) = 0;
    virtual void Close() = 0;
    /// Called every frame to send and receive data. Reports at most `receiveRoom` received bytes, and leaves the rest
    /// for later.
    virtual void Update(int receiveRoom) = 0;
    /// Returns whether a frame of `size` bytes can be sent. Check this before encrypting a frame: once encrypted, it
    /// must not be dropped.
    virtual SocketRoom RoomFor(int64_t size) const = 0;

protected:
    explicit ISocket(EventHandler handler) : mNetEventHandler(std::move(handler)) {}

    void Report(NetClientEvent event, std::span<const uint8_t> bytes = {}, std::string_view text = {}) {
        mNetEventHandler(event, bytes, text);
    }

private:
    EventHandler mNetEventHandler;
};

/// Creates the sockets of sessions. Tests can replace `make`.
struct SocketFactory {
    /// Returns null if `protocolType` isn't a known `EProtocolType`.
    static std::unique_ptr<ISocket> Make(int protocolType, ISocket::EventHandler handler);

    std::unique_ptr<ISocket> (*make)(int, ISocket::EventHandler) = &Make;
};

}  // namespace Quillory
