#pragma once

#include "ModelShape.h"
#include "engine/render/MeshData.h"

namespace Quillory {

/// Appends the shape's triangles at a level of detail, 0 being the finest. The vertices get normals, colours, glow and
/// team share in the second UV set, and as tangents the normals with all edges smoothed, which outlines need.
void AppendShape(const ModelShape& shape, int level, MeshData& mesh);

}  // namespace Quillory
