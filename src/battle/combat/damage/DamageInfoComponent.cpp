#include "battle/combat/damage/DamageInfoComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/SyncRounding.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/actors/views/ItemView.h"
#include "battle/combat/damage/LocalDamageReqComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/simulation/ClientMoveListComponent.h"
#include "battle/movement/sync/NetPlayerSnapshotsComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/weapons/WeaponComponent.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// View angles and spread are multiplied by this factor, and sent as integers.
constexpr float kShootParamScale = 100'000;

bool IsSceneItemSkill(int32_t id) {
    return id > PVE2GamePlayConstant::SceneItemSkillIDStart && id < PVE2GamePlayConstant::SceneItemSkillIDEnd;
}

/// Calculates the damage of a buff, and asks the server to apply it.
void RequestBuffDamage(const GameEntity& attacker, const GameEntity& target, const DamageHit& hit) {
    const int32_t id = hit.weaponOrSkillId;
    // The damage of the local player's own skills depends on the player. Scene items and other attackers do the damage
    // that is set in the buff's table row.
    const bool dependsOnPlayer = attacker.isLocalPlayer() && !IsSceneItemSkill(id);
    const float damage = dependsOnPlayer
                             ? static_cast<float>(PVE2GamePlayUtils::ComputeWeaponDamage(attacker, target, id, hit.part,
                                                                                         /*bCollisionDamage=*/false))
                             : PVE2LocalBuffParamUtils::ParseBuffDamage(target, id, hit.level);
    if (auto* requests = GetSceneComponent<LocalDamageReqComponent>()) {
        requests->AddDamageReqData(attacker, target, id, hit.bulletId, damage, EDamageType_LocalBuff);
    }
}

/// Stores the direction of the local player's shot, so that the server can check the hit: `x` and `y` are the pitch and
/// yaw of the camera in degrees, `z` and `w` the random deviation in pixels. All are multiplied by `kShootParamScale`.
void FillShootParams(const GameEntity& player, vector4& params) {
    auto* scene = GetSceneComponent<SceneComponent>();
    if (const Camera* camera = scene ? scene->mainCamera() : nullptr) {
        vector2_uint view;
        ConvertEulerAngleXY2UInt(camera->GetTransform().Rotation().EulerAngles(), view, kShootParamScale);
        params.x = static_cast<int32_t>(view.x);
        params.y = static_cast<int32_t>(view.y);
    }
    if (const auto* weapon = player.weaponComponent()) {
        params.z = ConvertFloat2Int32(weapon->shootRandomOffsetPixel.x, kShootParamScale);
        params.w = ConvertFloat2Int32(weapon->shootRandomOffsetPixel.y, kShootParamScale);
    }
}

/// Shows the health bar of an enemy that the player has hit.
void RevealHitEnemy(const GameEntity& target) {
    const auto* visual = target.renderTransformComponent();
    if (!visual || !target.actorDataComponent() || !target.actorDataComponent()->IsEnemy) return;
    if (visual->actorView) visual->actorView->SetEnemyHideInfoShowStatus(true);
    else if (visual->itemView) visual->itemView->SetEnemyHideInfoShowStatus(true);
}

/// Returns the time of the actor's last move; 0 if this client doesn't simulate the actor's moves.
uint32_t LastMoveMilliseconds(const GameEntity& actor) {
    const auto* moves = actor.clientMoveListComponent();
    return moves ? ConvertFloat2Int(moves->LastMoveTimeStamp(), 1000) : 0;
}

/// Records which snapshots of the other players this client is displaying, so that the server can check the hit against
/// what the attacker saw.
void FillLagCompensation(const GameEntity& attacker, const GameEntity& target, DamageData& record) {
    static const Matcher kNetPlayers = Matcher::AllOf<NetPlayerSnapshotsComponent, TransformComponent>();
    auto& players = need(GetFightGame(), "battle").world().GetGroup(kNetPlayers);
    for (const GameEntity& player : players.GetEntities()) {
        float time = 0, fraction = 1;
        player.netPlayerSnapshotsComponent()->GetCurrentLerpFrameInfo(time, fraction);
        record.entityViewSnapshots.Add(
            {.index = ActorIndex(player), .viewLerp = fraction, .interpTimeStamp = ConvertFloat2Int(time, 1000)});
    }
    // The record must also contain the target if it isn't displayed from snapshots, like a bot or the local player.
    const bool isRecorded = players.ContainsEntity(target);
    if (!isRecorded) {
        // The time is 0 for a remote player without a `TransformComponent`.
        const uint32_t time = target.netPlayerSnapshotsComponent() ? 0 : LastMoveMilliseconds(target);
        record.entityViewSnapshots.Add({.index = ActorIndex(target), .viewLerp = 1, .interpTimeStamp = time});
    }
    record.srcMoveCmdTimeStamp = LastMoveMilliseconds(attacker);
}

}  // namespace

