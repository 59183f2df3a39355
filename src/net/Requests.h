#pragma once

#include <algorithm>
#include <type_traits>

#include "net/NetManager.h"
#include "protocol/messages/Requests.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

/// The id under which the client sends a message. One that the schema does not give to that message does not compile,
/// and only a message with several has to name it.
template <MessageClass Request>
struct RequestId {
    static constexpr auto& kAll = PbProtocol::RequestIds<Request>;

    consteval RequestId()
        requires(kAll.size() == 1)
        : value(kAll[0]) {}
    consteval RequestId(int32_t id) : value(*std::ranges::find(kAll, id)) {}

    /// The service to send to. The upper half of an id names it; what is not the battle's goes by way of the lobby.
    PbProtocol::EServiceType Service() const {
        return value >> 16 == PbProtocol::BattleService ? PbProtocol::BattleService : PbProtocol::LobbyService;
    }

    int32_t value;
};

/// Sends a message to its service with the next `Update` of the `NetManager`.
template <MessageClass Request>
void Send(Lent<Request> request, std::type_identity_t<RequestId<Request>> id = {}) {
    NetManager::Instance().SendMessage(id.value, std::move(request), id.Service());
}

/// Sends a copy: `Send(PbProtocol::C2BattlePveAddExpReq{.dropActorId = 7})`, or `Send(PbProtocol::EmptyMsg(), id)`.
template <MessageClass Request>
void Send(const Request& request, std::type_identity_t<RequestId<Request>> id = {}) {
    auto lent = ProtoFactory::Get<Request>();
    *lent = request;
    Send(std::move(lent), id);
}

}  // namespace Quillory
