#include "net/Session.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "net/Bytes.h"
#include "net/EnumName.h"
#include "net/MessagePacker.h"
#include "net/NetworkConnectionCounters.h"
#include "net/sockets/SocketLoop.h"
#include "protocol/messages/Common.h"

namespace Quillory {

using namespace PbProtocol;

void Session::Reset() {
    mRecvBuf.Reset();
    mSendBuf.Reset();
    mRecvRc4.Reset();
    mSendRc4.Reset();
    mMustReportConnect = mMustReportDisconnect = mHasReportedConnect = false;
    mEarlyFrames.clear();
    mEarlyBytes = 0;
    mStatus = EConnectStatus_Disconnect;
}

void Session::Connect(const std::string& host, int port, int protocolType) {
    if (mSocket) mSocket->Close();
    if (!mSocket || protocolType != mProtocolType) {
        mProtocolType = protocolType;
        const auto handler = ISocket::EventHandler::Bind<&Session::OnSocketEvent>(this);
        mSocket = Runtime::State<SocketFactory>().make(protocolType, handler);
    }
    // The scripts aren't notified that the existing connection was closed, so drop this event, too.
    Reset();
    // The protocol is unknown.
    if (!mSocket) return Debug::LogError("invalid servicetype: {0}", EnumName(mServiceType));
    mStatus = EConnectStatus_Connectting;
    mSocket->Connect(host, port);
}

void Session::Disconnect() {
    if (!mSocket) return;
    mSocket->Close();
    mSocket.reset();
    Reset();
}

void Session::Update() {
    mRecvBuf.Regroup();
    if (mSocket) mSocket->Update(static_cast<int>(mRecvBuf.Room().size()));
}

void Session::OnSocketEvent(NetClientEvent event, std::span<const uint8_t> bytes, std::string_view) {
    if (event == NetClientEvent::ConnectedEvent) return OnConnected();
    // Scripts aren't notified of failed connection attempts.
    if (!IsConnected()) return;
    if (event == NetClientEvent::RcvMsgEvent) return OnBytes(bytes);
    mStatus = EConnectStatus_Disconnect;
    mMustReportDisconnect = true;
}

void Session::OnConnected() {
    if constexpr (NetDefines::IsOpenSecurity()) {
        // Request encryption. When the service answers, `Secure` continues, and the connection is reported.
        mStatus = EConnectStatus_Connected;
        MessagePacker::PackData2Buffer(mSendBuf, MsgId_Security, {});
    } else {
        mStatus = EConnectStatus_Securityed;
        mMustReportConnect = true;
    }
}

/// Called with received data. It always fits into the buffer: `Update` tells the socket how much room there is.
void Session::OnBytes(std::span<const uint8_t> bytes) {
    if (!IsEncrypted()) {
        mRecvBuf.AppendData(bytes);
        return;
    }
    const int size = mRecvRc4.Decrypt(bytes, mRecvBuf.Room());
    if (size < 0) return CloseInvalid("wrong check byte");
    mRecvBuf.Extend(size);
}

bool Session::InitializeCiphers(const S2CSecurityPasswdRes* answer) {
    const std::string* state = answer ? answer->rc4Data.Get() : nullptr;
    if (!state) return false;
    const auto initialize = [&](CRC4& cipher) {
        return cipher.Initialize(AsBytes(*state), answer->x, answer->y, answer->checkBlockLen) == 0;
    };
    return initialize(mSendRc4) && initialize(mRecvRc4);
}

void Session::Secure(const S2CSecurityPasswdRes* answer) {
    // The service may have sent messages and closed the connection right after its answer. These messages still have to
    // be handled.
    const bool isUsable = IsConnected() || mMustReportDisconnect;
    // If the service sends a second answer, `OnBytes` has already decrypted the data after it.
    const bool mustDecryptPending = !IsEncrypted();

    bool succeeded = isUsable && InitializeCiphers(answer);
    if (succeeded && mustDecryptPending) succeeded = DecryptPending();
    if (!succeeded) {
        mRecvBuf.Reset();
        return CloseInvalid("handshake failed");
    }
    if (IsConnected()) mStatus = EConnectStatus_Securityed;
    // Even if the connection is lost by now, `Receive` reports it first, then the messages, and then its end.
    mMustReportConnect = true;
}

bool Session::DecryptPending() {
    const auto pending = mRecvBuf.Pending();
    const int size = pending.empty() ? 0 : mRecvRc4.Decrypt(pending, pending);
    if (size >= 0) mRecvBuf.Truncate(size);
    return size >= 0;
}

void Session::CloseInvalid(std::string_view reason) {
    Debug::LogError("{0}: {1}, connection closed", EnumName(mServiceType), reason);
    if (mSocket) mSocket->Close();
}

bool Session::ReadFrame(ReceivedFrame& frame) {
    constexpr int headSize = NetDefines::MSG_HEAD_LENGTH;
    const auto pending = mRecvBuf.Pending();
    if (pending.size() < headSize) return false;
    const MsgHead head = MsgHead::Decode(pending.data());
    if (head.mMsgLen < headSize || head.mMsgLen > NetDefines::SBUF_SIZE) {
        mRecvBuf.Reset();
        CloseInvalid("invalid frame length");
        return false;
    }
    if (static_cast<size_t>(head.mMsgLen) > pending.size()) return false;

    frame = {head, pending.subspan(headSize, head.mMsgLen - headSize)};
    // This only moves the read position. The frame's body stays in the buffer until `Update` makes room for new data.
    return mRecvBuf.PopData(head.mMsgLen);
}

void Session::StoreEarlyFrame(const ReceivedFrame& frame) {
    mEarlyBytes += frame.head.mMsgLen;
    if (mEarlyBytes > NetDefines::SBUF_SIZE) {
        mRecvBuf.Reset();
        return CloseInvalid("too much data before the handshake");
    }
    mEarlyFrames.emplace_back(frame.head, std::vector(frame.body.begin(), frame.body.end()));
}

bool Session::Receive(ReceivedFrame& frame) {
    constexpr int headSize = NetDefines::MSG_HEAD_LENGTH;
    // First, report a new connection. `Reset` clears these flags before the next one.
    if (mMustReportConnect) {
        mMustReportConnect = false;
        mHasReportedConnect = true;
        frame = {{headSize, MsgId_Connect}, {}};
        return true;
    }

    // Then deliver the frames that arrived before the connection was reported.
    if (mHasReportedConnect && !mEarlyFrames.empty()) {
        mEarlyBody = std::move(mEarlyFrames.front().second);
        frame = {mEarlyFrames.front().first, mEarlyBody};
        mEarlyFrames.pop_front();
        return true;
    }

    while (ReadFrame(frame)) {
        // Deliver the answer to the handshake in any case: `Secure` has to handle it before the new connection can be
        // reported. All other frames wait until then.
        const bool isHandshake = (frame.head.mMsgId & MsgHead::kIdMask) == MsgId_Security;
        if (mHasReportedConnect || isHandshake) return true;
        StoreEarlyFrame(frame);
    }

    // There are no more complete frames. If the connection was lost, report this now, and drop an incomplete frame.
    if (!mMustReportDisconnect) return false;
    mMustReportDisconnect = false;
    mRecvBuf.Reset();
    frame = {{headSize, MsgId_DisConnect}, {}};
    return true;
}

void Session::Flush(NetworkConnectionCounters& counters) {
    if (mSendBuf.GetBuffValidSize() == 0) return;
    while (IsConnected() && mSendBuf.GetBuffValidSize() > 0) {
        const MsgHead head = MsgHead::Decode(mSendBuf.Pending().data());
        const int64_t size = IsEncrypted() ? mSendRc4.EncryptedSize(head.mMsgLen) : head.mMsgLen;
        // Check this before encrypting: once encrypted, a frame has to be sent, or the cipher gets out of step.
        const SocketRoom room = mSocket->RoomFor(size);
        if (room == SocketRoom::Later) break;
        if (room == SocketRoom::Never) {
            Debug::LogError("message {0} is too long for its connection: {1}", head.mMsgId, head.mMsgLen);
        } else {
            SendFrame(mSendBuf.Pending().first(head.mMsgLen), size);
            counters.CountOut(head);
        }
        mSendBuf.PopData(head.mMsgLen);
    }
    mSendBuf.Regroup();
    // A TCP socket only queues the data, and writes it when the event loop runs. Don't wait for the next update.
    SocketLoop::Poll();
}

void Session::SendFrame(std::span<const uint8_t> frame, int64_t size) {
    if (!IsEncrypted()) return mSocket->Send(frame);
    mRc4Buf.resize(size);
    mSendRc4.Encrypt(frame, mRc4Buf);
    mSocket->Send(mRc4Buf);
}

}  // namespace Quillory
