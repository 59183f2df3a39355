#pragma once

#include "core/managers/IManager.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;

/// One ray at a time against what stops a thrown thing: `RegisterQuery`, `HandleRequest`, `GetResult`. It stands in for
/// a sphere when the caller adds the radius to its length.
class SphereRayQuery final : public IManager {
public:
    struct Query {
        Vector3 position, direction;
        float distance = 0;
    };
    struct Result {
        bool isHit = false;
        /// The entity that was hit, which the query leaves empty.
        EntityRef hitGameEntity;
        Ref<Collider> hitCollider;
        Vector3 hitPoint, hitNormal;
    };

    /// The registered manager; none until the launcher has made it.
    static SphereRayQuery* Instance();

    bool Init() override { return true; }
    void Terminate() override { result = {}; }

    void RegisterQuery(const Vector3& position, const Vector3& direction, float distance) {
        query = {position, direction, distance};
    }
    void HandleRequest();
    Result GetResult() const { return result; }

private:
    Query query;
    Result result;
};

}  // namespace Quillory
