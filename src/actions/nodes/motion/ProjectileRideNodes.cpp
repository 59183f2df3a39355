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
    /// The rocket, an effect, and how it hangs on the actor's body.
    std::string WidgePath, boneName;
    Vector3 position, rotation, scale = Vector3::One();
    int32_t explosion_sound = 0;
    std::string explosion_effect;
    int32_t explosion_radius = 0;
    /// How far ahead an impact is looked for.
    float maxRaycast = 1.5f;
    int32_t triggerActionId = 108;
    /// The full damage ends at the second.
    float innerRadius = 0, normalRadius = 0;
    float reduceRatio = 0;
    FIELDS(RocketRidingNodeAttribute, WidgePath, boneName, position, rotation, scale, explosion_sound, explosion_effect,
           explosion_radius, maxRaycast, triggerActionId, innerRadius, normalRadius, reduceRatio)
};

/// The actor sits on a rocket, which explodes at the stop; the local player's ride ends at what he meets.
class RocketRidingNode final : public ActionNode<EActionNodeType_RocketRidingNode, RocketRidingNodeAttribute>,
                               public IPreloading {
    void Preload(ActionPreload& load) const override { load.Action(attribute().triggerActionId); }

    void OnStart(GameEntity& actor) override {
        const auto* shown = actor.renderTransformComponent();
        if (!shown) return FinishAtOnce();
        const auto& record = attribute();
        Transform* bone = shown->actorModel ? shown->actorModel->GetTransform().Find(record.boneName) : nullptr;
        if (!bone) return;
        RemoveHungEffect(record.WidgePath, *bone);
        _rocket = HangEffect(record.WidgePath, actor, *bone, {record.position, record.rotation, record.scale});
        if (_rocket) _rocket.Get()->SetName(record.WidgePath);
    }

    void OnTick(GameEntity& actor) override {
        const auto* place = actor.transformComponent();
        const auto* data = actor.actorDataComponent();
        if (!actor.isLocalPlayer() || !place || !data) return;
        GameEntity* target = nullptr;
        if (InAimingScope(place->GetPosition(), place->GetForward(), attribute().maxRaycast, data->Camp, &actor, target,
                          false) >= 0) {
            End(true);
        }
    }

    void OnStop() override {
        if (entity) SkillMovement::QueueAction(*entity, attribute().triggerActionId);
        if (entity && _rocket) Explode(*entity, _rocket.Get()->GetTransform().Position());
        ReleaseEffect(_rocket);
        if (entity) SkillMovement::GiveBack(*entity, actionContext.Get());
    }

    void Explode(const GameEntity& actor, Vector3 at) const {
        const auto& record = attribute();
        if (record.explosion_sound > 0) PlayNodeSound(record.explosion_sound, at, true);
        SceneObject* effect = EffectLevelManager::sharedInstance()->AddEffect(record.explosion_effect, &actor, at, true,
                                                                              -1, false, 1, true);
        if (auto* parts = effect ? effect->GetComponent<AreaRandomCtrl>() : nullptr) parts->Play();
        SkillMovement::Detonate(actor, {at, static_cast<float>(record.explosion_radius), record.innerRadius,
                                        record.normalRadius, record.reduceRatio, EDamageType_Collide});
    }

    EffectHandle _rocket;
};

struct ParabolaRuningNodeAttribute : ActionNodeAttribute {
    /// A row of the bullets.
    int32_t propertyId = 0;
    /// Seconds of the path in one of the game.
    float phaseRatio = 0;
    Vector3 bulletScale = Vector3::One();
    FIELDS(ParabolaRuningNodeAttribute, propertyId, phaseRatio, bulletScale)
};

/// Sends a projectile along the action's path, and leaves in the context where it came down. An enemy near the actor,
/// not near the projectile, ends the flight early.
class ParabolaRuningNode final : public ActionNode<EActionNodeType_ParabolaRunningNode, ParabolaRuningNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        faceEnd = false;
        mFound = nullptr;
        actorInfo = Tables().GetBulletInfosDataByID(attribute().propertyId);
        bulletEntity = actorInfo ? CreateSkillButtle(*actorInfo) : nullptr;
        if (!Flight() || !bulletEntity->transformComponent()) return;
        if (Transform* root = bulletEntity->transformComponent()->GetRoot())
            root->SetLocalScale(attribute().bulletScale);
        Flight()->SetCurve(actionContext->motionPath, attribute().phaseRatio, actionContext->motionTime);
        if (const auto sounds = ValuesOf(actorInfo->shoot_sound); !sounds.empty())
            PlayNodeSound(sounds[Random::Range(0, static_cast<int32_t>(sounds.size()))], PositionOf(actor), false);
        mEvents.Listen(Quillory_ECS_GamePlay_EndAction, {this, [this](const Event&) { faceEnd = true; }});
    }

    void OnTick(GameEntity& actor) override {
        if (const EntityRef found = std::exchange(mFound, nullptr)) return ComeDownBelow(*found);
        if (!Flight() || Flight()->m_bEnd) return End(true);
        if (!faceEnd) return LookAround(actor);
        actionContext->actionPosition = PositionOf(*bulletEntity);
        End(true);
    }

    void OnStop() override {
        mEvents.Clear();
        const auto* row = std::exchange(actorInfo, nullptr);
        if (row && row->explosion_sound != 0 && entity && actionContext)
            PlayNodeSound(row->explosion_sound, actionContext->actionPosition, !entity->isLocalPlayer());
        if (const EntityRef bullet = std::exchange(bulletEntity, nullptr)) bullet->Destroy();
    }

    ParabolaComponent* Flight() const { return bulletEntity ? bulletEntity->parabolaComponent() : nullptr; }

    void LookAround(const GameEntity& actor) { mFound = EnemyNear(actor, PositionOf(actor), actorInfo->bullet_radius); }

    void ComeDownBelow(const GameEntity& target) {
        if (Flight()) bulletEntity->RemoveComponent<ParabolaComponent>();
        RaycastHit ground;
        IsOnGrounded(PositionOf(target), ground);
        if (!ground.collider) return;
        actionContext->actionPosition = ground.point;
        End(true);
    }

    Subscriptions mEvents;
    const BulletInfosData* actorInfo = nullptr;
    EntityRef bulletEntity;
    /// In the last tick.
    EntityRef mFound;
    /// Somebody has asked for the end.
    bool faceEnd = false;
};

}  // namespace

REGISTER_NODE(RocketRidingNode)
REGISTER_NODE(ParabolaRuningNode)

}  // namespace Quillory
