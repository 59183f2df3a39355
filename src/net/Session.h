#pragma once

#include <deque>

#include "net/CRC4.h"
#include "net/sockets/ISocket.h"
#include "net/sockets/NetDefines.h"
#include "net/sockets/RingBuffer.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace PbProtocol {
struct S2CSecurityPasswdRes;
}
struct NetworkConnectionCounters;

/// A frame as it came. The body lasts until the session reads on.
struct ReceivedFrame {
    MsgHead head;
    std::span<const uint8_t> body;
};

/// The client's end of the connection to one service: its socket, its state, and the frames on their way in and out.
class Session {
public:
    explicit Session(PbProtocol::EServiceType serviceType) : mServiceType(serviceType) {}

    PbProtocol::EServiceType ServiceType() const { return mServiceType; }
    PbProtocol::EConnectStatus Status() const { return mStatus; }

    /// Drops the connection that there is and makes a new one.
    void Connect(const std::string& host, int port, int protocolType);
    void Disconnect();

    /// Lets the socket work.
    void Update();
    /// Reads the next whole frame. A connection that came up or got lost shows as a frame of that id without a body.
    bool Receive(ReceivedFrame& frame);
    /// The framed messages that wait for `Flush`.
    RingBuffer& SendBuf() { return mSendBuf; }
    /// Sends the waiting messages as far as the socket has room.
    void Flush(NetworkConnectionCounters& counters);

    /// Takes the service's answer to the handshake: from here on both directions are enciphered.
    void Secure(const PbProtocol::S2CSecurityPasswdRes* answer);
    /// Gives up a connection whose stream makes no sense.
    void Distrust(std::string_view reason);

private:
    bool IsUp() const { return mStatus >= PbProtocol::EConnectStatus_Connected; }
    /// Whether the session is enciphered: both directions start together.
    bool Enciphers() const { return mRecvRc4.IsReady(); }
    void Reset();
    bool ReadFrame(ReceivedFrame& frame);
    /// Keeps a frame that came ahead of the handshake's answer.
    void HoldBack(const ReceivedFrame& frame);
    void OnSocketEvent(NetClientEvent event, std::span<const uint8_t> bytes, std::string_view);
    void OnConnected();
    void OnBytes(std::span<const uint8_t> bytes);
    /// Deciphers what came behind the answer to the handshake, which is enciphered already.
    bool DecipherPending();
    void SendFrame(std::span<const uint8_t> frame, int64_t size);

    const PbProtocol::EServiceType mServiceType;
    PbProtocol::EConnectStatus mStatus = PbProtocol::EConnectStatus_Disconnect;
    std::unique_ptr<ISocket> mSocket;
    int mProtocolType = 0;
    /// That the connection came up counts ahead of the received bytes; `mGotLost` counts behind the last whole frame.
    bool mCameUp = false;
    bool mGotLost = false;
    /// Whether `Receive` has told that the connection is up; until then frames wait in `mEarly`.
    bool mToldUp = false;
    std::deque<std::pair<MsgHead, std::vector<uint8_t>>> mEarly;
    int64_t mEarlyBytes = 0;
    std::vector<uint8_t> mEarlyBody;
    RingBuffer mRecvBuf{NetDefines::SBUF_SIZE};
    RingBuffer mSendBuf{NetDefines::SBUF_SIZE};
    CRC4 mRecvRc4, mSendRc4;
    std::vector<uint8_t> mRc4Buf;
};

}  // namespace Quillory
