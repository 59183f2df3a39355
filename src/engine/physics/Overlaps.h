#pragma once

class btCollisionObject;

namespace Quillory {

/// Whether two colliders share a point. A mesh is only its surface, and two meshes never do.
bool Overlaps(const btCollisionObject& a, const btCollisionObject& b);

}  // namespace Quillory
