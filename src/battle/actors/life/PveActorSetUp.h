#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// What a new actor gets in the monster mode beyond the components of his type. A boss also opens his fight.
void SetUpPveActor(GameEntity& entity, const PbProtocol::ActorBaseData& base);

}  // namespace Quillory
