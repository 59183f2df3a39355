#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

enum class PVEBulletType {
    /// Flies straight until it hits a monster. If the bullet is falling, the flight also ends at the ground, or when
    /// the bullet's lifetime is over.
    Normal,
    /// Bounces off walls, and off the edge of a circle around its owner.
    Rebound,
    /// Follows the nearest enemy. If there is none, it moves like `Rebound`.
    Track,
    /// Flies out and back.
    TurnBack,
    /// Circles around its owner.
    Around,
    /// Follows a throwing arc, and bounces off the ground.
    Bounce,
    /// Flies up, then down to the ground.
    Spike,
    /// Charges next to its owner, then flies.
    ChargeMissible,
    /// Flies straight, passing through everything.
    Penetrate,
};

/// `Skip`: the bullet is a particle, which is moved by its particle system. `Hang`: the missile is still charging.
enum class BulletState { Flying, Exploded, Skip, Hang };

/// A copy of a bullet's data for the jobs that test for hits.
struct PVE2BulletJobData {
    /// `radius`: size of the bullet itself in metres. `explosive_radius`: distance in metres within which the bullet
    /// causes damage, at a scale of 1.
    float radius = 0, explosive_radius = 0;
    Vector3 pos;
    BulletState state = BulletState::Flying;
    /// The bullet's key in its `PVE2BulletContainer`.
    uint32_t idx = 0;
    PVEBulletType bulletType = PVEBulletType::Normal;
    float scale = 1;
};

/// A bullet whose next `BulletLeg` has to be calculated.
struct PVE2ReboundBulletJobData {
    Vector3 pos, forward;
    float maxDis = 0;
    uint32_t idx = 0;
};

}  // namespace Quillory
