#pragma once

#include "battle/movement/simulation/MoveProbes.h"

namespace Quillory {

class RigibodyComponent;
class VelocityComponent;

/// One step of the local player in the new sync mode (see docs/movement.md): walking, falling or flying, without the
/// physics engine. The server takes the same steps and compares the results to the millimetre, so don't change any
/// rounding or the order of any sum.
class SimulatedStep {
public:
    /// The entity must have a rigidbody and a velocity component. During a replay (`bPredict`), no movement event is
    /// raised and the entity's states don't change.
    SimulatedStep(GameEntity& entity, float deltaTime, bool bPredict);

    /// Simulates a walking or falling player. Returns whether the player moved through the air.
    bool SimualtePlayerNormalMove();
    /// Simulates a flying player. Returns whether the player moved.
    bool SimulatePlayerFly();

private:
    void StartFromVelocity();
    float _computeHeightDelta();
    float _computeHeightDeltaFly();
    /// Applies the scene's height limit and raises the movement event. Returns false if there is no step to take.
    bool LimitAndNotify();
    void _handleXZSimNormalMove(float stepHeight);
    void _handleYSimNormalMove();
    void _handleYSimFly(bool landing);
    MoveProbes::VerticalHit ProbeInTheAir() const;
    void _handleHitGround(float height);
    void ApplyResult();

    GameEntity& entity;
    RigibodyComponent& body;
    VelocityComponent& velocity;
    const float deltaTime;
    const bool bPredict;
    /// The player's position, the intended step, and the resulting position.
    Vector3 current, delta, result;
};

}  // namespace Quillory
