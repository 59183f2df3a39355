#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
struct Move;

/// Whether the simulation goes on with a move as usual, keeps the base velocity that is set, or leaves the move out.
enum class ProcessMoveCmdStatus { PMCS_NORMAL = 0, PMCS_SKIP_BASE_VEL = 1, PMCS_SKIP_CMD = 2 };

/// What jumps, flights and other skills do to the local player's simulated movement. What he lacks is passed over.
namespace SkillStateModifierLocator {

/// Applies a move to the player's state, ahead of its step, and again in each replay.
ProcessMoveCmdStatus ProcessMoveCmd(GameEntity& entity, Move& pendingMove, bool bPredict);

/// Lets another skill movement take over; it ends a running jump.
void CheckActorActiveSkillAction(GameEntity& entity, PbProtocol::ESkillActionType eActiveID);
/// Ends the skill's movement: the player falls from where he is, and then walks.
void ClearSkillStates(GameEntity& entity, bool bClearDirType);
/// Ends the skill's movement, and queues the move that tells the server.
void ExistSkillSim(GameEntity& entity, int32_t exitActionId, bool bClearDirType);
/// Queues a move that tells the server from which step on a change of his properties counts.
void ConfirmAppendStatus(GameEntity& entity, PbProtocol::ESkillActionType skillActionType, int32_t propertyBufferIndex);

/// Lets the player begin to fall from rest.
void HandleFreeFall(GameEntity& entity);

}  // namespace SkillStateModifierLocator

}  // namespace Quillory
