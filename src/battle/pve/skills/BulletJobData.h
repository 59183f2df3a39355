#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

enum class PVEBulletType {
    /// Straight; it ends only while it falls, or on a monster.
    Normal,
    /// Off walls, and off the rim of a circle around its player.
    Rebound,
    /// After the nearest enemy; without one like `Rebound`.
    Track,
    /// Out and back.
    TurnBack,
    /// Around its player.
    Around,
    /// Thrown, and off the ground again.
    Bounce,
    /// Up, and down to the ground.
    Spike,
    /// Waits at its shooter, then flies.
    ChargeMissible,
    /// Straight, through all.
    Penetrate,
};

/// `Skip` is that of a particle, which its system moves; `Hang` that of a missile that still charges.
enum class BulletState { Flying, Exploded, Skip, Hang };

/// What the hit jobs know of a bullet.
struct PVE2BulletJobData {
    /// Of its body, and of what it hurts at a scale of 1.
    float radius = 0, explosive_radius = 0;
    Vector3 pos;
    BulletState state = BulletState::Flying;
    /// Its key.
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
