#include "actions/config/EntryForLevel.h"
#include "actions/nodes/pve/SkillNodes.h"
#include "actions/runner/ActionV2Component.h"
#include "assets/pools/PoolHandle.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVESearchEnemyUtils.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/PVE2AOERangeDrawer.h"
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"
#include "battle/pve/skills/SkillEffects.h"
#include "battle/pve/skills/Upgrades.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "engine/scene/SceneObject.h"
#include "engine/scenery/LightningPath.h"
#include "engine/time/Time.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using namespace PVE2GamePlayUtils;
using namespace PVE2LocalBuffParamUtils;

struct PVESkillRepeatedUseActionNodeAttribute : ActionNodeAttribute {
    int32_t skillId = 0, actionId = 0;
    FIELDS(PVESkillRepeatedUseActionNodeAttribute, skillId, actionId)
};

/// Starts an action repeatedly. The skill's level determines the interval.
class PVESkillRepeatedUseActionNode final
    : public SkillLevelNode<EActionNodeType_CreateBounceBulletNode, PVESkillRepeatedUseActionNodeAttribute,
                            BuffBulletParams, InitBulletParamsList> {
    void OnStart(GameEntity& actor) override {
        if (!actor.transformComponent()) return Succeed();
        ListenToLevels();
        skillLevel = SkillLevelOf(actor, attribute().skillId);
    }

    void OnSkillLevel(int32_t level) override { skillLevel = level; }

    /// Starts the action each time the skill's interval has passed.
    void OnTick(GameEntity& actor) override {
        const BuffBulletParams* params = EntryForLevel(mLevels, skillLevel);
        auto* actions = actor.actionV2Component();
        if (!params || !actions || !mCooldown.TryUse(actor, params->fireInterval)) return;
        GetBlackboard().Set(StringConstant::BBNAME_PVE2_PLAY_SKILL_SOUND, true);

        // An ID below 1 stands for a command to stop an action. It has no effect, because no action has such an ID.
        const int32_t actionId = attribute().actionId;
        ActionCommandV2& command = actionId < 1 ? actions->Remove(actionId) : actions->Add(actionId);
        command.isRepeat = true;
        command.actionRequestData.buffLevel = skillLevel;
        command.actionRequestData.srcIndex = ActorIndex(actor);
    }

    int32_t skillLevel = 1;
    SkillNodes::Cooldown mCooldown;
};

struct PVE2AutoAimNodeAttribute : ActionNodeAttribute {
    int32_t skillId = 0;
    FIELDS(PVE2AutoAimNodeAttribute, skillId)
};

/// Pulls the local player's aim towards enemies. The skill's level determines the distance and speed.
class PVE2AutoAimNode final : public SkillLevelNode<EActionNodeType_Pve2AutoAimNode, PVE2AutoAimNodeAttribute,
                                                    BuffAutoAimParams, InitAutoAimParamsList> {
    std::string Info() const override { return "自动瞄准"; }

    void OnStart(GameEntity& actor) override {
        if (!actor.renderTransformComponent()) return;
        ListenToLevels();
        const GameEntity* player = IsPveBattle() ? LocalPlayer() : nullptr;
        if (!player || !player->transformComponent()) return;
        if (const BuffAutoAimParams* params = ParamsFor(SkillLevelOf(*player, attribute().skillId))) Attract(*params);
    }

    void OnSkillLevel(int32_t level) override {
        Attract(*ParamsFor(level));
        Debug::LogWarning("Skill Level Updated = {0} , Distance = {1}", level, ParamsFor(level)->maxDistance);
    }

    void CleanUp() override { OperatorControllerNew::Instance().ResetAutoAimAttractionParam(); }

    static void Attract(const BuffAutoAimParams& params) {
        OperatorControllerNew::Instance().SetAutoAimAttractionParam(params.maxDistance, params.maxAttractionSpeed);
    }
};

struct Pve2LocalDamageAOENodeAttribute : ActionNodeAttribute {
    /// Asset path of an effect around the actor, scaled to the radius. May be empty.
    std::string gfxPath;
    Vector3 posOffset;
    /// `gfxScale` and `gfxFollowGround` aren't used.
    float gfxScale = 0;
    bool gfxFollowGround = false;
    /// Colours of the ring at its inner and outer edge.
    Color aoeRangeColorStart, aoeRangeColorEnd;
    int32_t hitEffectActionId = 0;
    std::string hitEffectPath;
    int32_t skillId = 0;
    FIELDS(Pve2LocalDamageAOENodeAttribute, gfxPath, posOffset, gfxScale, gfxFollowGround, aoeRangeColorStart,
           aoeRangeColorEnd, hitEffectActionId, hitEffectPath, skillId)
};

