#pragma once

#include "battle/ActorFacts.h"
#include "battle/actors/state/StateComponent.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

void SwapState(GameEntity& entity, State from, State to);
/// Returns whether the entity is a drone or similar that the player steers instead of the hero. Such entities always
/// move by the rules of the old sync mode.
bool IsSubControllerActor(const GameEntity& entity);

/// Returns the rotation of the visible model or, if there is none, of the logic model.
Quaternion ShownRotation(const GameEntity& entity);
/// Returns the scene's height limit for actors, in metres.
float MaxHeight();
/// Makes the actor's animator play the landing. Does nothing without an animator.
void RequestLanding(const GameEntity& entity);
/// Raises the event for a step of the local player. Does nothing for other entities.
void NotifyLocalPlayerMoved(GameEntity& entity);
/// Records hits, as bits of `PbProtocol::EPhysicsHitType`. They may interrupt running actions.
void AddHitStatus(const GameEntity& entity, int32_t hitTypes);

}  // namespace Quillory
