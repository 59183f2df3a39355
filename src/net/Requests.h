#pragma once

#include <algorithm>
#include <type_traits>

#include "net/NetManager.h"
#include "protocol/messages/Requests.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

/// The ID with which a message is sent. It can be omitted if messages of this type always have the same ID. An ID that
/// belongs to another type doesn't compile.
template <MessageClass Request>
struct RequestId {
    static constexpr auto& kAll = PbProtocol::RequestIds<Request>;

    consteval RequestId()
        requires(kAll.size() == 1)
        : value(kAll[0]) {}
    consteval RequestId(int32_t id) : value(*std::ranges::find(kAll, id)) {}

    /// Returns the service to send the message to. The upper half of the ID names the service, but only battle messages
    /// are sent directly: the lobby forwards all others.
    PbProtocol::EServiceType Service() const {
        return value >> 16 == PbProtocol::BattleService ? PbProtocol::BattleService : PbProtocol::LobbyService;
    }

    int32_t value;
};

/// Sends a message to its service, in the next `NetManager::Update`.
template <MessageClass Request>
void Send(PooledMessage<Request> request, std::type_identity_t<RequestId<Request>> id = {}) {
    NetManager::Instance().SendMessage(id.value, std::move(request), id.Service());
}

/// Sends a copy of the message: `Send(PbProtocol::C2BattlePveAddExpReq{.dropActorId = 7})`, or
/// `Send(PbProtocol::EmptyMsg(), id)`.
template <MessageClass Request>
void Send(const Request& request, std::type_identity_t<RequestId<Request>> id = {}) {
    auto message = ProtoFactory::Get<Request>();
    *message = request;
    Send(std::move(message), id);
}

}  // namespace Quillory
