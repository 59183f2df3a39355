#pragma once

class btCollisionObject;

namespace Quillory {

/// Returns whether two colliders touch or overlap. Meshes are hollow, and two meshes never overlap.
bool Overlaps(const btCollisionObject& a, const btCollisionObject& b);

}  // namespace Quillory
