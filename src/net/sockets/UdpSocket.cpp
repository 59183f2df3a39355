#include "net/sockets/UdpSocket.h"

#include <asio/ip/udp.hpp>

#include "engine/base/Debug.h"
#include "net/sockets/NetDefines.h"
#include "net/sockets/SocketLoop.h"

namespace Quillory {

using asio::ip::udp;

namespace {

constexpr uint32_t CONNECT_TIMEOUT = 15000;
constexpr uint32_t RESEND_CONNECT = 4000;
constexpr int32_t MAGIC_NUM = 13337;
constexpr int kWindow = 128;
/// Maximum number of datagrams read per update, so that a flood of them can't block the game.
constexpr int kDatagramsPerUpdate = 512;

}  // namespace

struct UdpSocket::Datagrams {
    udp::socket socket{SocketLoop::Context()};
};

UdpSocket::UdpSocket(EventHandler handler)
    : ISocket(std::move(handler)), mTmpRecvBuf(NetDefines::SBUF_SIZE), mTmpRecvHandleBuf(NetDefines::SBUF_SIZE) {}

UdpSocket::~UdpSocket() = default;

void UdpSocket::clear() {
    mSocket.reset();
    mMessage = {};
    mInConnectStage = mConnectSucceed = mNeedUpdateFlag = mFailed = false;
    mLastSendConnectTime.reset();
}

void UdpSocket::Connect(const std::string& host, int port) {
    clear();
    if (!Open(host, static_cast<uint16_t>(port))) return Report(NetClientEvent::DisconnectEvent, {}, "Closed");
    mInConnectStage = true;
    mConnectStartTime = KCP::Now();
}

bool UdpSocket::Open(const std::string& host, uint16_t port) {
    std::error_code error;
    const udp::endpoint service(asio::ip::make_address(host, error), port);
    auto datagrams = std::make_unique<Datagrams>();
    if (!error) datagrams->socket.open(service.protocol(), error);
    if (!error) datagrams->socket.connect(service, error);
    if (!error) datagrams->socket.non_blocking(true, error);
    if (!error) mSocket = std::move(datagrams);
    if (error) Debug::LogError("connect error: {0} {1}", host, error.message());
    return !error;
}

void UdpSocket::Close() {
    if (!mSocket) return;
    clear();
    Report(NetClientEvent::DisconnectEvent, {}, "Closed");
}

std::optional<std::span<const uint8_t>> UdpSocket::Receive() {
    if (!mSocket) return std::nullopt;
    std::error_code error;
    const size_t size = mSocket->socket.receive(asio::buffer(mTmpRecvBuf), 0, error);
    if (error == asio::error::would_block) return std::nullopt;
    // After an error, datagrams that arrived earlier may still be waiting. Return an empty datagram, so that the caller
    // continues to read.
    mFailed |= static_cast<bool>(error);
    return std::span(mTmpRecvBuf).first(size);
}

void UdpSocket::rawSend(std::span<const uint8_t> datagram) {
    if (!mSocket) return;
    std::error_code error;
    mSocket->socket.send(asio::buffer(datagram.data(), datagram.size()), 0, error);
    // If the system's queue is full, the datagram counts as lost, and KCP sends it again.
    mFailed |= error && error != asio::error::would_block;
}

void UdpSocket::Update(int receiveRoom) {
    if (mInConnectStage) ContinueConnecting();
    if (mConnectSucceed) UpdateConversation(receiveRoom);
    // If `receiveRoom` is used up, some data that was received before the failure may not have been reported yet. In
    // that case, close the socket later.
    if (mFailed && receiveRoom > 0) Close();
}

// Called in each update until the service has answered, or until the timeout.
void UdpSocket::ContinueConnecting() {
    const uint32_t now = KCP::Now();
    if (now - mConnectStartTime > CONNECT_TIMEOUT) {
        mInConnectStage = false;
        return Report(NetClientEvent::DisconnectEvent, {}, "Timeout");
    }
    // Ask the service for the ID of a new conversation. The question or the answer may get lost, so repeat it.
    if (!mLastSendConnectTime || now - *mLastSendConnectTime > RESEND_CONNECT) {
        mLastSendConnectTime = now;
        uint8_t probe[4];
        ConvertEndianHelper::Write(probe, MAGIC_NUM);
        rawSend(probe);
    }
    for (int i = 0; i < kDatagramsPerUpdate && mInConnectStage; ++i) {
        const auto datagram = Receive();
        if (!datagram) return;
        // Ignore datagrams of any other size: they belong to an earlier conversation.
        if (datagram->size() == 4) StartConversation(ConvertEndianHelper::Read<uint32_t>(datagram->data()));
    }
}

void UdpSocket::StartConversation(uint32_t id) {
    if (id == 0) return Debug::LogError("response conv {0}", id);
    mKcp = std::make_unique<KCP>(id, KCP::Output::Bind<&UdpSocket::rawSend>(this));
    mKcp->NoDelay(/*nodelay=*/1, /*interval=*/10, /*resend=*/2, /*nc=*/1);
    mKcp->WndSize(kWindow, kWindow);
    mInConnectStage = false;
    mConnectSucceed = mNeedUpdateFlag = true;
    Report(NetClientEvent::ConnectedEvent);
}

// Processes the datagrams that have arrived, and sends what is due. `receiveRoom` is the number of bytes that the
// session still has room for.
void UdpSocket::UpdateConversation(int& receiveRoom) {
    // Messages may be left from the last update, in which there was no room for them.
    ReportMessages(receiveRoom);
    for (int i = 0; i < kDatagramsPerUpdate; ++i) {
        const auto datagram = Receive();
        if (!datagram) break;
        // Invalid datagrams, such as a late answer to a probe, are simply ignored.
        mKcp->Input(*datagram, /*measuresPeer=*/true, /*ackNoDelay=*/true);
        mNeedUpdateFlag = true;
        ReportMessages(receiveRoom);
    }
    // A message may have closed the socket.
    if (!mSocket) return;

    const bool isUpdateDue = mNeedUpdateFlag || static_cast<int32_t>(KCP::Now() - mNextUpdateTime) >= 0;
    if (!isUpdateDue) return;
    mKcp->Update();
    mNextUpdateTime = mKcp->Check();
    mNeedUpdateFlag = false;
}

// Reports received messages to the session, at most `receiveRoom` bytes. `mMessage` is the part of the current message
// that hasn't been reported yet.
void UdpSocket::ReportMessages(int& receiveRoom) {
    constexpr int kDoesNotFit = -3;
    while (mSocket && receiveRoom > 0) {
        if (mMessage.empty()) {
            const int size = mKcp->Recv(mTmpRecvHandleBuf);
            // KCP is stuck if the message has filled the whole receive window, but isn't complete.
            if (size == kDoesNotFit || (size < 0 && mKcp->IsStuck())) {
                Debug::LogError("received message is too long");
                return Close();
            }
            if (size < 0) return;
            mMessage = std::span(mTmpRecvHandleBuf).first(size);
        }
        const auto part = mMessage.first(std::min(mMessage.size(), static_cast<size_t>(receiveRoom)));
        mMessage = mMessage.subspan(part.size());
        receiveRoom -= static_cast<int>(part.size());
        if (!part.empty()) Report(NetClientEvent::RcvMsgEvent, part);
    }
}

void UdpSocket::Send(std::span<const uint8_t> bytes) {
    if (!mConnectSucceed) return;
    mNeedUpdateFlag = true;
    mKcp->Send(bytes);
    if (mKcp->WaitSnd() >= mKcp->SndWnd()) mKcp->Flush(/*ackOnly=*/false);
}

SocketRoom UdpSocket::RoomFor(int64_t size) const {
    if (!mConnectSucceed) return SocketRoom::Later;
    // All fragments of a message have to fit into the peer's window.
    if (size > static_cast<int64_t>(kWindow) * mKcp->Mss()) return SocketRoom::Never;
    return mKcp->WaitSnd() < mKcp->SndWnd() ? SocketRoom::Now : SocketRoom::Later;
}

}  // namespace Quillory