/// Damages enemies around the actor while the node runs, and shows the range as a ring. The enemies are found by a
/// filter of the actor's `ActorLocalSkillEffectComponent`.
class AddPve2LocalDamageAOENode final
    : public SkillLevelNode<EActionNodeType_AddPve2LocalDamageAOENode, Pve2LocalDamageAOENodeAttribute, BuffParams,
                            InitBuffParamsList> {
    std::string Info() const override { return "添加PVE2范围伤害节点"; }

    // Adds the ring, the filter and the effect. They stay until `CleanUp` removes them. If something that is needed for
    // them is missing, the node runs without any effect.
    void OnStart(GameEntity& actor) override {
        ListenToLevels();
        const auto& record = attribute();
        const auto* visual = actor.renderTransformComponent();
        const BuffParams* params = ParamsFor(SkillLevelOf(actor, record.skillId));
        if (!IsPveBattle() || !visual || !actor.transformComponent() || !params) return;

        const auto [radius, interval] = Upgraded(*params);
        rangeDrawer.InitSolidRing(radius, record.posOffset.y, record.aoeRangeColorStart, record.aoeRangeColorEnd,
                                  visual->GetRoot());
        mEffects = actor.actorLocalSkillEffectComponent();
        if (mEffects) {
            // This filter finds the enemies within the radius, and damages them at the given interval.
            targetFilterIdx = mEffects->AddPlayerAOEFilter(radius, interval, record.skillId, record.hitEffectActionId,
                                                           record.hitEffectPath);
        }
        if (!record.gfxPath.empty()) ShowEffect(actor, *visual);
        ScaleEffect(radius);
    }

    void OnSkillLevel(int32_t level) override {
        const auto [radius, interval] = Upgraded(*ParamsFor(level));
        rangeDrawer.UpdateRadius(radius);
        // Forget the time of the last hit, so that the next one follows immediately.
        if (mEffects) mEffects->UpdatePlayerAOEFilter(targetFilterIdx, radius, interval, /*damgeTime=*/0);
        ScaleEffect(radius);
    }

    void CleanUp() override {
        rangeDrawer.UnInit();
        effectGO.Remove();
        if (mEffects) mEffects->RemoveTargetFilterByKey(targetFilterIdx);
        mEffects = nullptr;
    }

    /// Applies the actor's upgrades to the radius and interval.
    BuffParams Upgraded(const BuffParams& params) const {
        return {GetPlayerBuffRange(entity.Get(), params.radius),
                GetPlayerBuffCDTimeFloat(entity.Get(), params.interval)};
    }

    void ShowEffect(const GameEntity& actor, const RenderTransformComponent& visual) {
        const auto& record = attribute();
        const Vector3 position = visual.GetPosition() + record.posOffset;
        if (auto* effects = EffectLevelManager::sharedInstance())
            effectGO = {record.gfxPath, effects->AddEffect(record.gfxPath, &actor, position)};
        if (!effectGO) return Debug::LogWarning("无法加载特效资源：{0}", record.gfxPath);
        if (EffectCtrl* ctrl = effectGO.Ctrl())
            ctrl->SetFollowing(
                {.followTransform = visual.GetRoot(), .followRotation = false, .offset = record.posOffset});
    }

    void ScaleEffect(float radius) const {
        if (effectGO) effectGO.Get()->GetTransform().SetLocalScale(Vector3::One() * radius);
    }

    PVE2AOERangeDrawer rangeDrawer;
    EffectHandle effectGO;
    /// The component to which the current run has added its filter. Null if there is no filter.
    Ref<ActorLocalSkillEffectComponent> mEffects;
    int32_t targetFilterIdx = 0;
};

struct Pve2ChainedAttackNodeAttribute : ActionNodeAttribute {
    /// Asset path of an object template with a `LightningPath`.
    std::string gfxPath;
    /// Asset path of the effect that is shown on each target.
    std::string attackGfxPath;
    /// `startOffset`, `gfxScale` and `lifeTime` aren't used.
    Vector3 startOffset, gfxScale = Vector3::One();
    float lifeTime = 1;
    int32_t skillId = 0;
    FIELDS(Pve2ChainedAttackNodeAttribute, gfxPath, attackGfxPath, startOffset, gfxScale, lifeTime, skillId)
};

