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
    result.isHit = Physics::Raycast(query.position, query.direction, {&hit, 1}, query.distance,
                                    GameCoreUtil::Layer()._parabolaObstaclesMask) > 0;
    result.hitCollider = hit.collider;
    result.hitPoint = hit.point;
    result.hitNormal = hit.normal;
}

}  // namespace Quillory
