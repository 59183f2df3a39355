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

    /// Lets at most one grenade explode per frame.
    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            GrenadeComponent& grenade = *entity.grenade();
            if (grenade.active && (!grenade.owner || Advance(entity, grenade))) return AddDestory(entity, grenade);
        }
        EndOneBoomEffect();
    }

    void Cleanup() override {
        std::erase_if(mSpent, [](const EntityRef& entity) {
            if (!entity) return true;
            if (auto* grenade = entity->grenade(); grenade && grenade->timeMark > 0) {
                grenade->timeMark -= Time::DeltaTime();
                return false;
            }
            Remove(*entity);
            return true;
        });
    }

    void TearDown() override {
        for (GrenadeExplosionItem& item : mBoomEffects) item.effect.Remove();
    }

private:
    struct GrenadeExplosionItem {
        EffectHandle effect;
        double ExitTime = 0;
    };

    /// Updates the grenade, and returns whether it explodes.
    static bool Advance(GameEntity& entity, GrenadeComponent& grenade) {
        GameEntity* struck = DetectCollision(entity, grenade);
        if (grenade.playerCrash && !grenade.isReloading && !grenade.bOnlyTime2Boom) return true;
        if (struck && !grenade.firstCrash) {
            if (ActorTypeOf(*struck) != PbProtocol::EActorType_Role) return true;
            Stick(entity, grenade, *struck);
        }
        const auto* flight = entity.parabolaComponent();
        grenade.firstCrash |= !flight || flight->m_bEnd;
        if (!grenade.firstCrash) return false;
        grenade.delayBoomTime -= Time::DeltaTime();
        return grenade.bNeedTriger || (grenade.delayBoomTime <= 0 && !grenade.isReloading) ||
               HandleStickTargetDead(grenade);
    }

    /// Records what the grenade is about to hit. Returns the target if it is an enemy, otherwise null.
    static GameEntity* DetectCollision(const GameEntity& entity, GrenadeComponent& grenade) {
        constexpr float kReach = 1, kSecondsInHand = 0.2f;
        const Vector3 position = PositionOf(entity), last = std::exchange(grenade.lastPosition, position);
        if (grenade.playerCrash || grenade.isReloading) return nullptr;
        const auto* thrower = grenade.owner->transformComponent();
        const Vector3 direction = last != Vector3() ? position - last : thrower ? thrower->GetForward() : Vector3();
        GameEntity* enemy = nullptr;
        const int32_t index = InAimingScope(position, direction, kReach, CampOf(*grenade.owner), &entity, enemy, false);
        // In modes without camps, everybody counts as an enemy, even the player who has thrown the grenade. Don't let
        // the grenade hit this player.
        if (enemy == grenade.owner.Get()) return nullptr;
        const auto* flight = entity.parabolaComponent();
        if (enemy) {
            grenade.playerCrash = true;
        } else if (index >= 0 && (!flight || Time::Now() - flight->m_fStartTime > kSecondsInHand)) {
            grenade.firstCrash = true;
            grenade.hitPos = LastQuery().raycastHits[index].point;
            grenade.hitNormal = LastQuery().raycastHits[index].normal;
        }
        return enemy;
    }

    static void Stick(const GameEntity& entity, GrenadeComponent& grenade, GameEntity& player) {
        const auto* visual = player.renderTransformComponent();
        if (!visual || !visual->actorView) return;
        visual->actorView->SetGrenad2Bone(entity);
        grenade.stickTarget = &player;
        if (auto* flight = entity.parabolaComponent()) flight->m_bEnd = true;
    }

    static bool HandleStickTargetDead(const GrenadeComponent& grenade) {
        return grenade.stickTarget && HasState(*grenade.stickTarget, State::Dead);
    }

    void AddDestory(GameEntity& entity, GrenadeComponent& grenade) {
        const Vector3 position = PositionOf(entity);
        const EntityRef self = &entity;
        grenade.active = false;
        DetachAndHide(entity);
        mSpent.push_back(self);
        if (Impacts::ReportsHitsOf(grenade.owner.Get())) inDamageScope(grenade, position);
        if (!self || !grenade.owner) return;

        GameEntity& owner = *grenade.owner;
        if (auto* reload = owner.weaponReloadComponent(); reload && grenade.isReloadTriger)
            reload->RemoveReloadTriggerBullet(grenade.serialNum);
        Impacts::PlaySound(grenade.explosionSound, position, &owner);
        const bool onSurface = !grenade.explosionEffect.empty() && grenade.firstCrash && !grenade.playerCrash &&
                               grenade.hitPos != Vector3();
        const Vector3 point = onSurface ? grenade.hitPos : position;
        ShowExplosion(grenade, point, position);
        StartActions(grenade, point, onSurface ? -grenade.hitNormal : Vector3::Up());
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
        if (auto* flight = entity.parabolaComponent()) flight->m_bEnd = true;
    }

    void inDamageScope(const GrenadeComponent& grenade, const Vector3& position) {
        const Ref held(&grenade);
        const auto* loadout = grenade.owner->initialWeaponComponent();
        const DamageHit blast{.sourceIndex = ActorIndex(*grenade.owner),
                              .weaponOrSkillId = loadout ? loadout->GetSkinId() : 0,
                              .damageType = PbProtocol::EDamageType_Shoot,
                              .pos = position,
                              .serialNum = grenade.serialNum,
                              .powerRatio = 0};
        for (const EntityRef& target :
             mTargets.Copy(OverlapSphereWithPlayer(position, grenade.radius, CampOf(*grenade.owner)))) {
            if (!target || HasState(*target, State::Dead)) continue;
            DamageHit hit = blast;
            auto part = PbProtocol::EActorPartType_Body;
            if (grenade.innerRadius != 0 || grenade.normalRadius != 0)
                BlastDamageCal(position, PositionOf(*target), grenade.innerRadius,
                               grenade.innerRadius + grenade.normalRadius, grenade.damageRatio, part, hit.powerRatio);
            hit.targetIndex = ActorIndex(*target);
            hit.part = part;
            ReportHit(hit);
            if (!held) return;
        }
    }

    void ShowExplosion(const GrenadeComponent& grenade, const Vector3& point, const Vector3& position) {
        auto* effects = EffectLevelManager::sharedInstance();
        if (!effects) return;
        const GameEntity* owner = grenade.owner.Get();
        effects->AddEffect(grenade.explosionEffect, owner, point, true, GetInkChannel(owner), true, 1, true);
        if (SceneObject* lasting = effects->AddEffect(grenade.boomEffect, owner, position, false, -1, false, 1, true))
            mBoomEffects.push_back({{grenade.boomEffect, lasting}, Time::Now() + grenade.boomEffectExitTime});
    }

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

    void EndOneBoomEffect() {
        const auto due =
            std::ranges::find_if(mBoomEffects, [](const auto& item) { return item.ExitTime <= Time::Now(); });
        if (due == mBoomEffects.end()) return;
        due->effect.Remove();
        mBoomEffects.erase(due);
    }

    static void Remove(GameEntity& entity) {
        const Transform* root = entity.transformComponent() ? entity.transformComponent()->GetRoot() : nullptr;
        if (auto* body = root ? root->Object().GetComponent<Rigidbody>() : nullptr)
            SceneObject::DestroyImmediate(*body);
        entity.Destroy();
    }

    std::vector<EntityRef> mSpent;
    std::vector<GrenadeExplosionItem> mBoomEffects;
    Impacts::Targets mTargets;
};

REGISTER_SYSTEM(GrenadeSystem)

}  // namespace Quillory
