#include "assets/pools/PoolHandle.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/queries/QueryBuffers.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/aiming/AutoFire.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/application/Screen.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

/// Checks what is at the centre of the local player's screen. Controls auto-fire, turns the view towards a nearby
/// enemy, and marks the target of an auto-aim skill.
class ScreenAimingSystem final : public CommonSystem<GameEntity>, public IExecuteSystem, public ITearDownSystem {
public:
    ScreenAimingSystem()
        : CommonSystem(Matcher::AllOf<OcclusionCullingComponent, WeaponComponent, StateComponent,
                                      RenderTransformComponent, ScreenAimingComponent, InputComponent>()) {}

    void Execute() override {
        BattleValues().ScreenCenter = {Screen::Width() * 0.5f, Screen::Height() * 0.5f};
        const int32_t mode = GameModelId();
        if (mode == PbProtocol::EGameModeType_PVE || mode == PbProtocol::EGameModeType_Parkour) return;
        for (GameEntity& player : GetEntities()) {
            const auto* loadout = player.initialWeaponComponent();
            if (loadout && loadout->GetWeaponInfosData() && player.actorDataComponent()) _normalAimingExecute(player);
        }
    }

    void TearDown() override { _removeEffect(); }

private:
    static constexpr const char* _aimEffectPath = "Prefab/GFX/Game/GFX_AutoAim_Sign_2";

    void _normalAimingExecute(GameEntity& player) {
        auto* scene = GetSceneComponent<SceneComponent>();
        const Camera* camera = scene && scene->cameraHelper() ? scene->mainCamera() : nullptr;
        if (!camera || HasState(player, State::Dead)) return ClearAutoAimTarget(player);

        const WeaponComponent& weapon = *player.weaponComponent();
        const auto& settings = OperatorControllerNew::Instance();
        // Treat an invisible player as having no target, so that auto-fire releases the trigger.
        if (weapon.enable && HasState(player, State::Invisible)) AutoFire::OnNoTarget(player, false);
        else if (weapon.enable) _uodateAutoFire(player, *camera);

        // The view turns towards enemies within `maxDistanceAttraction` pixels of the screen's centre. It doesn't while
        // a skill aims for the player.
        const bool isSkillAiming = settings.autoAimDistance != 0;
        const bool attractsView = settings.maxDistanceAttraction >= 1 && !isSkillAiming && !weapon.isFiring;
        if (attractsView) _updateAutoAim(player, *camera);
        else autoAimTarget = nullptr;
        if (isSkillAiming) _updateAimSkill(player, *camera);
        else ClearAutoAimTarget(player);

        // Forget the result of `_getScreenRangeHaveEnemy`, so that the next frame searches again.
        aimTarget = nullptr;
    }

    /// Returns a point slightly behind the camera's pivot, on the ray through the centre of the screen.
    static Vector3 _calculateFirePosition(const WeaponComponent& weapon, const Camera& camera) {
        const Vector2 centre = BattleValues().ScreenCenter;
        const float depth = camera.WorldToScreenPoint(weapon.shootPos).z;
        return camera.ScreenToWorldPoint({centre.x, centre.y, depth}) - weapon.shootDir * shootOffset;
    }

    void _uodateAutoFire(GameEntity& player, const Camera& camera) {
        const WeaponComponent& weapon = *player.weaponComponent();
        const PbProtocol::WeaponInfosData& row = *player.initialWeaponComponent()->GetWeaponInfosData();
        const Vector3 from = _calculateFirePosition(weapon, camera);
        GameEntity* actor = nullptr;
        const RaycastHit* hit = InAimingScope(from, weapon.shootDir, player.actorDataComponent()->Camp, &player, actor,
                                              /*isIgnoreCamp=*/true);
        BattleValues().AnimingDistance = hit ? Distance(from, hit->point) : row.cross_base_distance;
        if (actor) AutoFire::OnActor(player, *actor);
        else AutoFire::OnNoTarget(player, _getScreenRangeHaveEnemy(player, camera, row.autofire_distance));
    }

