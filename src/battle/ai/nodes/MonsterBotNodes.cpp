#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/ai/nodes/BotWalking.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/queries/RayQueries.h"
#include "core/strings/ParseNumber.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/time/Time.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {
namespace {

using namespace PbProtocol;

/// Makes the bot chase the local player. Once the bot is close, it heads for a point in front of the player.
class PVE2SeekTarget final : public DefaultActionV2 {
public:
    FIELDS(PVE2SeekTarget, SearchPlayerRadius)
    PVE2SeekTarget() : DefaultActionV2("BTree2:PVE2SeekTarget") {}

    std::string Info() const override {
        if (!entity || Status() == NodeStatus::Resting) return "PVE2SeekTarget";
        if (!entity->aiContextComponent()) return "aiCtxComp is null";
        if (!Agent()) return "PVE2SeekTarget";
        return Format("NavType = {0} ,StatusCode = {1} ，KeepDistance = {2}", NameOf(Context().navigationType), code,
                      KeepDistance());
    }

    void DrawDebug() override {
        if (HasBot() && Agent()) DrawPath(*Agent(), target.Get(), Context().nextPosition);
    }

private:
    /// Result of the last tick. Only shown in the debug text returned by `Info`.
    enum DebugCode { NoMesh = 1, Rejected = 2, NoPathYet = 6, Turned = 10, NoCorner = 13, Arrived = 14 };

    float KeepDistance() const { return Row() ? Row()->keepDistance : 0; }

    void Execute() override {
        if (!Agent()) return Succeed();
        target = LocalPlayer();
        targetBB.Set(target);
        Context().Pursue(target.Get(), NavigationType::Enemy);
    }

    /// Called in each tick while the bot chases the player. The node succeeds when the bot arrives, or if it has lost
    /// its agent. It fails if the player has disappeared, or if the bot can't get any closer.
    void Update() override {
        constexpr float kArrivalDistance = 0.1f;
        const NavMeshAgent* agent = Agent();
        if (!agent) return Succeed();
        if (!target || !target->transformComponent() || !CheckTargetDistance()) return Fail();
        if (agent->HasPath()) return FollowPath();
        code = DebugCode::NoPathYet;
        if (agent->PathPending() || agent->RemainingDistance() > kArrivalDistance) return;

        SetHasDestination(false);
        code = DebugCode::Arrived;
        StopWalking(Bot(), *Agent(), Context());
        Context().destination = Position();
        Succeed();
    }

    // The name `needFindPath` is misleading: it is true while the bot has a destination.
    bool HasDestination() const { return needFindPath; }
    void SetHasDestination(bool hasDestination) { needFindPath = hasDestination; }

    /// Makes sure that the bot has a destination near the player. If necessary, chooses a new one. Returns false if
    /// that fails.
    bool CheckTargetDistance() {
        const TransformComponent& targetTransform = *target->transformComponent();
        const float reach = KeepDistance() + SearchPlayerRadius;
        // In front of a player who stands still, the bot stops at exactly this distance. Without a tolerance, it would
        // step forwards and back again all the time.
        constexpr float kTolerance = 0.1f;
        const bool isNear = DistanceTo(*target) < reach + kTolerance;
        if (HasDestination() && !isNear) return true;

        // Walk to the player. Once the bot is near, cut the player off: walk to a point in front of them, which is
        // chosen again in each tick.
        const Vector3 goal = targetTransform.GetPosition() + targetTransform.GetForward() * (isNear ? reach : 0);
        Vector3 randomPos;
        SetHasDestination(false);
        if (!AIUtilities::SamplePostionInNavMesh(goal, SearchPlayerRadius, randomPos)) {
            code = DebugCode::NoMesh;
            return false;
        }
        // `FollowPath` fails if the end of the path is closer than this. If a standing bot got such a path in each
        // tick, it would never arrive.
        constexpr float kShortestPath = 0.5f;
        const bool isThere = !Agent()->HasPath() && Distance(randomPos, Position()) <= kShortestPath;
        if (!isThere && !Agent()->SetDestination(randomPos)) {
            code = DebugCode::Rejected;
            return false;
        }
        SetHasDestination(true);
        return true;
    }

    /// Makes the bot walk to the next corner of its path, and turn towards it.
    void FollowPath() {
        NavMeshAgent& agent = *Agent();
        const std::optional<Vector3> corner = NextCornerOf(agent, Position());
        if (!corner) {
            // Choose a new destination in the next run. Otherwise, the bot would stand still until the player came
            // close.
            SetHasDestination(false);
            code = DebugCode::NoCorner;
            return Fail();
        }

        const Vector3 next = *corner;
        agent.isStopped = false;
        if (Bot().velocityComponent()) {
            if (!MayWalk(Bot())) {
                StopWalking(Bot(), agent, Context());
                return Fail();
            }
            SetVelocityTowards(Bot(), next);
            agent.speed = Actor().GetNowFloat(PROPERTY_DATA_TYPE_SPEED);
            agent.updatePosition = true;
        }
        Context().SetNextPosition(next);

        // Don't turn the bot while it uses a skill.
        if (Context().CheckActionState(AIActionState::BanRotation | AIActionState::Skilling)) return;
        TurnTowards(Bot(), next);
        code = DebugCode::Turned;
    }

