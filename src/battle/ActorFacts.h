#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

enum class State : uint32_t;

// Short questions about an actor, who may lack the component that answers them.

/// Whether this client drives him: the local player, its bots and its monsters.
inline bool IsDrivenHere(const GameEntity& actor) {
    return actor.isLocalPlayer() || actor.HasComponent<LocalControlComponent>();
}

/// As messages carry it.
inline int32_t ActorIndex(const GameEntity& actor) {
    return static_cast<int32_t>(actor.Index());
}

/// Whether he is in any of these states.
bool HasState(const GameEntity& actor, State states);
/// A `PbProtocol::EActorType`, or 0.
int32_t ActorTypeOf(const GameEntity& actor);
/// The origin for one without a place.
Vector3 PositionOf(const GameEntity& actor);

}  // namespace Quillory
