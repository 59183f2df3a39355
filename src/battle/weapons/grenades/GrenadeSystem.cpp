#include "actions/runner/ActionV2Component.h"
#include "assets/pools/AssetPool.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/QueryBuffers.h"
#include "battle/queries/RayQueries.h"
#include "battle/queries/Regions.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/bullets/Impacts.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Checks what grenades hit, attaches sticky ones to players, and makes grenades explode.
class GrenadeSystem final : public CommonSystem<GameEntity>,
                            public IExecuteSystem,
                            public ICleanupSystem,
                            public ITearDownSystem {
public:
    GrenadeSystem() : CommonSystem(Matcher::AllOf<GrenadeComponent, TransformComponent>()) {}

    /// Lets at most one grenade explode per frame. The others, and effects that have to be removed, wait for the next
    /// frame.
    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            GrenadeComponent& grenade = *entity.grenade();
            if (!grenade.active) continue;
            const bool explodes = !grenade.owner || Advance(entity, grenade);
            if (explodes) return AddDestory(entity, grenade);
        }
        EndOneBoomEffect();
    }

    void Cleanup() override { std::erase_if(mSpent, RemoveIfDue); }

    void TearDown() override {
        for (GrenadeExplosionItem& item : mBoomEffects) item.effect.Remove();
    }

