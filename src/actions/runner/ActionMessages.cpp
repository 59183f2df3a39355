#include "actions/runner/ActionMessages.h"

#include "battle/ActorHelpers.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "engine/math/Numbers.h"
#include "net/Requests.h"
#include "protocol/messages/Enums.h"

namespace Quillory::ActionMessages {

namespace {

int32_t ToWireInteger(double product) {
    return std::isinf(product) ? std::numeric_limits<int32_t>::min() : ToInt(product);
}

}  // namespace

PooledMessage<PbProtocol::C2BattleActionReq> NewRequest(int32_t actionId, const GameEntity& actor) {
    auto request = ProtoFactory::Get<PbProtocol::C2BattleActionReq>();
    request->actionTblId = actionId;
    request->actorIndex = static_cast<int32_t>(actor.Index());
    request->actionData.Make();
    request->timeStamp = TimeManager::GetServerTime();
    request->isAction = true;
    return request;
}

int32_t Hundredths(float value) {
    return ToWireInteger(value * 100);
}

PbProtocol::svector3 PackPosition(const Vector3& position) {
    return {.x = Hundredths(position.x), .y = Hundredths(position.y), .z = Hundredths(position.z)};
}

PbProtocol::svector3 PackDirection(const Vector3& direction) {
    return PackPosition(direction + Vector3::One());
}

PbProtocol::svector3 PackRoundedDirection(const Vector3& direction) {
    const auto pack = [](float value) { return ToWireInteger(RoundHalfEven((value + 1) * 100)); };
    return {.x = pack(direction.x), .y = pack(direction.y), .z = pack(direction.z)};
}

void SendPickUp(int32_t actionId, const GameEntity& picker, const GameEntity& item) {
    auto request = NewRequest(actionId, picker);
    request->actionData->target.Add().index = static_cast<int32_t>(item.Index());
    Send(std::move(request));
}

void SendSummon(int32_t actionId, const GameEntity& actor, const Vector3& position, const Vector3& angles) {
    auto request = NewRequest(actionId, actor);
    request->dataMask = ActionMask::Position | ActionMask::Direction;
    request->actionData->pos.Make() = PackPosition(position);
    request->actionData->dir.Make() = PackDirection(angles);
    Send(std::move(request));
}

void StoreMovementHint(const GameEntity& actor, PbProtocol::EActionNodeType type, float value) {
    if (IsControlledHere(actor)) BattleValues().kLuaTmpVector24 = {static_cast<float>(type), value};
}

}  // namespace Quillory::ActionMessages
