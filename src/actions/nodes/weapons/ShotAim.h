#pragma once

#include <optional>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class WeaponComponent;

/// Where a bullet ends, and what it hits.
struct ShotEnd {
    Vector3 end;
    EntityRef target;
    /// Body part that the shot damages immediately, a `PbProtocol::EActorPartType`. 0 if there is nothing to damage, or
    /// if the bullet causes the damage when it arrives.
    int32_t part = 0;
    /// Point where the shot hits the target.
    Vector3 hitPoint;
    /// Whether the shot ends on scenery.
    bool hitScenery = false;
    /// Normal of the scenery's surface where the shot ends.
    Vector3 normal;
    /// Where the shot starts. Nullopt if it starts at the muzzle, as usual. It can't start there if there is an edge in
    /// front of the muzzle, or if the target is between the shooter and the muzzle.
    std::optional<Vector3> start;
};

/// Aims a bullet of the local player or a bot, and checks what it hits. Doesn't cause damage or show anything.
struct ShotAim {
    const GameEntity& shooter;
    WeaponComponent& weapon;
    const PbProtocol::WeaponInfosData& weaponRow;
    const PbProtocol::BulletInfosData& bullet;
    /// Position of the muzzle.
    Vector3 start;
    /// End point for bullets that aren't aimed.
    Vector3 defaultEnd;
    /// Range of the bullet in metres.
    float maxShootDistance = 0;
    int32_t bulletsPerPull = 1;
    /// Whether to only calculate where the first shot will go, before it is fired. The result is sent to the server
    /// with the action's request.
    bool isPreCalculation = false;

    ShotEnd shootPosition() const;

    /// Returns a random offset for the bullet: chooses a ring by its probability, then a point in that ring.
    static Vector2 GetRandomBulletPoint(const PbProtocol::BulletFunctionData& rings);
    /// Returns a random offset for the bullet, based on the weapon's row, and counts the shot. The offset is either
    /// zero or 0.1 long.
    static Vector2 GetRandomBulletPoint(const PbProtocol::WeaponInfosData& row, WeaponComponent& weapon);

private:
    struct Line {
        Vector3 origin, direction;

        /// Returns the same line, but with its start farther back. A ray that starts there also hits a target that is
        /// so close that `origin` is already inside it.
        Line MovedBack() const;
    };

    /// Returns whether the shot is aimed at the point under the crosshair. Only true for the local player, and never in
    /// the monster mode.
    bool FollowsCrossHair() const;
    /// Aims an ordinary bullet, which hits immediately.
    ShotEnd RayEndPosition() const;
    /// Aims a laser beam, which hits immediately.
    ShotEnd LaserEndPosition() const;
    /// Aims a rocket or an air wave, which only causes damage when it arrives.
    ShotEnd RPGEndPosition() const;
    /// Aims a bullet that passes through enemies. Only used if it isn't aimed with the crosshair.
    ShotEnd PenetrateEndPosition() const;

    /// Returns the line along which ordinary bullets are aimed.
    Line RayLine() const;
    /// Returns the player's line of sight, changed by the weapon's random spread.
    Line SpreadRayLine() const;
    /// Returns the line along which lasers are aimed: towards the selected target, in the direction of the auto-aim, or
    /// where the shooter looks.
    Line LaserLine() const;
    /// Returns the line along which rockets and air waves are aimed: towards the selected target or, if it is null,
    /// where the shooter looks.
    Line RPGLine(const GameEntity* selected) const;
    /// Returns the line of sight. It starts next to `position` instead of at the camera.
    Line ViewLine(const Vector3& position) const;
    /// Returns whether this is the first shot since the player's last click.
    bool IsFirstOfClick() const;
    bool HitsEnemy(const Line& line) const;
    /// If the target is between the shooter and the muzzle, returns a point directly in front of the target, where the
    /// shot can start. Otherwise returns nullopt.
    std::optional<Vector3> StartAtCloseTarget() const;
    /// Aims a shot that passes through all enemies under the crosshair.
    ShotEnd PiercingShot() const;
    Vector3 WithSpread(const Vector3& direction) const;

    /// Returns the enemy that the monster mode has selected as the shooter's target. Null if there is none.
    GameEntity* CachedTarget() const;
    bool HasAutoAimTarget() const;
    /// Returns whether the shooter is a player in the monster mode. The lasers of such players, and the first ray of
    /// each burst, hit the selected target without a ray cast.
    bool IsPveRole() const;
    ShotEnd HitCachedTarget() const;
};

}  // namespace Quillory
