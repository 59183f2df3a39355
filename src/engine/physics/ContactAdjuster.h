#pragma once

class btManifoldPoint;
struct btCollisionObjectWrapper;

namespace Quillory {

class Collider;

float FrictionBetween(const Collider& a, const Collider& b);

/// Called by Bullet for each contact. Sets the friction and bounce of the contact. Also corrects contacts with the
/// edges between the triangles of a mesh, because sliding bodies would get caught on them.
bool AdjustContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                   const btCollisionObjectWrapper* b, int part, int triangle);

}  // namespace Quillory
