#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// A section of the record (`ActorInfo`) that the server sends about an actor.
struct ActorSection {
    /// Flag in `ActorInfo::parseType` that is set if the record contains this section. One of
    /// `PbProtocol::EActorInfoParseType`.
    int32_t bit;
    void (*handle)(GameEntity& entity, const PbProtocol::ActorInfo& info);
};

/// Returns all sections of a record, in the order in which they must be handled.
std::span<const ActorSection> ActorSections();

}  // namespace Quillory
