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

/// A received frame. The body is valid until the next call of `Receive` or `Update`.
struct ReceivedFrame {
    MsgHead head;
    std::span<const uint8_t> body;
};

/// The client's connection to one service: its socket, its state, and the buffers for both directions.
class Session {
public:
    explicit Session(PbProtocol::EServiceType serviceType) : mServiceType(serviceType) {}

    PbProtocol::EServiceType ServiceType() const { return mServiceType; }
    PbProtocol::EConnectStatus Status() const { return mStatus; }

    /// Closes the existing connection, if any, and opens a new one.
    void Connect(const std::string& host, int port, int protocolType);
    void Disconnect();

    /// Updates the socket, which may receive data or change the state.
    void Update();
    /// Reads the next complete frame. Returns false if there is none. A new or lost connection is also reported as a
    /// frame: `MsgId_Connect` or `MsgId_DisConnect`, without a body.
    bool Receive(ReceivedFrame& frame);
    /// Frames that are waiting to be sent by `Flush`.
    RingBuffer& SendBuf() { return mSendBuf; }
    /// Sends the waiting frames, as long as the socket has room for them.
    void Flush(NetworkConnectionCounters& counters);

    /// Handles the service's answer to the handshake. From then on, both directions are encrypted.
    void Secure(const PbProtocol::S2CSecurityPasswdRes* answer);
    /// Logs an error, and closes a connection that has sent invalid data.
    void CloseInvalid(std::string_view reason);

private:
    bool IsConnected() const { return mStatus >= PbProtocol::EConnectStatus_Connected; }
    /// Whether the connection is encrypted. Checking one direction is enough, because both become encrypted at the same
    /// time.
    bool IsEncrypted() const { return mRecvRc4.IsReady(); }
    void Reset();
    /// Removes the next complete frame from the receive buffer. Returns false if there is none.
    bool ReadFrame(ReceivedFrame& frame);
    /// Stores a frame that was received before the answer to the handshake.
    void StoreEarlyFrame(const ReceivedFrame& frame);
    void OnSocketEvent(NetClientEvent event, std::span<const uint8_t> bytes, std::string_view);
    void OnConnected();
    void OnBytes(std::span<const uint8_t> bytes);
    /// Prepares the encryption of both directions with the key in the service's answer. Returns false if it is invalid.
    bool InitializeCiphers(const PbProtocol::S2CSecurityPasswdRes* answer);
    /// Decrypts the data that was received together with the answer to the handshake. Everything after this answer is
    /// encrypted.
    bool DecryptPending();
    void SendFrame(std::span<const uint8_t> frame, int64_t size);

    const PbProtocol::EServiceType mServiceType;
    PbProtocol::EConnectStatus mStatus = PbProtocol::EConnectStatus_Disconnect;
    std::unique_ptr<ISocket> mSocket;
    int mProtocolType = 0;
    /// Whether `Receive` still has to report the new connection, before any received frame.
    bool mMustReportConnect = false;
    /// Whether `Receive` still has to report the lost connection, after the last complete frame.
    bool mMustReportDisconnect = false;
    /// Whether `Receive` has reported the current connection. Until then, received frames wait in `mEarlyFrames`.
    bool mHasReportedConnect = false;
    std::deque<std::pair<MsgHead, std::vector<uint8_t>>> mEarlyFrames;
    int64_t mEarlyBytes = 0;
    /// Body of the early frame that `Receive` returned last.
    std::vector<uint8_t> mEarlyBody;
    RingBuffer mRecvBuf{NetDefines::SBUF_SIZE};
    RingBuffer mSendBuf{NetDefines::SBUF_SIZE};
    CRC4 mRecvRc4, mSendRc4;
    std::vector<uint8_t> mRc4Buf;
};

}  // namespace Quillory
