#include "testserver/modes/Scoring.h"

namespace Quillory::TestServing {

using namespace PbProtocol;

PickUpRequest ReadPickUpRequest(Room& room, int32_t messageId, std::string_view body) {
    if (messageId != MSGID_C2BATTLE_ACTION_REQ || room.status != ESceneStatus_Battle) return {};
    const auto request = Decode<C2BattleActionReq>(body);
    if (!request.actionData || request.actionData->target.empty()) return {};
    Actor* role = room.Find(request.actorIndex);
    Actor* item = room.Find(request.actionData->target[0].index);
    return role && item && role->IsRole() && role->IsAlive() && item->IsAlive() ? PickUpRequest{role, item}
                                                                                : PickUpRequest();
}

Actor& DropItem(Room& room, int32_t item, const Vector3& position) {
    // Avoid the origin, which would be treated as a missing position.
    Actor& dropped = room.Add(item, 0, position == Vector3() ? Vector3(0, 0.05f, 0) : position);
    room.SendActor(dropped, EActorInfoParseType_All);
    return dropped;
}

void MakeBotsCollect(Room& room) {
    constexpr int32_t kFighter = 1, kCollector = 3;
    room.SetBots(kCollector, kFighter);
}

void SendPersonalScore(Room& room, const Actor& actor, int32_t score) {
    room.SendAll(MSGID_BATTLE2C_PERSONSCOREINFO_NOTIFY,
                 Battle2CPersonScoreInfoNotify{.personScoreInfos = {{.index = actor.Index(), .scoreValue = score}},
                                               .timeStamp = room.now});
}

void SendPersonalScores(const Room& room, Player& player) {
    Battle2CPersonScoreInfoNotify all{.timeStamp = room.now};
    for (const auto& [index, actor] : room.actors) {
        if (actor.IsRole()) all.personScoreInfos.Add() = {.index = index, .scoreValue = actor.record.gameScore};
    }
    player.Send(MSGID_BATTLE2C_PERSONSCOREINFO_NOTIFY, all);
}

}  // namespace Quillory::TestServing
