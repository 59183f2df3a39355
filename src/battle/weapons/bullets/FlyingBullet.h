#pragma once

#include <optional>

#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// Gives access to a bullet's components during its update, and contains the code shared by `BulletSystem` and
/// `BulletJobSystem`.
struct FlyingBullet {
    explicit FlyingBullet(GameEntity& bullet)
        : entity(bullet), data(*bullet.bulletComponent()), transform(*bullet.transformComponent()) {}

    GameEntity& entity;
    BulletComponent& data;
    TransformComponent& transform;

    Vector3 Position() const { return transform.GetPosition(); }
    Vector3 Forward() const { return transform.GetForward(); }
    void Move(const Vector3& offset) const { transform.SetPosition(Position() + offset); }
    /// Returns whether the bullet was aimed at an entity that no longer exists.
    bool HasLostTarget() const { return data.dest ? data.dest->BeDestory() : data.dest != EntityRef(); }

    struct Contact {
        Vector3 point, normal;
        bool isActor = false;
    };
    /// Returns the start of the ray that looks for obstacles in the bullet's next step. Intended: this is 1 m behind
    /// the bullet, although the ray is only as long as the step.
    Vector3 StepRayStart() const { return Position() - Forward(); }
    /// Returns the first contact with the ground or an enemy of the owner. Casts a sphere if `radius` isn't 0,
    /// otherwise a ray.
    std::optional<Contact> Cast(const Vector3& from, const Vector3& direction, float length, float radius = 0) const;

    /// Returns whether a damage tick is due, which happens every `damageFreq` seconds. If so, starts the next interval.
    /// Always false if another client reports the owner's hits.
    bool TryDamageTick() const;
    /// Returns whether the bullet hits the target for the first time. If so, records the hit.
    bool TryRecordHit(const GameEntity& target) const;
    /// Returns a description of the bullet's hit on the target, which is used to report the damage.
    /// `isBodyDamage`: the bullet hits the body, not the head.
    DamageHit HitOn(const GameEntity& target, bool isBodyDamage, int32_t weaponOrSkillId) const;

    /// Range of a laser beam in metres.
    static constexpr float _maxShootDistance = 200;
    /// Returns whether the owner is still firing this laser beam.
    bool IsBeamHeld() const;
    /// Stretches the laser beam from the muzzle to the point of contact, and shows sparks there.
    void DrawBeam(const Vector3& muzzle, const Vector3& direction, const std::optional<Contact>& contact) const;

    /// Ends the bullet's flight. A laser beam is also removed from its weapon.
    void Stop() const;
    /// Plays the sound and the effect for the end of the flight.
    void Explode(const Vector3& point) const;
};

/// Bullets that have finished their flight, kept until their trails have faded.
class SpentBullets {
public:
    void Add(GameEntity& bullet) { _destroyBullet.push_back(&bullet); }
    /// Returns bullets to their pools once they have faded. Call this once per frame.
    void Release();

private:
    std::vector<EntityRef> _destroyBullet;
};

}  // namespace Quillory
