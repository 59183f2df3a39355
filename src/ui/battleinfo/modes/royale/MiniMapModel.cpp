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
    // The scene exists as long as its players.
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

    // The way is a straight line to the centre of `white`. It starts behind the player, at the edge of the poison, and
    // ends in front of them, at the edge of the safe zone. Calculate how far this line is from the centre of `red`.
    // (`whiteDistance` can only be 0 if the radius of `white` is negative.)
    const float lineDistance = whiteDistance > 0 ? (toRed.x * toWhite.y - toRed.y * toWhite.x) / whiteDistance : 0;

    // Let M be the point where the line is closest to the centre of `red`. Returns how far a point of the line is from
    // M, if it has the given distance from this centre (Pythagoras).
    const auto distanceFromM = [&](float distanceFromRed) {
        return std::sqrt(std::max(distanceFromRed * distanceFromRed - lineDistance * lineDistance, 0.0f));
    };
    // This is only exact until the player passes M. Afterwards, the marker that shows the progress lags behind.
    const float fromPoisonToPlayer = distanceFromM(red.radius) - distanceFromM(redDistance);
    // From the player, the safe zone is `whiteDistance - white.radius` away.
    const float fromPoisonToSafeZone = whiteDistance + fromPoisonToPlayer - white.radius;
    return Clamp01(fromPoisonToPlayer / fromPoisonToSafeZone);
}

/// Returns the factor that shortens `length` to `limit`; 1 if it isn't longer.
static float ScaleFor(float length, float limit) {
    return length > limit && length > 0 ? Clamp01(limit / length) : 1;
}

Vector2 ClampToMap(Vector2 offset, const MiniMapView& limits) {
    offset = offset * ScaleFor(offset.Length(), limits.maxAirdropDisRadius);

    // There are further limits for the sides, for up and for down. If one of them is exceeded, shorten the whole
    // offset, so that its direction doesn't change. The limits for up and down don't take into account that the offset
    // may already have been shortened for the sides. This is intended.
    const float up = offset.y;
    offset = offset * ScaleFor(std::abs(offset.x), limits.maxAirdropDisXY);
    offset = offset * ScaleFor(up, limits.maxAirdropDisXY);
    return offset * ScaleFor(-up, limits.maxAirdropDisNegativeZ);
}

}  // namespace Quillory
