#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

namespace AIUtilities {

/// The nearest point of the navigation mesh, within half the range or else the whole. False, and the centre, for none.
bool SamplePostionInNavMesh(const Vector3& centre, float range, Vector3& position);

}  // namespace AIUtilities

}  // namespace Quillory
