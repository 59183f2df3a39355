#pragma once

#include "engine/render/MeshData.h"

namespace Quillory {

class GltfFile;

/// One sub-mesh a primitive, mirrored in x into our space. `skin` is below 0 for a mesh that no bones bend.
MeshData ReadGltfMesh(const GltfFile& file, int mesh, int skin);

}  // namespace Quillory