private:
    struct GrenadeExplosionItem {
        EffectHandle effect;
        double ExitTime = 0;
    };

    /// Updates the grenade, and returns whether it explodes.
    ///
    /// When their owner reloads, some grenades explode one after another. A grenade that waits for its turn doesn't
    /// explode for any other reason, except if it sticks to a player who dies.
    static bool Advance(GameEntity& entity, GrenadeComponent& grenade) {
        const bool waitsForItsTurn = grenade.isReloading, isItsTurn = grenade.bNeedTriger;
        // A sticky grenade doesn't explode when it hits a player, but when its fuse has burnt down.
        const bool isSticky = grenade.bOnlyTime2Boom;

        GameEntity* struck = DetectCollision(entity, grenade);
        const bool hasHitEnemy = grenade.playerCrash;
        if (hasHitEnemy && !isSticky && !waitsForItsTurn) return true;

        // Only a sticky grenade is still here after it has struck an enemy. In flight, it sticks to players, and
        // explodes when it hits any other enemy. On the ground, it just lies there.
        const bool isInFlight = !grenade.firstCrash;
        if (struck && isInFlight) {
            if (ActorTypeOf(*struck) != PbProtocol::EActorType_Role) return true;
            Stick(entity, grenade, *struck);
        }

        // The fuse burns from the end of the flight, on the ground or on a player.
        const auto* flight = entity.parabolaComponent();
        if (!flight || flight->m_bEnd) grenade.firstCrash = true;
        const bool hasFlightEnded = grenade.firstCrash;
        if (!hasFlightEnded) return false;
        grenade.delayBoomTime -= Time::DeltaTime();

        const bool isFuseOver = grenade.delayBoomTime <= 0 && !waitsForItsTurn;
        return isItsTurn || isFuseOver || HandleStickTargetDead(grenade);
    }

    /// Returns the direction in which the grenade has moved since the last frame. In the first frame, there is no last
    /// position, so it is assumed to fly straight ahead.
    static Vector3 FlightDirection(const GrenadeComponent& grenade, const Vector3& last, const Vector3& position) {
        const bool isFirstFrame = last == Vector3();
        if (!isFirstFrame) return position - last;
        const auto* thrower = grenade.owner->transformComponent();
        return thrower ? thrower->GetForward() : Vector3();
    }

    /// Right after the throw, a grenade can only hit enemies, not surfaces.
    static bool CanHitSurface(const GameEntity& grenade) {
        constexpr float kSecondsWithoutSurfaces = 0.2f;
        const auto* flight = grenade.parabolaComponent();
        return !flight || Time::Now() - flight->m_fStartTime > kSecondsWithoutSurfaces;
    }

    /// Looks for obstacles up to 1 m in front of the grenade, which then already counts as having hit them. If there is
    /// an enemy, sets `playerCrash` and returns the enemy. If there is a surface, sets `firstCrash` and returns null.
    static GameEntity* DetectCollision(const GameEntity& entity, GrenadeComponent& grenade) {
        constexpr float kReach = 1;
        const Vector3 position = PositionOf(entity), last = grenade.lastPosition;
        grenade.lastPosition = position;
        if (grenade.playerCrash || grenade.isReloading) return nullptr;

        // Cast a ray. If it hits an enemy, this sets `enemy`.
        const Vector3 direction = FlightDirection(grenade, last, position);
        GameEntity* enemy = nullptr;
        const RaycastHit* hit = InAimingScope(position, direction, kReach, CampOf(*grenade.owner), &entity, enemy);
        // In modes without camps, everybody counts as an enemy, even the player who has thrown the grenade. Don't let
        // the grenade hit this player.
        if (enemy == grenade.owner.Get()) return nullptr;

        if (enemy) {
            grenade.playerCrash = true;
        } else if (hit && CanHitSurface(entity)) {
            grenade.firstCrash = true;
            grenade.hitPos = hit->point;
            grenade.hitNormal = hit->normal;
        }
        return enemy;
    }

    /// Attaches the grenade to the player's model, and ends its flight.
    static void Stick(const GameEntity& entity, GrenadeComponent& grenade, GameEntity& player) {
        const auto* visual = player.renderTransformComponent();
        if (!visual || !visual->actorView) return;
        visual->actorView->SetGrenad2Bone(entity);
        grenade.stickTarget = &player;
        if (auto* flight = entity.parabolaComponent()) flight->m_bEnd = true;
    }

    /// Returns whether the grenade sticks to a dead player. It then explodes immediately.
    static bool HandleStickTargetDead(const GrenadeComponent& grenade) {
        return grenade.stickTarget && HasState(*grenade.stickTarget, State::Dead);
    }

    /// Lets the grenade explode. `Cleanup` removes it later.
    void AddDestory(GameEntity& entity, GrenadeComponent& grenade) {
        const Vector3 position = PositionOf(entity);
        const EntityRef self = &entity;
        grenade.active = false;
        DetachAndHide(entity);
        mSpent.push_back(self);
        if (Impacts::ReportsHitsOf(grenade.owner.Get())) inDamageScope(grenade, position);
        // The damage may have ended the battle, which destroys the grenade.
        if (!self || !grenade.owner) return;

        // Some grenades explode when their owner reloads. They are listed in the owner's reload component.
        GameEntity& owner = *grenade.owner;
        if (auto* reload = owner.weaponReloadComponent(); reload && grenade.isReloadTriger)
            reload->RemoveReloadTriggerBullet(grenade.serialNum);
        Impacts::PlaySound(grenade.explosionSound, position, &owner);

        // If the grenade has hit a surface, show the explosion there. Otherwise, show it at the grenade's position.
        const bool hasHitSurface = grenade.firstCrash && !grenade.playerCrash && grenade.hitPos != Vector3();
        const bool onSurface = hasHitSurface && !grenade.explosionEffect.empty();
        const Vector3 point = onSurface ? grenade.hitPos : position;
        ShowExplosion(grenade, point, position);
        // The actions receive a direction: into the surface or, in the air, up.
        const Vector3 direction = onSurface ? -grenade.hitNormal : Vector3::Up();
        StartActions(grenade, point, direction);
    }

    /// Detaches the grenade from the player it sticks to. If the grenade has an effect, stops the effect and moves the
    /// grenade out of sight.
    static void DetachAndHide(const GameEntity& entity) {
        Transform* root = entity.transformComponent()->GetRoot();
        if (!root) return;
        root->SetParent(nullptr);
        auto* effect = root->Object().GetComponent<EffectCtrl>();
        if (!effect) return;
        effect->Pause();
        root->SetPosition(AssetPool::OutScreenPosition);
        // End the flight, so that `ParabolaSystem` doesn't move the grenade back.
        if (auto* flight = entity.parabolaComponent()) flight->m_bEnd = true;
    }

    /// Completes the hit of an explosion on one of its targets.
    static DamageHit HitOn(const GameEntity& target, const GrenadeComponent& grenade, DamageHit hit) {
        auto part = PbProtocol::EActorPartType_Body;
        const bool dependsOnDistance = grenade.innerRadius != 0 || grenade.normalRadius != 0;
        // This sets `part` and `powerRatio`. Within `innerRadius`, the explosion counts as a hit on the head. The
        // damage is full up to `innerRadius + normalRadius`, and reduced from there up to `radius`.
        if (dependsOnDistance)
            BlastDamageCal(hit.pos, PositionOf(target), grenade.innerRadius, grenade.innerRadius + grenade.normalRadius,
                           grenade.damageRatio, part, hit.powerRatio);
        hit.targetIndex = ActorIndex(target);
        hit.part = part;
        return hit;
    }

    /// Hurts the enemies around the grenade. This may end the battle and destroy the grenade.
    void inDamageScope(const GrenadeComponent& grenade, const Vector3& position) {
        const Ref held(&grenade);
        const auto* loadout = grenade.owner->initialWeaponComponent();
        // If the damage doesn't depend on the distance, `powerRatio` stays 0, which isn't sent to the server.
        const DamageHit blast{.sourceIndex = ActorIndex(*grenade.owner),
                              .weaponOrSkillId = loadout ? loadout->GetSkinId() : 0,
                              .damageType = PbProtocol::EDamageType_Shoot,
                              .pos = position,
                              .serialNum = grenade.serialNum,
                              .powerRatio = 0};
        for (const EntityRef& target :
             mTargets.Copy(OverlapSphereWithPlayer(position, grenade.radius, CampOf(*grenade.owner)))) {
            if (!target || HasState(*target, State::Dead)) continue;
            ReportHit(HitOn(*target, grenade, blast));
            if (!held) return;
        }
    }

    /// Shows the explosion at `point`, in the colour of the owner's team. Some grenades also have a second effect,
    /// which stays at `position` for some time after the explosion.
    void ShowExplosion(const GrenadeComponent& grenade, const Vector3& point, const Vector3& position) {
        auto* effects = EffectLevelManager::sharedInstance();
        if (!effects) return;
        const GameEntity* owner = grenade.owner.Get();
        effects->AddEffect(grenade.explosionEffect, owner, point,
                           {.ink = {.nInkChannel = GetInkChannel(owner), .changeEffectColor = true}});

        // `EndOneBoomEffect` removes this effect again.
        if (SceneObject* lasting = effects->AddEffect(grenade.boomEffect, owner, position, {.autoDeallocate = false}))
            mBoomEffects.push_back({{grenade.boomEffect, lasting}, Time::Now() + grenade.boomEffectExitTime});
    }

    /// Starts the explosion's actions: the first one on the owner, and only on the client that reports the owner's
    /// hits; the second one on the scene entity.
    static void StartActions(const GrenadeComponent& grenade, const Vector3& point, const Vector3& direction) {
        const auto start = [&](ActionV2Component* actions, int32_t actionId) {
            if (!actions || actionId == 0) return;
            ActionCommandV2& command = actions->Add(actionId);
            command.isRepeat = true;
            ActionRequestData& request = command.actionRequestData;
            request.dataMask = ActionMask::Position | ActionMask::Direction;
            request.actionData.position = point;
            request.actionData.direction = direction;
            request.srcCamp = CampOf(*grenade.owner);
            request.srcIndex = ActorIndex(*grenade.owner);
            request.buffLevel = grenade.buffLevel;
        };
        const std::vector<int32_t>& ids = grenade.boomActionIDs;
        if (!ids.empty() && Impacts::ReportsHitsOf(grenade.owner.Get()))
            start(grenade.owner->actionV2Component(), ids[0]);
        if (ids.size() == 2) start(GetSceneComponent<ActionV2Component>(), ids[1]);
    }

    /// Removes a lasting effect whose time is over, at most one per call.
    void EndOneBoomEffect() {
        const auto due =
            std::ranges::find_if(mBoomEffects, [](const auto& item) { return item.ExitTime <= Time::Now(); });
        if (due == mBoomEffects.end()) return;
        due->effect.Remove();
        mBoomEffects.erase(due);
    }

    /// Removes an exploded grenade once its `timeMark` has run out. Returns whether the grenade no longer exists.
    static bool RemoveIfDue(const EntityRef& entity) {
        if (!entity) return true;
        auto* grenade = entity->grenade();
        if (grenade && grenade->timeMark > 0) {
            grenade->timeMark -= Time::DeltaTime();
            return false;
        }
        Remove(*entity);
        return true;
    }

    static void Remove(GameEntity& entity) {
        const Transform* root = entity.transformComponent() ? entity.transformComponent()->GetRoot() : nullptr;
        if (auto* body = root ? root->Object().GetComponent<Rigidbody>() : nullptr)
            SceneObject::DestroyImmediate(*body);
        entity.Destroy();
    }

    /// Grenades that have exploded, but haven't been removed yet.
    std::vector<EntityRef> mSpent;
    /// Effects that stay after an explosion.
    std::vector<GrenadeExplosionItem> mBoomEffects;
    Impacts::Targets mTargets;
};

REGISTER_SYSTEM(GrenadeSystem)

}  // namespace Quillory
