#pragma once

class btCollisionObject;

namespace Quillory {

/// Returns whether two colliders touch or overlap. A mesh consists of its surface only, and two meshes never overlap.
bool Overlaps(const btCollisionObject& a, const btCollisionObject& b);

}  // namespace Quillory
