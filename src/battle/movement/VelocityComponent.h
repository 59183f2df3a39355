#pragma once

#include "ecs/world/BattleCallbacks.h"
#include "engine/math/Vector.h"

namespace Quillory {

class EffectHandle;

/// An entity's velocity in metres per second. On each axis, it is `Add_velocity` + (`Multiply_velocity` +
/// `Skill_velocity`) * `Base_velocity`, rounded to the millimetre.
class VelocityComponent final : public IComponent, public IBattleCallbacks {
public:
    VelocityComponent();
    ~VelocityComponent() override;

    static constexpr const char* backEffectPath = "PrefabManagement/High/Common/GFX_Zombie_SlowDown";

    /// Saved values for `Multiply_velocity`. `TmpMultiply_velocity`: a new speed that applies when the flight from a
    /// jump pad ends. `PredictTmpMultiply_velocity`: the current speed, while a move is replayed at its old speed.
    Vector3 TmpMultiply_velocity, PredictTmpMultiply_velocity;
    /// Seconds since the entity left the ground.
    double InAirTime = 0;

    const Vector3& Velocity() const { return _velocity; }
    /// Direction of the movement. If it comes from the joystick, its length is 1 or 0.
    const Vector3& Base_velocity() const { return _base_velocity; }
    /// The velocity of jumps and launches.
    const Vector3& Add_velocity() const { return _add_velocity; }
    /// `Multiply_velocity`: the actor's speed. `Skill_velocity`: speed added by skills.
    const Vector3& Multiply_velocity() const { return _multiply_velocity; }
    const Vector3& Skill_velocity() const { return _skill_velocity; }
    float GetRealSpeed() const { return _velocity.Length(); }

    // The next functions also update `Velocity()`.
    void SetBase_velocity(const Vector3& direction);
    void SetAdd_velocity(const Vector3& velocity) { SetPart(_add_velocity, velocity); }
    void SetMultiply_velocity(const Vector3& factor) { SetPart(_multiply_velocity, factor); }
    void SetSkill_velocity(const Vector3& speed) { SetPart(_skill_velocity, speed); }
    /// Adds `speed` to each axis of `Skill_velocity`, so that the actor becomes faster in all directions.
    void AddSkillSpeed(float speed) { SetSkill_velocity(_skill_velocity + Vector3::One() * speed); }
    void MathVelocity();
    /// Overrides the whole velocity until one of its parts changes.
    void SetVelocity(const Vector3& velocity) { _velocity = velocity; }

    // Assign the saved value to `Multiply_velocity`.
    void CopyTmpMultiplyVelocity() { SetMultiply_velocity(std::exchange(TmpMultiply_velocity, {})); }
    void CopyPredictTmpMultiplyVelocity() { SetMultiply_velocity(std::exchange(PredictTmpMultiply_velocity, {})); }

    /// Shows a visual effect on an entity that walks backwards. Does nothing if the effect is already visible.
    void AddBackEffect();
    void RemoveBackEffect();

    void OnReconnect(GameEntity&) override { TmpMultiply_velocity = PredictTmpMultiply_velocity = {}; }
    void InternalDestroy() override { RemoveBackEffect(); }

private:
    void SetPart(Vector3& part, const Vector3& value);

    Vector3 _velocity, _base_velocity, _add_velocity, _skill_velocity;
    Vector3 _multiply_velocity = Vector3::One();
    std::unique_ptr<EffectHandle> backEffect;
};

}  // namespace Quillory
