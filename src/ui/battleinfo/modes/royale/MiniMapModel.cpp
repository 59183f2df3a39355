#include "ui/battleinfo/modes/royale/MiniMapModel.h"

#include <cmath>

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneInfoComponent.h"
#include "protocol/messages/TablesGToP.h"

namespace Quillory {

MiniMapModel MiniMapModel::ForLocalPlayer() {
    MiniMapModel model;
    const GameEntity* player = LocalPlayer();
    if (!player) return model;
    model.prePosition = PositionOf(*player);
    if (const auto* mode = GetSceneInfo()->gameModeInfosData) {
        model.gunFireTipsDistance = static_cast<uint32_t>(mode->gunfiretips_distance);
        model.gunFireTipsTime = mode->gunfiretips_time;
        model.gunFireTipLevel = mode->gunfiretip_level;
    }
    return model;
}

float MiniMapModel::GunFireAlpha(float squaredDistance) const {
    if (gunFireTipLevel == 0 || gunFireTipsDistance == 0) return 0;
    const auto levels = static_cast<float>(gunFireTipLevel), reach = static_cast<float>(gunFireTipsDistance);
    return 255 / levels * std::ceil((1 - squaredDistance / (reach * reach)) * levels);
}

std::optional<float> ProgressToSafeZone(Vector2 player, const MapCircle& red, const MapCircle& white) {
    const Vector2 toRed = red.center - player, toWhite = white.center - player;
    const float redDistance = toRed.Length(), whiteDistance = toWhite.Length();
    const bool isInSafeZone = white.radius >= whiteDistance;
    const bool isInPoison = red.radius < redDistance;
    if (isInSafeZone) return 1;
    if (isInPoison) return std::nullopt;

    // The way is part of the straight line through the player and the centre of `white`. First calculate the distance
    // between this line and the centre of `red`. `whiteDistance` can only be 0 if the radius of `white` is negative.
    const float lineDistance = whiteDistance > 0 ? (toRed.x * toWhite.y - toRed.y * toWhite.x) / whiteDistance : 0;

    // Let M be the point of the line that is closest to the centre of `red`. For a point of the line at the given
    // distance from this centre, returns the distance from M (Pythagoras).
    const auto distanceFromM = [&](float distanceFromRed) {
        return std::sqrt(std::max(distanceFromRed * distanceFromRed - lineDistance * lineDistance, 0.0f));
    };
    const float fromPoisonToPlayer = distanceFromM(red.radius) - distanceFromM(redDistance);
    const float fromPoisonToSafeZone = whiteDistance + fromPoisonToPlayer - white.radius;
    return Clamp01(fromPoisonToPlayer / fromPoisonToSafeZone);
}

/// If `length` exceeds the limit, scales the whole offset down until it doesn't. `length` is the length of the offset,
/// or only its extent in one direction.
static Vector2 ScaleToLimit(Vector2 offset, float length, float limit) {
    return length > limit && length > 0 ? offset * Clamp01(limit / length) : offset;
}

Vector2 ClampToMap(Vector2 offset, const MiniMapView& limits) {
    offset = ScaleToLimit(offset, offset.Length(), limits.maxAirdropDisRadius);

    // The limits for up and down apply to the length before the offset is shortened for the sides. So a diagonal offset
    // may become shorter than necessary. This is intended.
    const float up = offset.y;
    offset = ScaleToLimit(offset, std::abs(offset.x), limits.maxAirdropDisXY);
    offset = ScaleToLimit(offset, up, limits.maxAirdropDisXY);
    return ScaleToLimit(offset, -up, limits.maxAirdropDisNegativeZ);
}

}  // namespace Quillory
