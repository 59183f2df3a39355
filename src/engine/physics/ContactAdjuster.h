#pragma once

class btManifoldPoint;
struct btCollisionObjectWrapper;

namespace Quillory {

class Collider;

float FrictionBetween(const Collider& a, const Collider& b);

/// Called by the library for each contact that it finds: gives it the colliders' friction and bounce, and takes care
/// that the inner edges of a mesh trip nothing that slides over them.
bool AdjustContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                   const btCollisionObjectWrapper* b, int part, int triangle);

}  // namespace Quillory
