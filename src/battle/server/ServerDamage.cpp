#include "actions/runner/ActionCommandV2.h"
#include "battle/TimeManager.h"
#include "battle/server/ActorBaseDataComponent.h"
#include "battle/server/ActorDataComponent.h"
#include "battle/server/GameServerUtil.h"
#include "battle/server/SceneDataComponent.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory::LocalServer::GameServerUtil {

using namespace PbProtocol;

namespace {

/// Subtracts the damage from the health, and updates the status. The local player can't die.
void Hurt(ServerEntity& target, int32_t damage) {
    ActorDataComponent& data = *target.actorDataComponent();
    const ActorBaseDataComponent& base = *target.actorBaseDataComponent();
    data.hurtTimeMark = Time::Now();
    const int32_t health = data.ModifyProperty(PROPERTY_DATA_TYPE_HP, -damage);
    if (health > 0) return;
    const bool isLocalPlayer = base.id == World().Scene().localId;
    if (isLocalPlayer) {
        // Undo the damage. This restores the previous health exactly, because it may drop below 0.
        data.ModifyProperty(PROPERTY_DATA_TYPE_HP, damage);
    } else {
        data.Status = base.actorType == EActorType_Role ? EActorStatus_Dead : EActorStatus_Destroy;
    }
}

/// Adds a kill to the killer's statistics, and sends them. Only the local player has statistics.
void CountKill(int32_t killer) {
    ActorBattleInfo* record = World().Scene().GetBattleInfo(killer);
    if (!record) return;
    ++record->killCount;
    auto notice = ProtoFactory::Get<Battle2CActorBattleInfoNotify>();
    notice->actorBattleInfos.Add(*record);
    notice->timeStamp = TimeManager::GetServerTime();
    Send(MSGID_BATTLE2C_ACTOR_BATTLEINFO_NOTIFY, std::move(notice));
}

/// Moves a coordinate by up to 10 cm.
int32_t WithRandomOffset(int32_t coordinate) {
    return ToInt(static_cast<double>(coordinate) + Random::Range(-10, 10));
}

/// Sends a new cookie to the client, and makes it fall from `position`.
void AnnounceCookie(const ServerEntity& cookie, const svector3& position) {
    // Actions are announced with the same type of message with which clients request them. The cookie has no action of
    // its own, so `actionTblId` stays 0.
    auto action = ProtoFactory::Get<C2BattleActionReq>();
    action->actorIndex = static_cast<int32_t>(cookie.Index());
    action->dataMask = ActionMask::Position | ActionMask::Direction;
    action->isAction = true;
    action->actionData.Make().pos.Make() = position;
    // In this message, `dir` isn't a direction, but a random position next to the actor.
    action->actionData->dir.Make() = {
        .x = WithRandomOffset(position.x), .y = position.y, .z = WithRandomOffset(position.z)};
    SendActor(cookie);
    Send(MSGID_BATTLE2C_ACTION_NOTIFY, std::move(action));
}

/// Drops a cookie, which gives points to the actor that picks it up. Returns false if the cookie couldn't be created.
bool DropCookie(const ActorBaseDataComponent& carrier) {
    const GameConfigData* item = Tables().GetGameConfigDataByName("cookeid");
    if (!item) {
        Debug::LogError("Local server: the config row cookeid is missing");
        return false;
    }
    // `GetIndex` and `GetId` return new numbers with each call.
    const ServerEntity* cookie =
        CreateActor({.itemId = item->valueInt, .index = GetIndex(), .id = GetId(), .camp = carrier.camp});
    if (!cookie) return false;
    cookie->actorBaseDataComponent()->pos = carrier.pos;
    cookie->actorBaseDataComponent()->quaternion = carrier.quaternion;
    AnnounceCookie(*cookie, carrier.pos);
    return true;
}

/// Called when an actor with a score has died. It loses its score: for each point, it drops a cookie that others can
/// pick up. Also sends the scores.
void DropCookies(const ActorRef& carrier) {
    const int32_t cookies = carrier->actorDataComponent()->score;
    // Check `carrier` after each cookie: `DropCookie` sends messages, which may end the battle.
    for (int32_t dropped = 0; dropped < cookies && carrier; ++dropped) {
        if (!DropCookie(*carrier->actorBaseDataComponent())) break;
    }
    if (!carrier) return;
    carrier->actorDataComponent()->score = 0;
    SearilizeCampInfo();
}

/// Called when a hit has killed a player or bot. `source` is the attacker.
void Kill(const ActorRef& source, const ActorRef& target, const DamageData& hit, int32_t weaponSkinId) {
    // This sends a message. The client handles it immediately, and may end the battle, which removes the actors.
    CountKill(hit.srcIndex);
    if (!target) return;
    auto notice = ProtoFactory::Get<Battle2CKillInfoNotify>();
    notice->killer = hit.srcIndex;
    notice->killed = hit.desIndex;
    notice->weaponSkinId = weaponSkinId;
    Send(MSGID_BATTLE2C_KILLINFO_NOTIFY, std::move(notice));

    const int32_t points = World().Scene().PointsFor(ESceneScoreType_Kill);
    if (source) {
        source->actorDataComponent()->score += points;
        CheckGameFinish(*source);
    }
    const bool hasCookies = target && target->actorDataComponent()->score > 0;
    if (hasCookies) {
        DropCookies(target);
    } else if (source && points > 0) {
        SearilizeCampInfo();
    }
}

/// Returns the damage of the attacker's weapon for a hit on this body part.
int32_t DamageOf(const ActorDataComponent& attacker, int32_t part) {
    const int32_t property = part == EActorPartType_Head ? PROPERTY_DATA_TYPE_HEAD_DMG : PROPERTY_DATA_TYPE_LIMB_DMG;
    constexpr int32_t kThousandths = 1000;
    return attacker.GetProperty(property, /*current=*/true) / kThousandths;
}

/// Applies a hit, and writes the actual damage into the record.
void ApplyHit(DamageData& hit) {
    const ActorRef source(World().FindActor(hit.srcIndex));
    const ActorRef target(World().FindActor(hit.desIndex));
    if (!source || !target) return;
    const int32_t before = target->actorDataComponent()->Status;
    if (before == EActorStatus_Dead || before == EActorStatus_Destroy) return;

    const ActorDataComponent& attacker = *source->actorDataComponent();
    const int32_t weaponSkinId = attacker.weaponSkinId;
    hit.damage = DamageOf(attacker, hit.part);
    Hurt(*target, hit.damage);

    // Read the status now: the client handles the message immediately, and may end the battle.
    const int32_t status = target->actorDataComponent()->Status;
    SendActor(*target, EActorInfoParseType_Property | EActorInfoParseType_Status);
    if (!target) return;
    // Only players and bots die. Other actors, such as items, are just removed.
    if (status == EActorStatus_Destroy) World().RemoveActor(*target);
    if (status == EActorStatus_Dead) Kill(source, target, hit, weaponSkinId);
}

}  // namespace

void OnDamage(const C2BDamageInfoReq& request) {
    auto echo = ProtoFactory::Get<Battle2CDamageInfoNotify>();
    // The answer only repeats these fields of a hit. All others stay empty.
    for (const DamageData& sent : request.damageList) {
        DamageData& hit = echo->damageList.Add();
        hit.srcIndex = sent.srcIndex;
        hit.desIndex = sent.desIndex;
        hit.weaponOrSkillId = sent.weaponOrSkillId;
        hit.damage = sent.damage;
        hit.part = sent.part;
        hit.powerRatio = sent.powerRatio;
        hit.damageType = sent.damageType;
    }
    // Apply the hits, and replace the damage in the answer with the actual damage.
    for (DamageData& hit : echo->damageList) ApplyHit(hit);
    Send(MSGID_BATTLE2C_DAMAGEINFO_NOFITY, std::move(echo));
}

}  // namespace Quillory::LocalServer::GameServerUtil
