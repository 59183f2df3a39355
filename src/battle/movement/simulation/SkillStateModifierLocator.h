#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
struct Move;

/// How the simulation continues with a move: as usual, with the base velocity that is already set, or not at all.
enum class ProcessMoveCmdStatus { PMCS_NORMAL = 0, PMCS_SKIP_BASE_VEL = 1, PMCS_SKIP_CMD = 2 };

/// How jumps, flights and other skills affect the local player's simulated movement. Missing components are ignored.
namespace SkillStateModifierLocator {

/// Applies a move to the player's state. Called before the move's step, and again in each replay.
ProcessMoveCmdStatus ProcessMoveCmd(GameEntity& entity, Move& pendingMove, bool bPredict);

/// Switches to another skill movement. A jump in progress ends.
void CheckActorActiveSkillAction(GameEntity& entity, PbProtocol::ESkillActionType eActiveID);
/// Ends the skill movement. The player falls from the current position, and then walks again.
void ClearSkillStates(GameEntity& entity, bool bClearDirType);
/// Ends the skill movement, and queues a move that reports this to the server.
void ExistSkillSim(GameEntity& entity, int32_t exitActionId, bool bClearDirType);
/// Queues a move that tells the server from which step on the player's changed properties apply.
void ConfirmAppendStatus(GameEntity& entity, PbProtocol::ESkillActionType skillActionType, int32_t propertyBufferIndex);

/// Makes the player start to fall, without any initial speed.
void HandleFreeFall(GameEntity& entity);

}  // namespace SkillStateModifierLocator

}  // namespace Quillory
