#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/pve/SkillNodes.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/pve/orbs/MonsterDrops.h"
#include "battle/pve/orbs/PlayerCollectableItemComponent.h"
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"
#include "engine/math/Numbers.h"
#include "render/effects/MotionCurve.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

/// See `MotionCurve` for the parameters of the flight.
struct PVEExpEffectsNodeAttribute : ActionNodeAttribute {
    std::string SpecilPath;
    /// Offset of the effect's starting point, in the actor's local space.
    Vector3 posoffset;
    Vector3 scale = Vector3::One();
    float midWayLerp = 0, midWayHeight = 0, targetHeight = 0, motionTime = 0;
    FIELDS(PVEExpEffectsNodeAttribute, SpecilPath, posoffset, scale, midWayLerp, midWayHeight, targetHeight, motionTime)
};

/// Makes an effect fly from the actor to the local player. Unlike other nodes, this one ends immediately if its
/// duration is 0.
class PVEExpEffectsNode final : public ActionNode<EActionNodeType_EffectsNode, PVEExpEffectsNodeAttribute>,
                                public IPreloadable {
public:
    std::string Info() const override { return Format("添加特效{0}", attribute().SpecilPath); }

private:
    void Preload(ActionPreload& load) const override { load.Objects(attribute().SpecilPath); }

    /// Shows an effect that flies from the actor to the local player. It doesn't give the player any experience.
    void OnStart(GameEntity& actor) override {
        const auto* round = GetSceneComponent<RoundStartComponent>();
        playerEntity = round && round->IsInRound() ? PVE2GamePlayUtils::PlayerFor(actor) : nullptr;
        Transform* goal = playerEntity ? playerEntity->transformComponent()->GetRoot() : nullptr;
        if (!goal || !actor.transformComponent()) return;
        const auto& record = attribute();
        const Vector3 start =
            PositionOf(actor) + GetRealOffset(actor.transformComponent()->GetRoot(), record.posoffset);
        mEffect = SpawnEffect(
            record.SpecilPath, actor, start,
            {.nInkChannel = GetInkChannel(&actor), .changeEffectColor = true, .fSplatScale = record.scale.x});
        if (!mEffect) return;

        Transform& mover = mEffect.Get()->GetTransform();
        ScaleEffect(mover, record.scale);
        mover.SetRotation(actor.renderTransformComponent()->GetRotation());
        if (EffectCtrl* ctrl = mEffect.Ctrl()) StartFlight(*ctrl, mover, *goal);
    }

    void StartFlight(EffectCtrl& effect, Transform& mover, Transform& goal) const {
        const auto& record = attribute();
        auto curve = std::make_shared<MotionCurve>();
        curve->InitCurve(goal, mover, record.targetHeight, record.midWayLerp, record.midWayHeight, record.motionTime);
        // To fly smoothly, the effect must be updated in every frame, which `InitCurveData` arranges. So call `Init`
        // first. Otherwise, it would be called later, and set a lower rate.
        effect.Init(record.SpecilPath, /*bAddUpdate=*/false);
        effect.InitCurveData(std::move(curve));
    }

    void OnUpdate() override {
        if (!mEffect || !playerEntity || RoundToInt(ElapsedTime() * 1000) > durationTime) Succeed();
    }

    void OnStop() override { ReleaseEffect(mEffect); }

    EntityRef playerEntity;
    EffectHandle mEffect;
};

/// Position, size and flight of a dropped item. The speed is in metres per second.
struct DroppedItemAttribute : ActionNodeAttribute {
    Vector3 posOffset;
    float scale = 1, midWayLerp = 0, midWayHeight = 0, targetHeight = 0, flySpeed = 0;

    void DropFor(GameEntity& dead) const {
        PVE2GamePlayUtils::CreateMonsterDropItemItemDirect(dead, LocalPlayer(), posOffset, scale, targetHeight,
                                                           midWayHeight, midWayLerp, flySpeed);
    }
};

