/*
 * Casts the registered ray and stores the outcome until the next request replaces it. Each request
 * starts with a fresh `RaycastHit`, so no hit data carries over from an earlier one.
 */
#include "battle/queries/SphereRayQuery.h"

#include "battle/GameLayers.h"
#include "core/managers/Manager.h"
#include "engine/physics/Physics.h"

namespace Quillory {

SphereRayQuery* SphereRayQuery::Instance() {
    return Manager::Get<SphereRayQuery>();
}

void SphereRayQuery::HandleRequest() {
    RaycastHit hit;
    result.isHit = Physics::Raycast(query.position, query.direction, query.distance,
                                    {BattleLayers()._parabolaObstaclesMask}, &hit);
    result.hitCollider = hit.collider;
    result.hitPoint = hit.point;
    result.hitNormal = hit.normal;
}

}  // namespace Quillory