    /// Results of the functions that are passed to `ForEachEnemy`.
    static constexpr bool kContinue = true, kStop = false;

    /// Calls `visit` for each living enemy of the player until it returns `kStop`.
    template <class Visit>
    static void ForEachEnemy(const GameEntity& player, Visit&& visit) {
        const auto* group = GetSceneComponent<ActorGroupComponent>();
        if (!group) return;
        for (const auto& [index, listed] : group->actors) {
            GameEntity* actor = FindEntity(index);
            if (!actor || actor == &player || !actor->transformComponent() || HasState(*actor, State::Dead)) continue;
            const auto* data = actor->actorDataComponent();
            if (data && data->IsFoeOf(player.actorDataComponent()->Camp) && !visit(*actor)) return;
        }
    }

    static bool IsEliteOrBoss(const GameEntity& enemy) {
        const int32_t type = ActorTypeOf(enemy);
        return type == PbProtocol::EActorType_Elite || type == PbProtocol::EActorType_Boss;
    }

    static Vector3 AimPointOf(const GameEntity& enemy) { return PositionOf(enemy) + Vector3::Up() * 0.5f; }

    /// Returns the offset from the centre of the screen in pixels.
    static Vector2 ScreenOffsetOf(const Vector3& point, const Camera& camera) {
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        return Vector2{pixel.x, pixel.y} - BattleValues().ScreenCenter;
    }

    static bool IsInSight(const Vector3& from, const Vector3& point, const Camera& camera) {
        return Dot(point - from, camera.GetTransform().Forward()) >= 0 &&
               !Physics::Linecast(from, point, {BattleLayers()._groundMask});
    }

    /// Finds the nearest enemy within `range` of the screen's centre and stores it in `aimTarget`. An elite monster or
    /// boss takes priority, even if it is out of range or out of sight. `range` is in pixels at a screen height of
    /// 1080.
    bool _getScreenRangeHaveEnemy(const GameEntity& player, const Camera& camera, float range) {
        // Auto-fire and a skill that aims for the player may both search in this frame, with different ranges. An enemy
        // that was found within a smaller range is also within this one.
        if (aimTarget && range >= preScreenRange) return true;
        preScreenRange = range;
        aimTarget = nullptr;
        const Vector3 from = player.weaponComponent()->shootPos;
        constexpr float kReferenceHeight = 1080;
        const float reach = AutoFire::ShootRange(player), pixels = range / kReferenceHeight * Screen::Height();
        float best = std::numeric_limits<float>::max();
        ForEachEnemy(player, [&](GameEntity& enemy) {
            if (HasState(enemy, State::Invisible)) return kContinue;
            if (IsEliteOrBoss(enemy)) {
                aimTarget = &enemy;
                return kStop;
            }
            const Vector3 point = AimPointOf(enemy);
            const float distance = Distance(from, point);
            if (distance <= reach && distance < best && ScreenOffsetOf(point, camera).Length() <= pixels &&
                IsInSight(from, point, camera)) {
                aimTarget = &enemy;
                best = distance;
            }
            return kContinue;
        });
        return static_cast<bool>(aimTarget);
    }

    /// Returns the enemy's offset from the centre of the screen. Empty if the enemy is dead, hidden, or farther from
    /// the centre than `maxDistanceAttraction`.
    static std::optional<Vector2> _checkAutoAimTarget(const GameEntity* enemy, const Camera& camera) {
        const auto* transform = enemy ? enemy->transformComponent() : nullptr;
        if (!transform || !transform->GetRoot() || !enemy->stateComponent() || HasState(*enemy, State::Dead))
            return std::nullopt;
        const Vector3 point = AimPointOf(*enemy);
        const Vector2 offset = ScreenOffsetOf(point, camera);
        if (!(offset.Length() <= OperatorControllerNew::Instance().maxDistanceAttraction)) return std::nullopt;
        return IsInSight(camera.GetTransform().Position(), point, camera) ? std::optional(offset) : std::nullopt;
    }