/// Strikes monsters with chain lightning, and sends the hits directly to the server. The lightning jumps from monster
/// to monster. The skill's bullet count is the number of jumps, so there can be one more target.
class Pve2ChainedAttackNode final
    : public SkillLevelNode<EActionNodeType_PVe2ChainedAttackNode, Pve2ChainedAttackNodeAttribute, BuffBulletParams,
                            InitBulletParamsList> {
    std::string Info() const override { return "添加PVE2链式攻击节点"; }

    void OnStart(GameEntity& actor) override {
        ListenToLevels();
        if (!IsPveBattle() || !actor.transformComponent() || attribute().gfxPath.empty()) return;
        skillLevel = SkillLevelOf(actor, attribute().skillId);
        mPathObject = PooledObject(attribute().gfxPath);
        activeChainedPathSO = mPathObject ? mPathObject->GetComponent<LightningPath>() : nullptr;
    }

    void OnSkillLevel(int32_t level) override { skillLevel = level; }

    /// Strikes with chain lightning each time the skill's interval has passed.
    void OnTick(GameEntity& actor) override {
        const BuffBulletParams* params = ParamsFor(skillLevel);
        // The first strike intentionally follows one step after the start of the node.
        if (!activeChainedPathSO || !params || !HasRunForOneStep()) return;
        if (!mCooldown.TryUse(actor, params->fireInterval)) return;
        ClearBolt();

        SkillNodes::GetMonsters(monsterEntCache);
        // The bullet count is the number of jumps from target to target, so there can be one more target. All of them
        // are within the search radius around the actor.
        const int64_t jumps = params->bulletCount;
        if (jumps < 1) return;
        const auto maxTargets = static_cast<int32_t>(std::min<int64_t>(jumps + 1, std::ssize(monsterEntCache)));
        PVESearchEnemyUtils::FindEnemyInDistance(/*startDistance=*/0, params->searchTargetRadius, PositionOf(actor),
                                                 monsterEntCache, maxTargets, chainedTargetList);
        if (!chainedTargetList.empty()) Strike(actor);
    }

    /// Returns false in the tick in which the node starts.
    bool HasRunForOneStep() const {
        constexpr float kRoundingTolerance = 1e-4f;
        return ElapsedTime() >= Time::FixedDeltaTime() - kRoundingTolerance;
    }

    void CleanUp() override {
        if (activeChainedPathSO) ClearBolt();
        activeChainedPathSO = nullptr;
        mPathObject = {};
    }

    void ClearBolt() const {
        activeChainedPathSO->Stop();
        activeChainedPathSO->pathObjects.clear();
    }

    /// Hits all monsters in `chainedTargetList`, and shows the bolt that connects them. Call `ClearBolt` before.
    void Strike(const GameEntity& actor) {
        constexpr float kBoltSeconds = 0.5f;
        auto request = ProtoFactory::Get<C2BDamageInfoReq>();
        for (const GameEntity* target : chainedTargetList) {
            const Transform* root = RootOf(*target);
            if (!root) continue;
            activeChainedPathSO->pathObjects.emplace_back(&root->Object());
            FillHit(request->damageList.Add(), actor, *target);
            SkillEffects::ShowEffect(attribute().attackGfxPath, root->Position());
        }
        GetBlackboard().Set(StringConstant::BBNAME_PVE2_PLAY_SKILL_SOUND, true);
        activeChainedPathSO->Trigger(kBoltSeconds);
        Send(std::move(request), MSGID_C2BATTLE_DAMAGEINFO_REQ);
    }

    void FillHit(DamageData& hit, const GameEntity& actor, const GameEntity& target) const {
        const Vector3 centimetres = PositionOf(target) * 100;
        hit.srcIndex = ActorIndex(actor);
        hit.desIndex = ActorIndex(target);
        hit.part = EActorPartType_Body;
        hit.damageType = EDamageType_Shoot;
        hit.weaponOrSkillId = attribute().skillId;
        hit.posVerify.Make() = {
            .x = RoundToInt(centimetres.x), .y = RoundToInt(centimetres.y), .z = RoundToInt(centimetres.z)};
        hit.timeStamp = TimeManager::GetServerTime();
    }

    int32_t skillLevel = 1;
    SkillNodes::Cooldown mCooldown;
    PooledObject mPathObject;
    Ref<LightningPath> activeChainedPathSO;
    /// Temporary lists for one strike. They are members so that their memory is reused.
    std::vector<GameEntity*> monsterEntCache, chainedTargetList;
};

}  // namespace

REGISTER_NODE(PVESkillRepeatedUseActionNode)
REGISTER_NODE(PVE2AutoAimNode)
REGISTER_NODE(AddPve2LocalDamageAOENode)
REGISTER_NODE(Pve2ChainedAttackNode)

}  // namespace Quillory
