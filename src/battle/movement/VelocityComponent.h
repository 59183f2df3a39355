#pragma once

#include "ecs/world/BattleTurns.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The parts of an entity's velocity, in metres a second: add + (multiply + skill) * base, by axis.
class VelocityComponent final : public IComponent, public IBattleTurns {
public:
    /// The factor that waits for the end of a jump board's flight, and the one put aside for a replay.
    Vector3 TmpMultiply_velocity;
    Vector3 PredictTmpMultiply_velocity;

    const Vector3& Velocity() const { return _velocity; }
    const Vector3& Base_velocity() const { return _base_velocity; }
    const Vector3& Add_velocity() const { return _add_velocity; }
    const Vector3& Multiply_velocity() const { return _multiply_velocity; }
    const Vector3& Skill_velocity() const { return _skill_velocity; }

    /// Each composes the velocity anew.
    void SetBase_velocity(const Vector3& direction);
    void SetAdd_velocity(const Vector3& velocity) { SetPart(_add_velocity, velocity); }
    void SetMultiply_velocity(const Vector3& factor) { SetPart(_multiply_velocity, factor); }
    void SetSkill_velocity(const Vector3& speed) { SetPart(_skill_velocity, speed); }
    void MathVelocity();

    void OnReconnect(GameEntity&) override { TmpMultiply_velocity = PredictTmpMultiply_velocity = {}; }

private:
    void SetPart(Vector3& part, const Vector3& value);

    Vector3 _velocity, _base_velocity, _add_velocity, _multiply_velocity, _skill_velocity;
};

}  // namespace Quillory
