#include "Fuzz.h"
#include "net/Bytes.h"
#include "net/NetManager.h"
#include "net/sockets/ISocket.h"
#include "net/sockets/NetDefines.h"
#include "protocol/messages/Battle.h"
#include "protocol/pool/ProtoFactory.h"

using namespace Quillory;
using namespace PbProtocol;

namespace {

/// A fake socket that receives the fuzz input, `piece` bytes at a time.
class FakeSocket final : public ISocket {
public:
    explicit FakeSocket(EventHandler handler) : ISocket(std::move(handler)) {}

    void Connect(const std::string&, int) override { mOpen = true; }
    void Send(std::span<const uint8_t>) override {}
    void Close() override {
        if (std::exchange(mOpen, false)) Report(NetClientEvent::DisconnectEvent);
    }
    void Update(int room) override {
        if (!mOpen) return;
        if (!std::exchange(mHasReportedConnect, true)) return Report(NetClientEvent::ConnectedEvent);
        if (input.empty()) return Close();
        const size_t size = std::min({input.size(), piece, static_cast<size_t>(room)});
        const auto part = input.first(size);
        input = input.subspan(size);
        if (size > 0) Report(NetClientEvent::RcvMsgEvent, part);
    }
    SocketRoom RoomFor(int64_t) const override { return SocketRoom::Now; }

    static inline std::span<const uint8_t> input;
    static inline size_t piece = 1;

private:
    bool mOpen = false, mHasReportedConnect = false;
};

}  // namespace

/// Feeds arbitrary data to a client, as if a server had sent it. The first byte sets how many bytes arrive at a time.
/// In the end, the client must report that the connection was lost.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const FuzzRun run;
    FakeSocket::piece = data[0] + 1;
    FakeSocket::input = {data + 1, size - 1};
    Runtime::State<SocketFactory>().make = [](int, ISocket::EventHandler handler) -> std::unique_ptr<ISocket> {
        return std::make_unique<FakeSocket>(std::move(handler));
    };
    NetManager& net = NetManager::Instance();
    net.Init();
    int lost = 0;
    const auto ignore = [](EServiceType, const AnyMessage&) {};
    net.RegisterMsg(MSGID_BATTLE2C_ROOMINFO_NOTIFY, ignore, Battle2CRoomInfoNotify::Schema);
    net.RegisterMsg(
        MsgId_DisConnect, [&](EServiceType, const AnyMessage&) { ++lost; }, vector3::Schema);
    net.ConnectServer(BattleService, "", 0, EProtocolType_Tcp);
    for (size_t left = size + 10; left > 0 && lost == 0; --left) net.Update();
    if (lost == 0) std::abort();
    return 0;
}
