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

void RequestBuffDamage(const GameEntity& attacker, const GameEntity& target, const DamageHit& hit) {
    const int32_t id = hit.weaponOrSkillId;
    const float damage =
        attacker.isLocalPlayer() && !IsSceneItemSkill(id)
            ? static_cast<float>(PVE2GamePlayUtils::ComputeWeaponDamage(attacker, target, id, hit.part, false))
            : PVE2LocalBuffParamUtils::ParseBuffDamage(target, id, hit.level);
    if (auto* requests = GetSceneComponent<LocalDamageReqComponent>()) {
        requests->AddDamageReqData(attacker, target, id, hit.bulletId, damage, EDamageType_LocalBuff);
    }
}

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

void RevealHitEnemy(const GameEntity& target) {
    const auto* visual = target.renderTransformComponent();
    if (!visual || !target.actorDataComponent() || !target.actorDataComponent()->IsEnemy) return;
    if (visual->actorView) visual->actorView->SetEnemyHideInfoShowStatus(true);
    else if (visual->itemView) visual->itemView->SetEnemyHideInfoShowStatus(true);
}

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
    if (!players.ContainsEntity(target)) {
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
    const bool isBuffDamage = hit.damageType == EDamageType_LocalBuff;
    if (PVE2GamePlayConstant::IsLocalEntity(attacker->Index()) ||
        PVE2GamePlayConstant::IsLocalEntity(target->Index())) {
        if (!isBuffDamage || !IsSceneItemSkill(hit.weaponOrSkillId)) return ProcessLocalDamageInfo(hit);
        const float damage =
            PVE2LocalBuffParamUtils::ParseBuffDamage(*target, hit.weaponOrSkillId, std::max(hit.level, 1));
        return DoHPChangeEffect(hit.sourceIndex, hit.targetIndex, ToInt(-damage), false, false,
                                hit.bSkipClientDeadAction);
    }
    if (target->isLocalPlayer()) {
        PVE2GamePlayUtils::AddHitEffectAction(playerHurtActionID, attacker, target, false);
    }
    if (isBuffDamage) return RequestBuffDamage(*attacker, *target, hit);

    if (auto* data = attacker->actorDataComponent()) data->targetIndex = hit.targetIndex;
    DamageData& record = AddRecord(DamageDatas, hit);
    const auto hundredths = [](float metres) { return ConvertFloat2Int32(metres, 100); };
    record.posVerify.Make() = {.x = hundredths(hit.pos.x), .y = hundredths(hit.pos.y), .z = hundredths(hit.pos.z)};
    vector4& shootParams = record.shootParams.Make();
    if (IsNewSyncMode()) FillLagCompensation(*attacker, *target, record);
    if (!attacker->isLocalPlayer()) return;
    FillShootParams(*attacker, shootParams);
    RevealHitEnemy(*target);
}

void ReportHit(const DamageHit& hit) {
    if (auto* damage = GetSceneComponent<DamageInfoComponent>()) damage->SetDamageInfo(hit);
}

REGISTER_ENTITY_COMPONENT(DamageInfoComponent)

}  // namespace Quillory
