#include <benchmark/benchmark.h>

#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <numeric>
#include <thread>

#include "net/NetManager.h"
#include "net/sockets/NetDefines.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Battle.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

using namespace PbProtocol;
using asio::ip::tcp;

namespace {

constexpr int kMessages = 20000;

/// Sends back everything that it receives. This also works with encryption, because the ciphers of both directions
/// start in the same state.
class EchoServer {
public:
    EchoServer() : mAcceptor(mContext, tcp::endpoint(asio::ip::address_v4::loopback(), 0)) {
        mThread = std::thread([this] {
            tcp::socket client = mAcceptor.accept();
            client.set_option(tcp::no_delay(true));
            Serve(client);
        });
    }
    ~EchoServer() { mThread.join(); }
    int Port() const { return mAcceptor.local_endpoint().port(); }

private:
    static void Serve(tcp::socket& client) {
        std::vector<uint8_t> bytes(NetDefines::SBUF_SIZE);
        std::error_code gone;
        while (const size_t size = client.read_some(asio::buffer(bytes), gone)) {
            // First, the client requests the key for the encryption. The request is only a header of 8 bytes.
            const bool requestsKey = size == 8 && MsgHead::Decode(bytes.data()).mMsgId == MsgId_Security;
            const std::string answer = requestsKey ? KeyAnswer() : std::string(bytes.begin(), bytes.begin() + size);
            asio::write(client, asio::buffer(answer), gone);
        }
    }
    static std::string KeyAnswer() {
        S2CSecurityPasswdRes answer;
        answer.rc4Data.Make().resize(256);
        std::iota(answer.rc4Data->begin(), answer.rc4Data->end(), '\0');
        answer.checkBlockLen = 64;
        const std::string body = Encode(answer);
        uint8_t head[8];
        MsgHead{static_cast<int32_t>(body.size() + 8), MsgId_Security}.EncodeNoGC(head);
        return std::string(head, head + 8) + body;
    }

    asio::io_context mContext;
    tcp::acceptor mAcceptor;
    std::thread mThread;
};

PooledMessage<C2BattleActionReq> MakeMessage() {
    auto request = ProtoFactory::Get<C2BattleActionReq>();
    request->actionTblId = 10021;
    request->actorIndex = 3;
    request->timeStamp = 1'700'000'000'000;
    request->isAction = true;
    ActionData& action = request->actionData.Make();
    action.pos.Make() = {.x = 12345, .y = 120, .z = -54321};
    action.dir.Make() = {.x = 100, .y = 0, .z = 199};
    return request;
}

template <class Work>
double MessagesPerSecond(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return kMessages / std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Returns how many messages per second a plain socket sends and receives, one at a time.
double PlainEcho() {
    EchoServer server;
    asio::io_context context;
    tcp::socket socket(context);
    socket.connect({asio::ip::address_v4::loopback(), static_cast<uint16_t>(server.Port())});
    socket.set_option(tcp::no_delay(true));
    std::string frame = std::string(8, 'x') + Encode(*MakeMessage());
    return MessagesPerSecond([&] {
        for (int i = 0; i < kMessages; ++i) {
            asio::write(socket, asio::buffer(frame));
            asio::read(socket, asio::buffer(frame));
        }
    });
}

/// Returns how many messages per second `NetManager` sends and receives, with up to `atOnce` of them in transit at the
/// same time.
double NetManagerThroughput(int atOnce) {
    EchoServer server;
    NetManager& net = NetManager::Instance();
    net.Init();

    bool isConnected = false;
    net.RegisterMsg(
        MsgId_Connect, [&](EServiceType, const AnyMessage&) { isConnected = true; }, C2BattleActionReq::Schema);
    int sent = 0, arrived = 0;
    net.RegisterMsg(
        MSGID_C2BATTLE_ACTION_REQ,
        [&](EServiceType, const AnyMessage& message) { arrived += message.As<C2BattleActionReq>()->isAction; },
        C2BattleActionReq::Schema);
    net.ConnectServer(BattleService, "127.0.0.1", server.Port(), EProtocolType_Tcp);
    while (!isConnected) net.Update();

    const double result = MessagesPerSecond([&] {
        while (arrived < kMessages) {
            for (; sent < kMessages && sent - arrived < atOnce; ++sent) {
                net.SendMessage(MSGID_C2BATTLE_ACTION_REQ, MakeMessage(), BattleService);
            }
            net.Update();
        }
    });
    net.DisConnectService(BattleService);
    Runtime::Reset();
    return result;
}

/// Measures how many messages per second pass through our network code, which encodes, encrypts and dispatches them.
/// The results are relative to a plain socket that echoes the same messages, one at a time. Target: at least 0.5.
void SendThroughNetwork(benchmark::State& state) {
    PbProtocolPool::InitPbProtocolPool();
    // Use the best of all rounds, because other programs disturbed that round the least.
    double plain = 0, single = 0, many = 0;
    for (auto _ : state) {
        plain = std::max(plain, PlainEcho());
        single = std::max(single, NetManagerThroughput(1));
        many = std::max(many, NetManagerThroughput(20));
    }
    state.counters["one_by_one"] = single / plain;
    state.counters["twenty_at_once"] = many / plain;
}
BENCHMARK(SendThroughNetwork)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace Quillory
