#pragma once

#include "battle/ActorHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

void SwapState(GameEntity& entity, State from, State to);
/// Returns whether the entity is an actor, such as a drone, that the player controls instead of the hero. Such actors
/// always move as in the old sync mode (see docs/movement.md).
bool IsSubControllerActor(const GameEntity& entity);

/// Returns the rotation of the visible model or, if there is none, of the logic model.
Quaternion ShownRotation(const GameEntity& entity);
/// Returns the scene's height limit for actors, in metres.
float MaxHeight();
/// Makes the actor play the landing animation as soon as it is on the ground, that is, as soon as it has the state
/// `OnGrounded`. Does nothing if the actor has no animator.
void RequestLandingAnimation(const GameEntity& entity);
/// If the entity is the local player, raises the event `Quillory_ECS_GamePlay_Moving`. Call this before each step.
void NotifyLocalPlayerMoving(GameEntity& entity);
/// Records hits, as bits of `PbProtocol::EPhysicsHitType`. They may interrupt running actions.
void AddHitStatus(const GameEntity& entity, int32_t hitTypes);

}  // namespace Quillory
