#pragma once

#include <btBulletCollisionCommon.h>

#include "engine/physics/SegmentDistance.h"

namespace Quillory {

template <class Visit>
class FacetVisitor final : public btTriangleCallback {
public:
    explicit FacetVisitor(Visit& visit) : mVisit(visit) {}
    void processTriangle(btVector3* corners, int, int) override { mVisit(Facet(corners)); }

private:
    Visit& mVisit;
};

/// Enlarges a box slightly, because Bullet's tree stores rounded coordinates.
inline btVector3 Widened(const btVector3& half) {
    return half + btVector3(0.001f, 0.001f, 0.001f);
}

/// Visits the mesh triangles that may touch a box. The box is in the local space of the mesh.
template <class Visit>
void VisitFacets(const btCollisionShape& mesh, const btVector3& centre, const btVector3& half, Visit visit) {
    FacetVisitor visitor(visit);
    static_cast<const btBvhTriangleMeshShape&>(mesh).processAllTriangles(&visitor, centre - Widened(half),
                                                                         centre + Widened(half));
}

/// Visits the mesh triangles that a box may touch while it moves the distance `reach` along `direction`.
template <class Visit>
void VisitFacets(const btCollisionShape& mesh, const btVector3& centre, const btVector3& half,
                 const btVector3& direction, float reach, Visit visit) {
    auto& tree = const_cast<btBvhTriangleMeshShape&>(static_cast<const btBvhTriangleMeshShape&>(mesh));
    // Bullet needs a finite, nonzero length. After the movement `farthest`, the box is certainly beyond the mesh.
    const btVector3 low = tree.getLocalAabbMin() - centre, high = tree.getLocalAabbMax() - centre;
    const float farthest = ((low + high).length() + (high - low).length()) / 2 + half.length();
    const btVector3 end = centre + direction * std::max(std::min(reach, farthest), 0.01f);
    FacetVisitor visitor(visit);
    tree.performConvexcast(&visitor, centre, end, -Widened(half), Widened(half));
}

}  // namespace Quillory
