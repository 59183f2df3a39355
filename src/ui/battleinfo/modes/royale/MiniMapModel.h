#pragma once

#include <optional>

#include "ui/battleinfo/modes/royale/MiniMapView.h"
#include "ui/hud/common/PooledUIObject.h"

namespace Quillory {

struct AirDropModel {
    /// `createTime` is the server time at which the drop lands; `allTime` is the time between its announcement and its
    /// landing. Both are in milliseconds.
    int64_t createTime = 0, allTime = 0;
    /// Entity index of the air drop.
    int32_t index = 0;
    Vector3 pos;
    PooledUIObject gameObject;
    Ref<AirDropView> airDropView;
};

struct MiniMapModel {
    /// Creates the model for the current battle, with the mode's settings for the markers of shots. Without a local
    /// player, all values are 0.
    static MiniMapModel ForLocalPlayer();

    /// The world position on which the minimized map was last centred.
    Vector3 prePosition;
    uint32_t gunFireTipsDistance = 0;
    float gunFireTipsTime = 0;
    int32_t gunFireTipLevel = 0;
    std::vector<AirDropModel> airDropList;

    /// Returns the opacity, from 0 to 255, of the map marker for a shot. The opacity decreases with the distance, in
    /// `gunFireTipLevel` steps.
    float GunFireAlpha(float squaredDistance) const;
};

/// A circle on the ground, in metres. `center` contains the world's x and z coordinates.
struct MapCircle {
    Vector2 center;
    float radius = 0;
};

/// In a battle royale, the safe zone is the circle `white`, and the poison is everything outside the circle `red`.
/// Returns how far the player has come on the way from the poison (0) to the safe zone (1). Empty if the player is in
/// the poison.
std::optional<float> ProgressToSafeZone(Vector2 player, const MapCircle& red, const MapCircle& white);

/// Shortens the offset from the player to an air drop so that the drop stays visible on the minimized map.
Vector2 ClampToMap(Vector2 offset, const MiniMapView& limits);

}  // namespace Quillory
