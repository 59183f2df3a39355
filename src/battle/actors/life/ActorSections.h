#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// A section of the record (`ActorInfo`) that the server sends about an actor.
struct ActorSection {
    /// Identifies the section, a `PbProtocol::EActorInfoParseType`. This bit is set in `ActorInfo::parseType` if the
    /// server has sent the section.
    int32_t bit;
    void (*handle)(GameEntity& entity, const PbProtocol::ActorInfo& info);
};

/// Returns all sections that an `ActorInfo` can contain, in the order in which they must be handled.
std::span<const ActorSection> ActorSections();

}  // namespace Quillory
