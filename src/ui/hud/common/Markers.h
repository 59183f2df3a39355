#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Quillory {

class Camera;
class GameEntity;

/// Where things of the world stand on the HUD: in its units, from the middle of the screen.
namespace HudUtil {

Vector2 ReferenceSize();

/// Where a point of the world stands on the HUD; none for a point behind the camera.
std::optional<Vector3> PointOnHud(const Camera& camera, const Vector3& point);

/// How high a marker floats over an actor's feet, in metres.
struct MarkerHeight {
    float baseHeight = 1;
    /// How many metres each metre of distance adds.
    float rate = 0.03f;
    float least = 1.3f, most = 5;

    float GetHeight(float distance) const;
};
/// The height of the markers of a view, from the view's own fields.
template <class View>
MarkerHeight HeightOf(const View& view) {
    return {view.baseHeight, view.rate, view.friendTipsMinHeight, view.friendTipsMaxHeight};
}

/// Over an actor who is ahead of the player's `forward`, kept inside the screen, beside a notch, and moved right by
/// `shift` of its width; on the bottom edge for one behind. `position` decides which, `shown` is where his model
/// stands.
Vector3 MarkerOverActor(const Camera& camera, const Vector3& forward, const Vector3& position, const Vector3& shown,
                        const MarkerHeight& height, float shift = 0);

/// Where a marker over another player stands: off the screen during the opening, and while either is gone or dead.
Vector3 MarkerOfActor(const GameEntity* other, const MarkerHeight& height);

/// Degrees on the level from `forward` to `way`: negative to the right, positive to the left.
float GetAngle(Vector3 forward, Vector3 way);
/// Degrees from where the local player looks to another actor, as in `GetAngle`; none where either has no place.
std::optional<float> AngleTo(const GameEntity* other);

}  // namespace HudUtil

}  // namespace Quillory
