#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/RayQueries.h"
#include "battle/queries/Regions.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "engine/application/Screen.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

namespace {

struct ScreenSearch {
    const Vector3& from;
    float maxDistance;
    /// Maximum distance from the centre of the screen, in pixels.
    float maxScreenDistance;
    bool groundHides;
    int32_t camp;
    const Camera& camera;
};

bool CanBeLocked(const GameEntity* entity, int32_t camp) {
    if (!entity || !entity->transformComponent()) return false;
    const auto* actor = entity->actorDataComponent();
    const auto* state = entity->stateComponent();
    return actor && actor->IsFoeOf(camp) && !(state && state->HaveState(State::Dead));
}

/// Returns the distance to the enemy. Returns an empty value if the player can't lock on to it, for example because it
/// isn't near the centre of the screen.
std::optional<float> FindOnScreen(const ScreenSearch& search, const GameEntity* entity) {
    if (!CanBeLocked(entity, search.camp)) return std::nullopt;
    constexpr float kMiddleOfBody = 0.5f;
    const Vector3 target = entity->transformComponent()->GetPosition() + Vector3::Up() * kMiddleOfBody;
    const Vector3 offset = target - search.from;
    const float distance = offset.Length();
    if (distance > search.maxDistance || Dot(offset, search.camera.GetTransform().Forward()) < 0) return std::nullopt;
    const Vector3 pixel = search.camera.WorldToScreenPoint(target);
    if (Distance(Vector2{pixel.x, pixel.y}, BattleValues().ScreenCenter) > search.maxScreenDistance)
        return std::nullopt;
    if (search.groundHides && Physics::Raycast(search.from, offset, distance, {BattleLayers()._groundMask}))
        return std::nullopt;
    return distance;
}

void SetLockedOn(const EntityRef& entity, bool lock) {
    if (auto* visual = entity ? entity->renderTransformComponent() : nullptr) visual->isLock = lock;
}

/// Converts a number of pixels on a screen with a height of 1080 to the actual screen.
float ToScreenPixels(float pixels) {
    constexpr float kReferenceHeight = 1080;
    return pixels / kReferenceHeight * static_cast<float>(Screen::Height());
}

/// Returns whether a shot from `from` to `to` would hit another enemy.
bool IsOtherEnemyInBetween(const GameEntity& src, const GameEntity& dest, const Vector3& from, const Vector3& to) {
    constexpr float kEyeHeight = 0.5f, kRayLength = 20;
    GameEntity* first = nullptr;
    IsRaycastAny(from + Vector3::Up() * kEyeHeight, to - from, kRayLength, first);
    return first && first != &dest && first->actorDataComponent() && IsEnemyCache(src, *first);
}

}  // namespace

int32_t OverlapScreenWithPlayerReturnCnt(const GameEntity& localPlayer, const Vector3& srcPos, float maxDistance,
                                         float maxScreenDistance, bool bRayCastCheck, bool onlyMinDistance) {
    QueryBuffers& found = LastQuery();
    found.screenTargetCnt = 0;
    FightGame* battle = localPlayer.isLocalPlayer() ? GetFightGame() : nullptr;
    const GameEntity* scene = battle ? &battle->world().GetSingleEntity() : nullptr;
    Camera* camera = scene && scene->sceneComponent() ? scene->sceneComponent()->mainCamera() : nullptr;
    if (!camera || !scene->actorGroupComponent()) return 0;

    ScreenSearch search{.from = srcPos,
                        .maxDistance = maxDistance,
                        .maxScreenDistance = ToScreenPixels(maxScreenDistance),
                        .groundHides = bRayCastCheck,
                        .camp = need(localPlayer.actorDataComponent(), "data of the local player").Camp,
                        .camera = *camera};
    for (const auto& [index, actor] : scene->actorGroupComponent()->actors) {
        GameEntity* entity = battle->world().FindEntity(static_cast<uint64_t>(index));
        const auto distance = FindOnScreen(search, entity);
        if (!distance) continue;
        if (onlyMinDistance) {
            // From now on, only look for nearer targets.
            search.maxDistance = *distance;
            // Replace the previous target. If this is the first one that was found, the previous target comes from an
            // earlier call, or is null.
            found.screenTargetCnt = 0;
            SetLockedOn(found.screenTargets[0], false);
        } else if (found.screenTargetCnt == static_cast<int32_t>(found.screenTargets.size())) {
            break;
        }
        found.screenTargets[found.screenTargetCnt++] = entity;
        SetLockedOn(entity, true);
    }
    return found.screenTargetCnt;
}

bool IsEnemyCache(const GameEntity& srcEnt, const GameEntity& targetEnt) {
    return targetEnt.CanbeHurt() && need(targetEnt.actorDataComponent(), "data of a target")
                                        .IsFoeOf(need(srcEnt.actorDataComponent(), "data of an attacker").Camp);
}

bool InAimingScopeFan(const GameEntity& src, const GameEntity& dest, float range, float angel) {
    constexpr float kMaxHeightDifference = 0.45f;
    // Only look up the weapon if one of its values is needed.
    const auto* weapon =
        range > 0 && angel > 0 ? nullptr : need(src.initialWeaponComponent(), "weapon").GetWeaponInfosData();
    if (!(range > 0)) range = static_cast<float>(need(weapon, "weapon row").shoot_range);
    if (!(angel > 0)) angel = static_cast<float>(need(weapon, "weapon row").fire_angle);
    if (dest.Index() == 0 || dest.Index() == src.Index() || !IsEnemyCache(src, dest)) return false;
    const auto* profile = dest.actorDataComponent()->profileData;
    if (profile && profile->actor_type == PbProtocol::EActorType_EnergyChest) return false;

    const auto& source = need(src.transformComponent(), "transform of an attacker");
    const auto& target = need(dest.transformComponent(), "transform of a target");
    const Vector3 from = source.GetPosition(), to = target.GetPosition(), forward = source.GetForward();
    // The sector starts slightly behind the attacker, so that it also contains targets right next to them.
    constexpr float kStartBehind = 0.4f;
    if (!IsInFanShapeOnXZ(from - forward * kStartBehind, to, forward, angel, range)) return false;
    if (std::abs(from.y - to.y) > kMaxHeightDifference) return false;
    return !IsOtherEnemyInBetween(src, dest, from, to);
}

}  // namespace Quillory
