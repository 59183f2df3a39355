#pragma once

#include "battle/ActorFacts.h"
#include "battle/actors/state/StateComponent.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Leaves the one state for the other.
void SwapState(GameEntity& entity, State from, State to);
/// Whether the entity is a drone or the like, which the player steers in place of his hero. Such are never simulated.
bool IsSubControllerActor(const GameEntity& entity);

/// The rotation of what is seen of an entity, else that of its logic.
Quaternion ShownRotation(const GameEntity& entity);
/// The height in metres above which nobody gets in this scene.
float MaxHeight();
/// Has the actor's animator, if he has one, play the landing.
void RequestLanding(const GameEntity& entity);
/// Tells that the local player has taken a step; does nothing for another entity.
void TellLocalPlayerMoves(GameEntity& entity);
/// Notes hits, as bits of `PbProtocol::EPhysicsHitType`, for the actions that they interrupt.
void AddHitStatus(const GameEntity& entity, int32_t hitTypes);

}  // namespace Quillory
