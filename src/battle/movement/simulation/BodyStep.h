#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;
class RigibodyComponent;
class TransformComponent;
class VelocityComponent;

/// Moves an actor by one fixed step. Used for actors whose rigidbody is controlled by this client. Afterwards, the
/// physics engine applies gravity and pushes the actor out of any walls it still overlaps.
class BodyStep {
public:
    /// The entity must have a rigidbody, velocity and transform component.
    explicit BodyStep(GameEntity& entity);

    /// Executes the step. If `avoidsObstacles` is true, the actor follows slopes, slides along walls and stops at
    /// barriers. Otherwise, it moves straight ahead: use this if a behaviour tree moves the actor.
    void Run(bool avoidsObstacles);
    /// Call this when an actor that was launched no longer rises. Turns gravity on again, and stops sending an
    /// acceleration to other clients.
    static void EndRise(const GameEntity& entity);

private:
    void SlowBackwardStep();
    /// Moves the actor by the step. On the way, it slides along walls, follows slopes, and stops at barriers.
    void MoveAroundObstacles();
    /// Removes the part of the step that leads into a wall. An actor moved into a wall would tremble until the physics
    /// engine has pushed it out.
    void SlideAlongWalls();
    void FollowSlope();
    bool BreakThroughParkourWall();
    /// Moves the actor by the step without sliding. Does nothing if there is a barrier within `lookAhead` metres; 0
    /// skips this check.
    void StepFreely(float lookAhead);
    void HandleBlockedStep();
    void EndLaunch();
    void FindLandingGround();
    void MoveStraightAhead();
    void FaceDestination(const Vector3& from, Vector2 destination);
    void Rise();

    GameEntity& entity;
    RigibodyComponent& body;
    VelocityComponent& velocity;
    TransformComponent& transform;
    const float frameTime;
    /// The actor's position, and the step to take.
    Vector3 position, delta;
};

}  // namespace Quillory
