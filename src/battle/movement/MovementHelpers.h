#pragma once

#include "battle/ActorFacts.h"
#include "battle/actors/state/StateComponent.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Leaves the one state for the other.
void SwapState(GameEntity& entity, State from, State to);
/// A drone or the like, which the player steers in place of his hero. Such a one is never simulated.
bool IsSubControllerActor(const GameEntity& entity);

/// Of what is seen of him, else of his logic.
Quaternion ShownRotation(const GameEntity& entity);
/// Nobody gets higher in this scene.
float MaxHeight();
/// His animator, if he has one, plays the landing.
void RequestLanding(const GameEntity& entity);
/// Tells that the local player has taken a step; nothing for another entity.
void TellLocalPlayerMoves(GameEntity& entity);
/// Bits of `PbProtocol::EPhysicsHitType`, for the actions that they interrupt.
void AddHitStatus(const GameEntity& entity, int32_t hitTypes);

}  // namespace Quillory
