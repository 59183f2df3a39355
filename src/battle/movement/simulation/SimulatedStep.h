#pragma once

#include "battle/movement/simulation/MoveProbes.h"

namespace Quillory {

class RigibodyComponent;
class VelocityComponent;

/// One step of the local player in the new sync mode: walking, falling or flying, without the physics. The server takes
/// the same steps and compares to the millimetre, so each rounding and the order of all sums have to stay.
class SimulatedStep {
public:
    /// Prepares the step of an entity with a body and a velocity. A replay tells nobody, and leaves its states alone.
    SimulatedStep(GameEntity& entity, float deltaTime, bool bPredict);

    /// Walks or falls. True when the player has moved through the air.
    bool SimualtePlayerNormalMove();
    /// Flies. True when the player has moved.
    bool SimulatePlayerFly();

private:
    void StartFromVelocity();
    float _computeHeightDelta();
    float _computeHeightDeltaFly();
    /// Limits the step, and tells of it. False when there is none to take.
    bool LimitAndTell();
    void _handleXZSimNormalMove(float stepHeight);
    void _handleYSimNormalMove();
    void _handleYSimFly(bool landing);
    MoveProbes::VerticalHit ProbeInTheAir() const;
    void _handleHitGround(float height);
    void Arrive();

    GameEntity& entity;
    RigibodyComponent& body;
    VelocityComponent& velocity;
    const float deltaTime;
    const bool bPredict;
    /// Where the player stands, the step that he wants, and where it ends.
    Vector3 current, delta, result;
};

}  // namespace Quillory
