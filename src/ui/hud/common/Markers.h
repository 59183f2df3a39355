#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class Camera;
class GameEntity;

/// Converts world positions to HUD positions, which are in HUD units from the screen centre.
namespace HudUtil {

Vector2 ReferenceSize();

/// Returns a world point's position on the HUD; empty if the point is behind the camera.
std::optional<Vector3> PointOnHud(const Camera& camera, const Vector3& point);

/// Height of a marker above an actor's feet, in metres.
struct MarkerHeight {
    float baseHeight = 1;
    /// How many metres the marker rises for each metre of distance between the camera and the actor.
    float rate = 0.03f;
    float minHeight = 1.3f, maxHeight = 5;

    float GetHeight(float distance) const;
};
/// Reads the marker height from the fields of a view.
template <class View>
MarkerHeight MarkerHeightOf(const View& view) {
    return {view.baseHeight, view.rate, view.friendTipsMinHeight, view.friendTipsMaxHeight};
}

/// Returns the HUD position for a marker over an actor. The marker is always inside the screen's safe area; if the
/// actor is behind the player, it is at the bottom edge. `forward` is the player's facing direction. `position` is the
/// actor's simulated position; the marker appears over its model, which is at `visiblePosition`. Several markers over
/// the same actor are placed side by side: `shift` moves the marker to the right, in screen widths.
Vector3 ActorMarkerPosition(const Camera& camera, const Vector3& forward, const Vector3& position,
                            const Vector3& visiblePosition, const MarkerHeight& height, float shift = 0);

/// Returns the HUD position for a marker over another player. The position is off the screen during the opening
/// sequence, and while either player is missing or dead.
Vector3 PlayerMarkerPosition(const GameEntity* other, const MarkerHeight& height);

/// Returns the horizontal angle from `forward` to `direction` in degrees. Positive angles are to the left.
float GetAngle(Vector3 forward, Vector3 direction);
/// Returns the angle from the local player's facing direction to another actor; see `GetAngle`. Empty if either of them
/// has no position.
std::optional<float> AngleTo(const GameEntity* other);

}  // namespace HudUtil

}  // namespace Quillory
