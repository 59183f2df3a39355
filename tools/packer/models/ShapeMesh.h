#pragma once

#include "ModelShape.h"
#include "engine/render/MeshData.h"

namespace Quillory {

/// Appends the shape's triangles to the mesh. `level` is the level of detail; level 0 has the most triangles. The
/// second UV set contains the glow, and how strongly the team colour tints the vertex. The tangents contain smoothed
/// normals, which outlines need.
void AppendShape(const ModelShape& shape, int level, MeshData& mesh);

}  // namespace Quillory
