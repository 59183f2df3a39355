#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

enum class PVEBulletType {
    /// Flies straight; it ends only while it falls, or on a monster.
    Normal,
    /// Flies off walls, and off the rim of a circle around its player.
    Rebound,
    /// Flies after the nearest enemy; without one like `Rebound`.
    Track,
    /// Flies out and back.
    TurnBack,
    /// Flies around its player.
    Around,
    /// Is thrown, and jumps off the ground again.
    Bounce,
    /// Flies up, and down to the ground.
    Spike,
    /// Waits at its shooter, then flies.
    ChargeMissible,
    /// Flies straight, through all.
    Penetrate,
};

/// `Skip` is that of a particle, which its system moves; `Hang` that of a missile that still charges.
enum class BulletState { Flying, Exploded, Skip, Hang };

/// What the hit jobs know of a bullet.
struct PVE2BulletJobData {
    /// The radius of the bullet's body, and that of what it hurts at a scale of 1, in metres.
    float radius = 0, explosive_radius = 0;
    Vector3 pos;
    BulletState state = BulletState::Flying;
    /// The key of the bullet.
    uint32_t idx = 0;
    PVEBulletType bulletType = PVEBulletType::Normal;
    float scale = 1;
};

/// A bullet at the end of a leg.
struct PVE2ReboundBulletJobData {
    Vector3 pos, forward;
    float maxDis = 0;
    uint32_t idx = 0;
};

}  // namespace Quillory
