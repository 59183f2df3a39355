#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/motion/SkillMovement.h"
#include "battle/actors/animation/AreaRandomCtrl.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "core/events/Subscriptions.h"
#include "engine/math/Random.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct RocketRidingNodeAttribute : ActionNodeAttribute {
    /// Path of the rocket's effect, the bone that it is attached to, and its pose relative to the bone.
    std::string WidgePath, boneName;
    Vector3 position, rotation, scale = Vector3::One();
    int32_t explosion_sound = 0;
    std::string explosion_effect;
    int32_t explosion_radius = 0;
    /// The ride ends if an obstacle or enemy is within this distance in front of the actor.
    float maxRaycast = 1.5f;
    int32_t triggerActionId = 108;
    /// Full damage is dealt within `normalRadius`. Hits within `innerRadius` are treated as head hits.
    float innerRadius = 0, normalRadius = 0;
    float reduceRatio = 0;
    FIELDS(RocketRidingNodeAttribute, WidgePath, boneName, position, rotation, scale, explosion_sound, explosion_effect,
           explosion_radius, maxRaycast, triggerActionId, innerRadius, normalRadius, reduceRatio)
};

/// Lets the actor ride a rocket, which explodes when the node ends. The local player's ride ends at the first obstacle
/// or enemy.
class RocketRidingNode final : public ActionNode<EActionNodeType_RocketRidingNode, RocketRidingNodeAttribute>,
                               public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Action(attribute().triggerActionId); }

    /// Attaches a rocket to the actor.
    void OnStart(GameEntity& actor) override {
        const auto* visual = actor.renderTransformComponent();
        if (!visual) return Skip();

        // Without the bone, the actor still rides, but without a rocket that explodes at the end.
        const auto& record = attribute();
        Transform* bone = visual->actorModel ? visual->actorModel->GetTransform().Find(record.boneName) : nullptr;
        if (!bone) return;

        // Replace a rocket that is already there. It is found by its name, which is the path of the effect.
        RemoveAttachedEffect(record.WidgePath, *bone);
        _rocket = AttachEffect(record.WidgePath, actor, *bone, {record.position, record.rotation, record.scale});
        if (_rocket) _rocket.Get()->SetName(record.WidgePath);
    }

    void OnTick(GameEntity& actor) override {
        const auto* transform = actor.transformComponent();
        if (!actor.isLocalPlayer() || !transform || !actor.actorDataComponent()) return;
        const RaycastHit* obstacle =
            FirstHitOfShot(actor, transform->GetPosition(), transform->GetForward(), attribute().maxRaycast);
        if (obstacle) Succeed();
    }

    void OnStop() override {
        if (entity) SkillMovement::QueueAction(*entity, attribute().triggerActionId);
        if (entity && _rocket) Explode(*entity, _rocket.Get()->GetTransform().Position());
        ReleaseEffect(_rocket);
        if (entity) SkillMovement::EndSkillMovement(*entity, actionContext.Get());
    }

    /// Shows the rocket's explosion, and hits the enemies nearby.
    void Explode(const GameEntity& actor, Vector3 position) const {
        const auto& record = attribute();
        if (record.explosion_sound > 0) PlayNodeSound(record.explosion_sound, position, /*byOtherPlayer=*/true);
        SceneObject* effect =
            EffectLevelManager::sharedInstance()->AddEffect(record.explosion_effect, &actor, position);
        if (auto* parts = effect ? effect->GetComponent<AreaRandomCtrl>() : nullptr) parts->Play();
        SkillMovement::Detonate(actor, {.centre = position,
                                        .radius = static_cast<float>(record.explosion_radius),
                                        .headHitRadius = record.innerRadius,
                                        .fullDamageRadius = record.normalRadius,
                                        .damageRatioBeyond = record.reduceRatio,
                                        .damageType = EDamageType_Collide});
    }

    EffectHandle _rocket;
};

struct ParabolaRuningNodeAttribute : ActionNodeAttribute {
    /// ID of the projectile's row in BulletInfos.
    int32_t propertyId = 0;
    /// Playback speed of the path; 1 for normal speed.
    float phaseRatio = 0;
    Vector3 bulletScale = Vector3::One();
    FIELDS(ParabolaRuningNodeAttribute, propertyId, phaseRatio, bulletScale)
};

