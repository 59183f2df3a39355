#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Adds the components that new actors need only in the monster mode. For a boss, also starts the boss fight.
void SetUpPveActor(GameEntity& entity, const PbProtocol::ActorBaseData& base);

}  // namespace Quillory
