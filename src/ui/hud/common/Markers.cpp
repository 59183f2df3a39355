#include "ui/hud/common/Markers.h"

#include "assets/pools/AssetPool.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/UtilState.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "engine/application/Screen.h"
#include "engine/render/Camera.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

namespace HudUtil {

Vector2 ReferenceSize() {
    const auto& values = BattleValues();
    return {static_cast<float>(values.OriginalResolutionWidth), static_cast<float>(values.OriginalResolutionHeight)};
}

std::optional<Vector3> PointOnHud(const Camera& camera, const Vector3& point) {
    const Vector3 viewport = camera.WorldToViewportPoint(point);
    if (viewport.z < 0 || !viewport.Finite()) return std::nullopt;
    const Vector2 size = ReferenceSize();
    return Vector3{(viewport.x - 0.5f) * size.x, (viewport.y - 0.5f) * size.y, 0};
}

float MarkerHeight::GetHeight(float distance) const {
    return std::min(std::max(baseHeight + rate * distance, minHeight), maxHeight);
}

namespace {

/// Markers keep this distance from the edges of the screen, on which positions go from 0 (left or bottom) to 1.
constexpr float leftPositionOffset = 0.02f, rightPositionOffset = 0.98f;

/// The area of the screen in which markers are placed. Horizontally, the safe area also counts.
struct MarkerArea {
    float left, right;
};

MarkerArea CurrentMarkerArea() {
    const Rect safe = Screen::SafeArea();
    const auto width = static_cast<float>(Screen::Width());
    return {.left = leftPositionOffset + safe.x / width, .right = rightPositionOffset - (1 - safe.XMax() / width)};
}

/// Places the marker of an actor behind the player at the bottom of the screen, on the side to which the player has to
/// turn. The farther they have to turn, the closer it is to the middle: `turned` is 0 if the actor is exactly behind
/// the player, and 1 beside them.
Vector3 MarkerBehindPlayer(float turned, bool isOnLeft) {
    const MarkerArea area = CurrentMarkerArea();
    const int32_t hudHeight = BattleValues().OriginalResolutionHeight;
    const auto hudWidth = static_cast<float>(Screen::Width() * hudHeight / Screen::Height());
    const float fromMiddle = std::min(turned, rightPositionOffset - leftPositionOffset) * hudWidth * 0.5f;
    const float x =
        std::clamp(isOnLeft ? -fromMiddle : fromMiddle, (area.left - 0.5f) * hudWidth, (area.right - 0.5f) * hudWidth);
    return {x, (leftPositionOffset - 0.5f) * hudHeight, 0};
}

}  // namespace

Vector3 ActorMarkerPosition(const Camera& camera, const Vector3& forward, const Vector3& position,
                            const Vector3& visiblePosition, const MarkerHeight& height, float shift) {
    Vector3 direction = position - camera.GetTransform().Position();
    direction.y = 0;
    const float cosine = Dot(forward.Normalized(), direction.Normalized());
    const bool isBehind = cosine < 0;
    if (isBehind) return MarkerBehindPlayer(/*turned=*/cosine + 1, /*isOnLeft=*/Cross(forward, direction).y < 0);

    const Vector3 viewport =
        camera.WorldToViewportPoint(visiblePosition + Vector3::Up() * height.GetHeight(direction.Length()));
    const MarkerArea area = CurrentMarkerArea();
    const float x = std::clamp(Clamp01(viewport.x), area.left, area.right);
    const float y = std::clamp(Clamp01(viewport.y), leftPositionOffset, rightPositionOffset);
    // Convert the position to HUD units, from the centre of the screen.
    const int32_t hudHeight = BattleValues().OriginalResolutionHeight;
    return {(shift + x - 0.5f) * hudHeight * Screen::Width() / Screen::Height(), (y - 0.5f) * hudHeight, 0};
}

Vector3 PlayerMarkerPosition(const GameEntity* other, const MarkerHeight& height) {
    const GameEntity* player = LocalPlayer();
    const Camera* camera = MainCamera();
    if (!SharedWithScripts().isSceneInitOver || !camera || !other || !player) return AssetPool::OutScreenPosition;
    const auto* playerTransform = player->GetComponent<TransformComponent>();
    const auto* transform = other->GetComponent<TransformComponent>();
    const auto* model = other->GetComponent<RenderTransformComponent>();
    if (!playerTransform || !transform || !model || !other->GetComponent<StateComponent>() ||
        !player->GetComponent<StateComponent>())
        return AssetPool::OutScreenPosition;
    if (other == player || IsDead(*other) || IsDead(*player)) return AssetPool::OutScreenPosition;
    return ActorMarkerPosition(*camera, playerTransform->GetForward(), transform->GetPosition(), model->GetPosition(),
                               height);
}

float GetAngle(Vector3 forward, Vector3 direction) {
    forward.y = direction.y = 0;
    const float angle = Angle(forward, direction);
    return Cross(forward, direction).y >= 0 ? -angle : angle;
}

std::optional<float> AngleTo(const GameEntity* other) {
    const auto* playerTransform = GetPlayerComponent<TransformComponent>();
    const auto* transform = other ? other->GetComponent<TransformComponent>() : nullptr;
    if (!playerTransform || !transform || !transform->GetRoot()) return std::nullopt;
    return GetAngle(playerTransform->GetForward(), transform->GetPosition() - playerTransform->GetPosition());
}

}  // namespace HudUtil

}  // namespace Quillory
