#pragma once

#include <optional>

#include "ui/battleinfo/modes/royale/MiniMapView.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

struct AirDropModel {
    /// When the drop lands, on the server's clock, and how long ahead it was announced, both in milliseconds.
    int64_t createTime = 0, allTime = 0;
    /// The index of the drop's entity.
    int32_t index = 0;
    Vector3 pos;
    HudPiece gameObject;
    Ref<AirDropView> airDropView;
};

struct MiniMapModel {
    /// The model for the running battle.
    static MiniMapModel ForLocalPlayer();

    /// Where the followed player stood when the map last moved.
    Vector3 prePosition;
    uint32_t gunFireTipsDistance = 0;
    float gunFireTipsTime = 0;
    int32_t gunFireTipLevel = 0;
    std::vector<AirDropModel> airDropList;

    /// How clearly a shot shows: up to 255, in `gunFireTipLevel` steps that fall with its distance.
    float GunFireAlpha(float squaredDistance) const;
};

/// A circle on the ground plane: x and z of the world, in metres.
struct MapCircle {
    Vector2 center;
    float radius = 0;
};

/// How far a player has come from the poison's edge, 0, to that of the safe zone, 1. None in the poison.
std::optional<float> WayToSafety(Vector2 player, const MapCircle& red, const MapCircle& white);

/// The offset of an air drop from the player, shortened to fit the closed map.
Vector2 PulledIntoMap(Vector2 offset, const MiniMapView& limits);

}  // namespace Quillory
