#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// A section of the server's record of an actor.
struct ActorSection {
    /// The section's flag in `parseType`, a `PbProtocol::EActorInfoParseType`.
    int32_t bit;
    void (*handle)(GameEntity& entity, const PbProtocol::ActorInfo& info);
};

/// Returns all sections in the order in which they are applied.
std::span<const ActorSection> ActorSections();

}  // namespace Quillory
