#pragma once

#include "ModelShape.h"
#include "engine/render/MeshData.h"

namespace Quillory {

/// Appends the shape's triangles at a level of detail; 0 is the finest. The second UV set contains the glow and the
/// share of the team colour. The tangents contain the normals as if all edges were smooth, which outlines need.
void AppendShape(const ModelShape& shape, int level, MeshData& mesh);

}  // namespace Quillory
