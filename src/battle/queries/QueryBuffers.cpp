/*
 * Leads from a collider found by a physics query to its entity, through the `GameEntityMap` beside
 * it.
 */
#include "battle/queries/QueryBuffers.h"

#include "battle/movement/GameEntityMap.h"
#include "engine/physics/Collider.h"

namespace Quillory {

GameEntity* EntityOf(const Ref<Collider>& collider) {
    const auto* map = collider ? collider->GetComponent<GameEntityMap>() : nullptr;
    return map ? map->entity() : nullptr;
}

}  // namespace Quillory