    /// Returns how far the enemy towards which the view turns is from the centre of the screen. If there is no such
    /// enemy yet, chooses the nearest one to the centre.
    std::optional<Vector2> FindAttraction(const GameEntity& player, const Camera& camera) {
        if (autoAimTarget) return _checkAutoAimTarget(autoAimTarget.Get(), camera);
        std::optional<Vector2> best;
        ForEachEnemy(player, [&](GameEntity& enemy) {
            if (const auto offset = _checkAutoAimTarget(&enemy, camera);
                offset && (!best || offset->Length() < best->Length())) {
                best = offset;
                autoAimTarget = &enemy;
            }
            return kContinue;
        });
        return best;
    }

    /// Turns the view a little towards an enemy near the centre of the screen, until the enemy is at the centre.
    void _updateAutoAim(const GameEntity& player, const Camera& camera) {
        // Distances from the centre in pixels, and the speed of the turn near the centre in degrees per second.
        constexpr float kReached = 1, kNear = 10, kNearSpeed = 2;
        const auto offset = FindAttraction(player, camera);
        if (!offset) {
            autoAimTarget = nullptr;
            return;
        }
        // Don't turn the view yet if a skill was aiming for the player until the last frame.
        const bool wasSkillAiming = static_cast<bool>(player.screenAimingComponent()->autoAimTarget);
        auto* facing = player.forwardComponent();
        if (wasSkillAiming || !facing) return;

        // From now on, the view may turn towards another enemy.
        const bool isAtCentre = offset->Length() <= kReached;
        if (isAtCentre) {
            autoAimTarget = nullptr;
            return;
        }
        const float speed = offset->Length() < kNear ? kNearSpeed : OperatorControllerNew::Instance().attractionSpeed;
        const Vector2 turn = offset->Normalized() * (speed * Time::DeltaTime());
        facing->TurnTo(facing->GetEulerAngle() + Vector3{-turn.y, turn.x, 0});
    }

    /// Aims at the enemy for the player while a skill does so: marks the enemy, pulls the trigger and sets the
    /// direction of the shots.
    void _updateAimSkill(const GameEntity& player, const Camera& camera) {
        if (!_getScreenRangeHaveEnemy(player, camera, OperatorControllerNew::Instance().autoAimDistance)) return;
        if (std::exchange(player.screenAimingComponent()->autoAimTarget, aimTarget) != aimTarget) {
            _removeEffect();
            _addEffect(*aimTarget);
        }
        AutoFire::PullTrigger(player);
        WeaponComponent& weapon = *player.weaponComponent();
        weapon.autoAimShootDir = (AimPointOf(*aimTarget) - weapon.shootPos).Normalized();
    }

    void ClearAutoAimTarget(const GameEntity& player) {
        _removeEffect();
        player.screenAimingComponent()->autoAimTarget = nullptr;
    }

    /// Marks the enemy with an effect that follows it.
    void _addEffect(const GameEntity& enemy) {
        _aimEffect = PooledObject(_aimEffectPath);
        if (!_aimEffect.Get()) return;
        _aimEffect->GetTransform().SetPosition(PositionOf(enemy));
        if (auto* effect = _aimEffect->GetComponent<EffectCtrl>()) {
            const auto* visual = enemy.renderTransformComponent();
            effect->followTransform = visual ? visual->GetRoot() : nullptr;
            effect->followPosition = true;
            effect->followRotation = false;
            effect->Init(_aimEffectPath, true);
        }
        if (auto* particles = _aimEffect->GetComponent<ParticleSystem>()) particles->Play();
    }

    void _removeEffect() {
        if (!_aimEffect.Get()) return;
        if (auto* effect = _aimEffect->GetComponent<EffectCtrl>()) effect->Pause();
        if (auto* particles = _aimEffect->GetComponent<ParticleSystem>()) particles->Stop();
        _aimEffect = {};
    }

    /// The enemy towards which the view turns.
    EntityRef autoAimTarget;
    /// Result and range of the last call of `_getScreenRangeHaveEnemy` in this frame.
    EntityRef aimTarget;
    float preScreenRange = 0;
    PooledObject _aimEffect;
};

REGISTER_SYSTEM(ScreenAimingSystem)

}  // namespace Quillory
