#pragma once

class btManifoldPoint;
struct btCollisionObjectWrapper;

namespace Quillory {

class Collider;

float FrictionBetween(const Collider& a, const Collider& b);

/// Called by Bullet for each contact that it finds. Applies the friction and bounce of the colliders, and corrects
/// contacts with the inner edges of a mesh, on which sliding bodies would get caught.
bool AdjustContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                   const btCollisionObjectWrapper* b, int part, int triangle);

}  // namespace Quillory
