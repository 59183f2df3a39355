#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Loads the two models of an actor: an invisible one, which moves and collides, and the visible one.
void CreateEntityModel(GameEntity& entity, const PbProtocol::ActorInfosData& row, int32_t actorType);

}  // namespace Quillory