/// Moves a projectile along the action's `motionPath`. The flight ends early if an enemy comes near the actor (not the
/// projectile) or an event requests it. `actionPosition` is then set to the point where the flight ended.
class ParabolaRuningNode final : public ActionNode<EActionNodeType_ParabolaRunningNode, ParabolaRuningNodeAttribute> {
    /// Creates a projectile that flies along the path in the action's context.
    void OnStart(GameEntity& actor) override {
        faceEnd = false;
        mEnemyNearActor = nullptr;
        // Despite its name, `actorInfo` is the table row of the projectile.
        actorInfo = Tables().GetBulletInfosDataByID(attribute().propertyId);
        bulletEntity = actorInfo ? CreateSkillButtle(*actorInfo) : nullptr;
        if (!Flight() || !bulletEntity->transformComponent()) return;
        if (Transform* root = bulletEntity->transformComponent()->GetRoot())
            root->SetLocalScale(attribute().bulletScale);
        Flight()->SetCurve(actionContext->motionPath, attribute().phaseRatio, actionContext->motionTime);

        if (const auto sounds = ValuesOf(actorInfo->shoot_sound); !sounds.empty()) {
            const int32_t sound = sounds[Random::Range(0, static_cast<int32_t>(sounds.size()))];
            PlayNodeSound(sound, PositionOf(actor), /*byOtherPlayer=*/false);
        }
        // This event ends the flights of all actors. `OnTick` checks the flag.
        mEvents.Listen(Quillory_ECS_GamePlay_EndAction, {this, [this](const Event&) { faceEnd = true; }});
    }

    /// Ends the node when the projectile has arrived, an enemy is near the actor, or an event has ended the flight.
    void OnTick(GameEntity& actor) override {
        // The last tick may have found an enemy near the actor. This intentionally ends the flight one tick later, even
        // if the projectile has arrived in the meantime.
        const EntityRef enemyOfLastTick = mEnemyNearActor;
        mEnemyNearActor = nullptr;
        if (enemyOfLastTick) return LandBelow(*enemyOfLastTick);

        const bool hasArrived = !Flight() || Flight()->m_bEnd;
        if (hasArrived) return Succeed();
        const bool isEndRequested = faceEnd;
        if (isEndRequested) {
            actionContext->actionPosition = PositionOf(*bulletEntity);
            return Succeed();
        }
        mEnemyNearActor = EnemyNear(actor, PositionOf(actor), actorInfo->bullet_radius);
    }

    void OnStop() override {
        mEvents.Clear();
        const auto* row = std::exchange(actorInfo, nullptr);
        if (row && row->explosion_sound != 0 && entity && actionContext)
            PlayNodeSound(row->explosion_sound, actionContext->actionPosition, !entity->isLocalPlayer());
        if (const EntityRef bullet = std::exchange(bulletEntity, nullptr)) bullet->Destroy();
    }

    ParabolaComponent* Flight() const { return bulletEntity ? bulletEntity->parabolaComponent() : nullptr; }

    /// Ends the flight on the ground below the enemy.
    void LandBelow(const GameEntity& enemy) {
        if (Flight()) bulletEntity->RemoveComponent<ParabolaComponent>();
        const RaycastHit ground = GroundBelow(PositionOf(enemy));
        // Without ground, the node ends in the next tick, because there is no flight any more.
        if (!ground.collider) return;
        actionContext->actionPosition = ground.point;
        Succeed();
    }

    Subscriptions mEvents;
    /// The projectile's row in BulletInfos. Null if there is none.
    const BulletInfosData* actorInfo = nullptr;
    EntityRef bulletEntity;
    /// Enemy that was near the actor in the last tick.
    EntityRef mEnemyNearActor;
    /// Whether an event has requested the end of the flight.
    bool faceEnd = false;
};

}  // namespace

REGISTER_NODE(RocketRidingNode)
REGISTER_NODE(ParabolaRuningNode)

}  // namespace Quillory
