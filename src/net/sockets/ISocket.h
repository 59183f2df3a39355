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

/// Whether a socket takes a frame: now, once earlier ones have gone, or never.
enum class SocketRoom { Now, Later, Never };

/// Carries the byte stream of one session. Knows nothing of frames or the cipher.
class ISocket {
public:
    /// Gets the kind of the event, received bytes that last for the call, and a reason. It may close the socket.
    using EventHandler = Delegate<void(NetClientEvent, std::span<const uint8_t>, std::string_view)>;

    virtual ~ISocket() = default;

    /// Starts to connect. What comes of it is told as an event.
    virtual void Connect(const std::string& host, int port) = 0;
    virtual void Send(std::span<const uint8_t> bytes) = 0;
    virtual void Close() = 0;
    /// Does the work of one pump. Hands out at most `room` received bytes; the rest waits with the peer.
    virtual void Update(int room) = 0;
    /// Whether a frame of `size` bytes can go out. Ask before it is enciphered: from then on it must not be lost.
    virtual SocketRoom HasRoom(int64_t size) const = 0;

protected:
    explicit ISocket(EventHandler handler) : mNetEventHandler(std::move(handler)) {}

    void Report(NetClientEvent event, std::span<const uint8_t> bytes = {}, std::string_view text = {}) {
        mNetEventHandler(event, bytes, text);
    }

private:
    EventHandler mNetEventHandler;
};

/// What the sessions get their sockets from: one for an `EProtocolType`, or none. Tests put in their own.
struct SocketMaker {
    static std::unique_ptr<ISocket> Make(int protocolType, ISocket::EventHandler handler);

    std::unique_ptr<ISocket> (*make)(int, ISocket::EventHandler) = &Make;
};

}  // namespace Quillory
