#pragma once

#include "engine/physics/Physics.h"
#include "engine/scene/Component.h"

namespace Quillory {

class PhysicsWorld;

/// Puts its object and all descendants into a separate physics world. They don't collide with objects in other worlds,
/// and the queries of `Physics` don't find them. Their bodies aren't simulated.
class PhysicsScene final : public Component {
public:
    PhysicsScene();
    ~PhysicsScene() override;

    int RaycastNonAlloc(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits, float length,
                        const QueryFilter& filter) const;

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    friend class PhysicsWorld;

    static const PhysicsScene* FindInParents(const Transform& transform);

    std::unique_ptr<PhysicsWorld> mWorld;
};

}  // namespace Quillory
