#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// One section of the server's record of an actor.
struct ActorSection {
    /// The section's bit in the record, a `PbProtocol::EActorInfoParseType`.
    int32_t bit;
    void (*handle)(GameEntity& entity, const PbProtocol::ActorInfo& info);
};

/// All sections, in the order in which they are applied.
std::span<const ActorSection> ActorSections();

}  // namespace Quillory
