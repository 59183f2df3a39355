#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Adds the components that a new actor needs only in the monster mode. For a boss, also starts the boss fight.
void SetUpPveActor(GameEntity& entity, const PbProtocol::ActorBaseData& base);

}  // namespace Quillory
