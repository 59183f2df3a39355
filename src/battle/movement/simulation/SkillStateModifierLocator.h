#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
struct Move;

/// How to continue with a move. `PMCS_SKIP_BASE_VEL`: keep the current base velocity. `PMCS_SKIP_CMD`: skip the move.
enum class ProcessMoveCmdStatus { PMCS_NORMAL = 0, PMCS_SKIP_BASE_VEL = 1, PMCS_SKIP_CMD = 2 };

/// Applies jumps, flights and other skills to the local player's simulated movement. Missing components are ignored.
namespace SkillStateModifierLocator {

/// Applies a move to the player's state. Called before the move's step, and again in each replay; `bPredict` is true in
/// a replay.
ProcessMoveCmdStatus ProcessMoveCmd(GameEntity& entity, Move& pendingMove, bool bPredict);

/// Stores the type of movement that a skill has started, such as a flight, in the player's `ActiveActionId`. If the
/// player is jumping, ends the jump: the player falls from the current position.
void CheckActorActiveSkillAction(GameEntity& entity, PbProtocol::ESkillActionType eActiveID);
/// Ends the movement that a skill has started. The player falls from the current position, and then walks again. Skills
/// can also change how the joystick controls the player (`InputComponent::MoveType`); `bClearDirType` resets this, too.
void ClearSkillStates(GameEntity& entity, bool bClearDirType);
/// Calls `ClearSkillStates`, and queues a move that also ends the skill's movement on the server. `exitActionId` is the
/// ID of the skill's action, or 0 if no action has started the movement.
void ExistSkillSim(GameEntity& entity, int32_t exitActionId, bool bClearDirType);
/// Confirms to the server that the player's properties have changed. The confirmation is sent as a move, whose
/// timestamp tells the server when the change took effect.
void ConfirmAppendStatus(GameEntity& entity, PbProtocol::ESkillActionType skillActionType, int32_t propertyBufferIndex);

/// Makes the player start to fall, without any initial speed.
void HandleFreeFall(GameEntity& entity);

}  // namespace SkillStateModifierLocator

}  // namespace Quillory
