#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Gives an actor the two models of his row: the one that moves and collides, and the one that is seen.
void CreateEntityModel(GameEntity& entity, const PbProtocol::ActorInfosData& row, int32_t actorType);

}  // namespace Quillory
