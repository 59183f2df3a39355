#pragma once

#include "battle/movement/simulation/MoveProbes.h"

namespace Quillory {

class RigibodyComponent;
class VelocityComponent;

/// One step of the local player in the new sync mode: walking, falling or flying, without the physics. The server takes
/// the same steps and compares to the millimetre, so each rounding and the order of all sums have to stay.
class SimulatedStep {
public:
    /// He has a body and a velocity. A replay tells nobody, and leaves his states alone.
    SimulatedStep(GameEntity& entity, float deltaTime, bool bPredict);

    /// True when he has moved through the air.
    bool SimualtePlayerNormalMove();
    /// True when he has moved.
    bool SimulatePlayerFly();

private:
    void StartFromVelocity();
    float _computeHeightDelta();
    float _computeHeightDeltaFly();
    /// False when there is no step to take.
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
    /// Where he stands, the step that he wants, and where it ends.
    Vector3 current, delta, result;
};

}  // namespace Quillory