struct Pve2CollectableItemNodeAttribute : DroppedItemAttribute {
    /// Delay in milliseconds.
    int64_t delayExecuteTime = 0;
    /// If true, jobs on other threads calculate how the dropped item flies to the player. If false, the item's
    /// `CollectableItemProxy` moves it.
    bool enableJobSystem = false;
    /// 1.5 times the duration of the item's flight, in seconds. Only used if jobs calculate the flight.
    float motionTime = 0;
    FIELDS(Pve2CollectableItemNodeAttribute, delayExecuteTime, enableJobSystem, posOffset, scale, midWayLerp,
           midWayHeight, targetHeight, flySpeed, motionTime)
};

/// Makes a dying monster drop its experience or its item.
class AddPve2CollectableItemNode final
    : public ActionNode<EActionNodeType_AddPve2CollectableItemNode, Pve2CollectableItemNodeAttribute> {
    std::string Info() const override { return "添加PVE本地掉落物"; }

    // These parameters apply to all items whose flight is calculated by jobs, not only to those that this node drops.
    void OnInit() override {
        const auto& record = attribute();
        PlayerCollectableItemComponent::GetMotionParams() = {.midWayLerp = record.midWayLerp,
                                                             .midWayHeight = record.midWayHeight,
                                                             .targetHeight = record.targetHeight,
                                                             .motionTime = record.motionTime};
    }

    // If the item isn't dropped immediately, `OnTick` drops it.
    void OnStart(GameEntity& dead) override {
        startTime = 0;
        if (PVE2GamePlayUtils::PlayerFor(dead) && attribute().delayExecuteTime == 0) Drop(dead);
    }

    void OnTick(GameEntity& dead) override {
        startTime += ActionDeltaTime();
        if (attribute().delayExecuteTime < RoundToInt(startTime * 1000)) Drop(dead);
    }

    void Drop(GameEntity& dead) {
        if (attribute().enableJobSystem) DropItemMovedByJobs(dead);
        else attribute().DropFor(dead);
        Succeed();
    }

    /// Drops an item whose flight to the player is calculated by jobs on other threads. Bosses don't drop such items.
    void DropItemMovedByJobs(const GameEntity& dead) const {
        const auto* actor = dead.actorDataComponent();
        auto* items = GetSceneComponent<PlayerCollectableItemComponent>();
        const auto drop = actor && actor->actorType != EActorType_Boss ? RollMonsterDrop(*actor) : std::nullopt;
        if (!drop || !items) return;
        const Vector3 ground = PVE2GamePlayUtils::_checkGroundPos(PositionOf(dead));
        items->AddItem({.dropActorId = actor->actorTblId,
                        .dropItemId = drop->itemId,
                        .dropExp = drop->exp,
                        .initPos = ground + attribute().posOffset,
                        .initScale = attribute().scale});
    }

    /// Seconds since the node started, despite the name.
    float startTime = 0;
};

struct Pve2BatchCollectExpNodeAttribute : ActionNodeAttribute {
    /// Maximum distance between the player and the items in metres; more than 50 for the whole map.
    float fPickDistance = 10;
    /// Not used.
    int32_t maxItemCount = 0;
    /// Whether to collect all items whose flight is calculated by jobs, regardless of `fPickDistance`.
    bool bJobSystem = false;
    FIELDS(Pve2BatchCollectExpNodeAttribute, fPickDistance, maxItemCount, bJobSystem)
};

/// Makes the local player collect dropped items.
class Pve2BatchCollectExpNode final
    : public ActionNode<EActionNodeType_Pve2BatchCollectExpNode, Pve2BatchCollectExpNodeAttribute> {
    void OnStart(GameEntity&) override {
        auto* items = CollectableItemManager::Instance();
        if (items && attribute().bJobSystem) items->SetFullMapPick();
        else if (items) items->BatchCollectItemRequest(attribute().fPickDistance);
    }
};

enum class BatchCommandType { NONE = 0, HURT_ALL_ENEMY_AND_DROP_EXP = 1, MAX = 2 };

struct Pve2BatchCommandNodeAttribute : DroppedItemAttribute {
    BatchCommandType eCommandType = BatchCommandType::NONE;
    /// Buff to report as the cause of the damage. Use the buff of a scene item: with any other buff, a killed monster
    /// drops its experience twice.
    int32_t BuffId = 0, BuffLevel = 1;
    FIELDS(Pve2BatchCommandNodeAttribute, eCommandType, BuffId, BuffLevel, posOffset, scale, midWayLerp, midWayHeight,
           targetHeight, flySpeed)
};

