#include "net/sockets/TcpSocket.h"

#include <asio/connect.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>
#include <future>
#include <thread>

#include "engine/base/Debug.h"
#include "net/sockets/NetDefines.h"
#include "net/sockets/SocketLoop.h"

namespace Quillory {

using asio::ip::tcp;

namespace {

using Addresses = tcp::resolver::results_type;

/// Looks up a host name on a separate thread. This can take many seconds, and neither the next connection nor the end
/// of the game should wait for it.
std::future<Addresses> LookUp(const std::string& host, uint16_t port) {
    std::promise<Addresses> found;
    auto addresses = found.get_future();
    std::thread([host, port, found = std::move(found)]() mutable {
        asio::io_context context;
        std::error_code notFound;
        found.set_value(tcp::resolver(context).resolve(host, std::to_string(port), notFound));
    }).detach();
    return addresses;
}

}  // namespace

/// One connection, starting with the attempt to connect. Callbacks only access this object, so that a late callback
/// can't affect the next connection.
struct TcpSocket::Connection : std::enable_shared_from_this<Connection> {
    enum class State { Opening, Open, Reported, Failed, Closed };

    void Open(const std::string& host, uint16_t port) {
        std::error_code noAddress;
        const auto address = asio::ip::make_address(host, noAddress);
        if (!noAddress) return Try(std::vector{tcp::endpoint(address, port)});
        addresses = LookUp(host, port);
    }

    void Update() {
        if (addresses.valid() && addresses.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
            Try(addresses.get());
        }
        if (state == State::Opening || isWriting) SocketLoop::Poll();
    }

    template <class Endpoints>
    void Try(const Endpoints& endpoints) {
        asio::async_connect(socket, endpoints, [self = shared_from_this()](std::error_code error, const auto&) {
            if (self->state == State::Closed) return;
            if (!error) self->socket.set_option(tcp::no_delay(true), error);
            if (!error) self->socket.non_blocking(true, error);
            self->state = error ? State::Failed : State::Open;
        });
    }

    void Send(std::span<const uint8_t> bytes) {
        waiting.insert(waiting.end(), bytes.begin(), bytes.end());
        // A write that is still running continues with the new bytes when it ends.
        if (isWriting) return;
        isWriting = true;
        asio::post(socket.get_executor(), [self = shared_from_this()] { self->Write(); });
    }

    /// Writes everything that is waiting, including bytes that are added in the meantime. Only one write runs at a
    /// time.
    void Write() {
        isWriting = state != State::Closed && !waiting.empty();
        if (!isWriting) return;
        // While these bytes are being written, `Send` adds new ones to `waiting`.
        writing.clear();
        writing.swap(waiting);
        asio::async_write(socket, asio::buffer(writing), [self = shared_from_this()](std::error_code error, size_t) {
            if (!error) return self->Write();
            // `isWriting` stays true, so that `Send` doesn't start another write.
            if (self->state == State::Closed) return;
            Debug::LogError("real send error: {0}", error.message());
            self->cannotSend = true;
        });
    }

    void Close() {
        state = State::Closed;
        std::error_code ignored;
        socket.close(ignored);
    }

    std::future<Addresses> addresses;
    tcp::socket socket{SocketLoop::Context()};
    State state = State::Opening;
    std::vector<uint8_t> waiting, writing;
    bool isWriting = false;
    /// Whether a write has failed. The connection is closed once all received data has been read.
    bool cannotSend = false;
};

TcpSocket::TcpSocket(EventHandler handler) : ISocket(std::move(handler)), mTmpBuf(NetDefines::SBUF_SIZE) {}

TcpSocket::~TcpSocket() {
    Drop();
}

void TcpSocket::Drop() {
    if (mClient) mClient->Close();
    mClient.reset();
}

void TcpSocket::Connect(const std::string& host, int port) {
    if (mClient && mClient->state == Connection::State::Reported) return;
    Drop();
    mClient = std::make_shared<Connection>();
    mClient->Open(host, static_cast<uint16_t>(port));
}

void TcpSocket::Close() {
    if (!mClient) return;
    Drop();
    Report(NetClientEvent::DisconnectEvent);
}

void TcpSocket::Update(int receiveRoom) {
    if (!mClient) return;
    mClient->Update();  // Continues to connect or to write.
    if (mClient->state == Connection::State::Opening) return;
    if (mClient->state == Connection::State::Failed) return Close();
    if (mClient->state == Connection::State::Open) {
        // The connection is new.
        mClient->state = Connection::State::Reported;
        Report(NetClientEvent::ConnectedEvent);
    }
    // The handler of the event may have closed the socket. If the session has no room for more data, leave the data in
    // the socket.
    if (!mClient || receiveRoom <= 0) return;

    std::error_code error;
    const size_t maxSize = std::min(mTmpBuf.size(), static_cast<size_t>(receiveRoom));
    const size_t size = mClient->socket.read_some(asio::buffer(mTmpBuf, maxSize), error);
    const bool hasReadEverything = error == asio::error::would_block;
    const bool isLost = error && !hasReadEverything;
    // If a write has failed, the service may have closed the connection after its last messages. Read these first.
    if (isLost || (hasReadEverything && mClient->cannotSend)) return Close();
    if (size > 0) Report(NetClientEvent::RcvMsgEvent, std::span(mTmpBuf).first(size));
}

void TcpSocket::Send(std::span<const uint8_t> bytes) {
    if (mClient && mClient->state == Connection::State::Reported) return mClient->Send(bytes);
    Debug::LogError("send error");
    Close();
}

SocketRoom TcpSocket::RoomFor(int64_t) const {
    const bool isQueueFull = mClient && mClient->waiting.size() >= NetDefines::SBUF_SIZE;
    return isQueueFull ? SocketRoom::Later : SocketRoom::Now;
}

}  // namespace Quillory
