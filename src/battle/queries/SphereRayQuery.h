#pragma once

#include "core/managers/IManager.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

class Collider;

/// Casts a ray against everything that stops a thrown object. Call `RegisterQuery`, `HandleRequest` and `GetResult`, in
/// this order. To approximate a sphere, add its radius to the distance.
class SphereRayQuery final : public IManager {
public:
    struct Query {
        Vector3 position, direction;
        float distance = 0;
    };
    struct Result {
        bool isHit = false;
        /// Always null: the query doesn't look up the entity.
        EntityRef hitGameEntity;
        Ref<Collider> hitCollider;
        Vector3 hitPoint, hitNormal;
    };

    /// Returns the registered manager. Null if the launcher hasn't registered it yet.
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