    float SearchPlayerRadius = 3;
    ActorParameter targetBB{this, StringConstant::BBNAME_TARGET};
    EntityRef target;
    /// Whether the bot is walking to a destination. Kept between runs of the node.
    bool needFindPath = false;
    int32_t code = -1;
};

/// Damages the local player at close range. The buff's parameter has the form "seconds between hits|radius in metres".
class PVE2CollisionDamage final : public DefaultActionV2 {
public:
    FIELDS(PVE2CollisionDamage, damageGfxPath, gfxOffset, buffId)
    PVE2CollisionDamage() : DefaultActionV2("BTree2:PVE2CollisionDamage") {}

    std::string Info() const override {
        return Format("怪物碰撞伤害-间隔时间={0}s,技能Id={1}", damageInterval, buffId);
    }

private:
    void Execute() override {
        if (ReadBuff()) PlayEffectGFX();
        else Succeed();
    }

    void Update() override {
        if (!Agent()) return Succeed();
        const double now = Time::RealtimeSinceStartup();
        GameEntity* victim = LocalPlayer();
        // After a hit, do nothing until the next hit is due. In the meantime, the effect keeps its height.
        if (now - _lastActiveTime <= damageInterval || !victim) return;
        if (EffectCtrl* effect = _effectCtrl.Ctrl()) effect->GroundY = GroundHeight();
        if (!(DistanceTo(*victim) < damageRadius)) return;
        _lastActiveTime = now;
        Hit(*victim);
    }

    void OnStop() override { std::exchange(_effectCtrl, {}).Remove(); }

    /// Reads the interval and radius from the buff's parameter, such as "1.5|2". Returns false if it is invalid.
    bool ReadBuff() {
        const auto* row = BuffRow(buffId);
        if (!row || ValuesOf(row->buff_params).size() != 1) return false;
        const auto parts = SplitFields(ValuesOf(row->buff_params).front(), '|');
        if (parts.size() < 2) return false;
        const auto interval = ParseDecimal<float>(parts[0]), radius = ParseDecimal<float>(parts[1]);
        if (!interval || !radius) return false;
        damageInterval = *interval;
        damageRadius = *radius;
        return true;
    }

    float GroundHeight() const {
        RaycastHit ground;
        IsOnGrounded(Position(), ground);
        return ground.point.y;
    }

    /// Shows an effect on the ground that follows the bot. It is as large as the area in which the player is hurt.
    void PlayEffectGFX() {
        auto* effects = EffectLevelManager::sharedInstance();
        if (!effects || damageGfxPath.empty()) return;
        _effectCtrl = {damageGfxPath, effects->AddEffect(damageGfxPath, &Bot(), Position(), {.autoDeallocate = false})};
        EffectCtrl* effect = _effectCtrl.Ctrl();
        if (!effect) return;
        effect->SetFollowing({.followTransform = Bot().transformComponent()->GetRoot(),
                              .followRotation = false,
                              .followGround = true,
                              .GroundY = GroundHeight(),
                              .offset = gfxOffset});
        effect->GetTransform().SetLocalScale(Vector3::One() * damageRadius);
        // Start the effect now. Otherwise, it would start in the next frame.
        effect->Init(damageGfxPath, /*bAddUpdate=*/true);
    }

    /// Reports a hit to the server, and plays the player's hit reaction.
    void Hit(GameEntity& victim) const {
        if (PVE2GamePlayUtils::IsEntityDead(&Bot()) || PVE2GamePlayUtils::IsEntityDead(&victim)) return;
        auto request = ProtoFactory::Get<C2BDamageInfoReq>();
        DamageData& record = request->damageList.Add();
        record.srcIndex = ActorIndex(Bot());
        record.desIndex = ActorIndex(victim);
        // The buff causes this damage, but the server receives it like a shot.
        record.weaponOrSkillId = buffId;
        record.part = EActorPartType_Body;
        record.damageType = EDamageType_Shoot;
        record.timeStamp = TimeManager::GetServerTime();
        record.damage =
            PVE2GamePlayUtils::ComputeWeaponDamage(Bot(), victim, buffId, record.part, /*bCollisionDamage=*/true);
        PVE2GamePlayUtils::AddHitEffectAction(playerHurtActionID, &Bot(), &victim, /*enablePunchBack=*/false);
        Send(std::move(request), MSGID_C2BATTLE_PVELOCALDAMAGEINFO_REQ);
    }

    /// Effect on the ground below the bot, scaled to the damage radius; may be empty.
    std::string damageGfxPath;
    Vector3 gfxOffset;
    int32_t buffId = 0;
    float damageInterval = 1, damageRadius = 0.5f;
    /// When the bot last dealt damage, in real time.
    double _lastActiveTime = 0;
    EffectHandle _effectCtrl;
};

}  // namespace

REGISTER_NODE(PVE2SeekTarget)
REGISTER_NODE(PVE2CollisionDamage)

}  // namespace Quillory