DamageData& DamageInfoComponent::AddRecord(RecordList<DamageData>& list, const DamageHit& hit) {
    DamageData& record = list.Add();
    record.srcIndex = hit.sourceIndex;
    record.desIndex = hit.targetIndex;
    record.part = hit.part;
    record.weaponOrSkillId = hit.weaponOrSkillId;
    record.damageType = hit.damageType;
    record.powerRatio = hit.powerRatio;
    record.bulletId = hit.bulletId;
    record.serialNum = hit.serialNum;
    record.timeStamp = TimeManager::GetServerTime();
    return record;
}

void DamageInfoComponent::SetDamageInfo(const DamageHit& hit) {
    GameEntity* attacker = FindEntity(hit.sourceIndex);
    GameEntity* target = FindEntity(hit.targetIndex);
    if (!attacker || !target) return;
    const bool isUnknownToServer =
        PVE2GamePlayConstant::IsLocalEntity(attacker->Index()) || PVE2GamePlayConstant::IsLocalEntity(target->Index());
    if (isUnknownToServer) return ApplyHere(hit, *target);

    // Show the player's hit reaction immediately, without waiting for the server.
    if (target->isLocalPlayer()) {
        PVE2GamePlayUtils::AddHitEffectAction(playerHurtActionID, attacker, target, /*enablePunchBack=*/false);
    }
    // The server calculates the damage of weapons, but not that of buffs.
    if (hit.damageType == EDamageType_LocalBuff) return RequestBuffDamage(*attacker, *target, hit);

    if (auto* data = attacker->actorDataComponent()) data->targetIndex = hit.targetIndex;
    QueueForServer(hit, *attacker, *target);
    if (attacker->isLocalPlayer()) RevealHitEnemy(*target);
}

void DamageInfoComponent::ApplyHere(const DamageHit& hit, const GameEntity& target) {
    // The damage of most hits depends on the attacker. But the buffs of scene items do the damage that is set in their
    // table rows.
    const bool isSceneItemBuff = hit.damageType == EDamageType_LocalBuff && IsSceneItemSkill(hit.weaponOrSkillId);
    if (!isSceneItemBuff) return ProcessLocalDamageInfo(hit);
    const float damage = PVE2LocalBuffParamUtils::ParseBuffDamage(target, hit.weaponOrSkillId, std::max(hit.level, 1));
    DoHPChangeEffect(hit.sourceIndex, hit.targetIndex, ToInt(-damage), /*bChangeByPercent=*/false, /*bShowNum=*/false,
                     hit.bSkipClientDeadAction);
}

void DamageInfoComponent::QueueForServer(const DamageHit& hit, const GameEntity& attacker, const GameEntity& target) {
    DamageData& record = AddRecord(DamageDatas, hit);
    const auto hundredths = [](float metres) { return ConvertFloat2Int32(metres, 100); };
    record.posVerify.Make() = {.x = hundredths(hit.pos.x), .y = hundredths(hit.pos.y), .z = hundredths(hit.pos.z)};
    vector4& shootParams = record.shootParams.Make();
    if (IsNewSyncMode()) FillLagCompensation(attacker, target, record);
    if (attacker.isLocalPlayer()) FillShootParams(attacker, shootParams);
}

void ReportHit(const DamageHit& hit) {
    if (auto* damage = GetSceneComponent<DamageInfoComponent>()) damage->SetDamageInfo(hit);
}

REGISTER_ENTITY_COMPONENT(DamageInfoComponent)

}  // namespace Quillory