/// Damages all monsters, a few in each step, and makes them drop their experience. No monsters spawn while the node
/// runs.
class Pve2BatchCommandNode final
    : public ActionNode<EActionNodeType_Pve2BatchCollectExpNode, Pve2BatchCommandNodeAttribute> {
    static constexpr int32_t kMonstersPerTick = 10, kMaxMonstersAtEnd = 1000;

    void OnStart(GameEntity&) override {
        if (attribute().eCommandType != BatchCommandType::HURT_ALL_ENEMY_AND_DROP_EXP || !LocalPlayer()) return;
        for (GameEntity& monster : PVE2MonsterDataComponent::Monsters().GetEntities())
            m_MonsterEntCache.emplace_back(&monster);
        auto* waves = GetSceneComponent<PVE2MonsterDataComponent>();
        if (waves && waves->PauseMonsterSpawn()) mPausedWaves = waves;
    }

    void OnTick(GameEntity&) override { HurtNextMonsters(kMonstersPerTick); }

    // If the node ends before all monsters were hurt, hurts the remaining ones now.
    void OnStop() override {
        HurtNextMonsters(kMaxMonstersAtEnd);
        m_MonsterEntCache.clear();
        if (mPausedWaves) mPausedWaves->RestoreMonsterSpawn();
        mPausedWaves = nullptr;
    }

    void HurtNextMonsters(int32_t maxCount) {
        for (int32_t i = 0; i < maxCount && !m_MonsterEntCache.empty(); ++i) {
            GameEntity* monster = m_MonsterEntCache.back().Get();
            m_MonsterEntCache.pop_back();
            const GameEntity* player = LocalPlayer();
            if (player && !PVE2GamePlayUtils::IsEntityDeadOrDying(monster)) Hurt(*player, *monster);
        }
    }

    /// Damages a monster, and makes it drop its experience.
    void Hurt(const GameEntity& player, GameEntity& monster) const {
        // Normal monsters drop their experience in their death action, which this hit skips. So drop it here. A monster
        // that survives the hit drops it again when it dies.
        if (ActorTypeOf(monster) == EActorType_Monster) attribute().DropFor(monster);
        ReportHit({.sourceIndex = ActorIndex(player),
                   .targetIndex = ActorIndex(monster),
                   .part = EActorPartType_Body,
                   .weaponOrSkillId = attribute().BuffId,
                   .damageType = EDamageType_LocalBuff,
                   .pos = PositionOf(monster),
                   .level = attribute().BuffLevel,
                   .bSkipClientDeadAction = true});
    }

    /// Monsters that this node still has to hurt.
    std::vector<EntityRef> m_MonsterEntCache;
    /// The component whose monster waves this node has paused. Null if they had already been paused.
    Ref<PVE2MonsterDataComponent> mPausedWaves;
};

struct Pve2MainWeaponLevelUpNodeAttribute : ActionNodeAttribute {
    /// Buff whose level is used as the weapon's level.
    int32_t skillId = 0;
    FIELDS(Pve2MainWeaponLevelUpNodeAttribute, skillId)
};

/// Doesn't change the weapon. Only logs a warning if the weapon's buff reaches a level for which the buff's row has no
/// parameters.
class Pve2MainWeaponLevelUpNode final
    : public SkillLevelNode<EActionNodeType_Pve2MainWeaponLevelUpNode, Pve2MainWeaponLevelUpNodeAttribute,
                            BuffParamsMainWeapon, PVE2LocalBuffParamUtils::InitMainWeaponEvolutionBuffParamsList> {
    std::string Info() const override { return "主武器局内进化节点"; }

    void OnStart(GameEntity&) override { ListenToLevels(); }
    void OnSkillLevel(int32_t) override {}
};

}  // namespace

REGISTER_NODE(PVEExpEffectsNode)
REGISTER_NODE(AddPve2CollectableItemNode)
REGISTER_NODE(Pve2BatchCollectExpNode)
REGISTER_NODE(Pve2BatchCommandNode)
REGISTER_NODE(Pve2MainWeaponLevelUpNode)

}  // namespace Quillory
