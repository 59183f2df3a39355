#pragma once

#include <optional>

#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "engine/physics/Physics.h"

namespace Quillory {

/// A bullet's entity for the length of its turn, with the steps that both movers of bullets take.
struct FlyingBullet {
    explicit FlyingBullet(GameEntity& bullet)
        : entity(bullet), data(*bullet.bulletComponent()), transform(*bullet.transformComponent()) {}

    GameEntity& entity;
    BulletComponent& data;
    TransformComponent& transform;

    Vector3 Position() const { return transform.GetPosition(); }
    Vector3 Forward() const { return transform.GetForward(); }
    void Move(const Vector3& way) const { transform.SetPosition(Position() + way); }
    /// Whether the bullet was aimed at an entity that is gone by now.
    bool HasLostTarget() const { return data.dest ? data.dest->BeDestory() : data.dest != EntityRef(); }

    struct Contact {
        Vector3 point, normal;
        bool isActor = false;
    };
    /// The nearest enemy of the bullet's owner or ground on that line.
    std::optional<Contact> Cast(const Vector3& from, const Vector3& direction, float length, float radius = 0) const;

    /// Whether the bullet hurts now: once in each `damageFreq` seconds, for an owner whose hits this client reports.
    bool TakeDamageTick() const;
    /// Whether the target is hit for the first time.
    bool TakeFirstHit(const GameEntity& target) const;
    /// A hit on the target, with what every record of the bullet's damage says.
    DamageHit HitOn(const GameEntity& target, bool isBodyDamage, int32_t weaponOrSkillId) const;

    /// Of a laser: how far it looks; whether its owner still fires it; its model, from the muzzle to what it has
    /// struck.
    static constexpr float _maxShootDistance = 200;
    bool IsBeamHeld() const;
    void DrawBeam(const Vector3& muzzle, const Vector3& direction, const std::optional<Contact>& contact) const;

    /// Ends the bullet's flight; it is no weapon's beam any more either.
    void Stop() const;
    /// Plays sound and effect of the bullet's end.
    void Explode(const Vector3& point) const;
};

/// Bullets that have ended, and stay until their trails have faded.
class SpentBullets {
public:
    void Add(GameEntity& bullet) { _destroyBullet.push_back(&bullet); }
    /// Gives back those whose time is over; once a frame.
    void Release();

private:
    std::vector<EntityRef> _destroyBullet;
};

}  // namespace Quillory
