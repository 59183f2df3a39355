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
    if (white.radius >= whiteDistance) return 1;
    if (red.radius < redDistance) return std::nullopt;
    // Distance from the centre of the red circle to the line through the player and the centre of the white circle.
    const float lineDistance = whiteDistance > 0 ? (toRed.x * toWhite.y - toRed.y * toWhite.x) / whiteDistance : 0;
    const auto halfChord = [&](float radius) {
        return std::sqrt(std::max(radius * radius - lineDistance * lineDistance, 0.0f));
    };
    const float distanceToEdge = halfChord(red.radius) - halfChord(redDistance);
    return Clamp01(distanceToEdge / (whiteDistance + distanceToEdge - white.radius));
}

Vector2 ClampToMap(Vector2 offset, const MiniMapView& limits) {
    const auto shorten = [&](float length, float limit) {
        if (length > limit && length > 0) offset = offset * Clamp01(limit / length);
    };
    shorten(offset.Length(), limits.maxAirdropDisRadius);
    const float ahead = offset.y;
    shorten(std::abs(offset.x), limits.maxAirdropDisXY);
    shorten(ahead, limits.maxAirdropDisXY);
    shorten(-ahead, limits.maxAirdropDisNegativeZ);
    return offset;
}

}  // namespace Quillory
