#pragma once

#include "engine/render/MeshData.h"

namespace Quillory {

class GltfFile;

/// Reads a mesh, with a sub-mesh for each primitive. Mirrors the mesh in x, because glTF uses a different coordinate
/// system. `skin` is negative for a mesh without bones.
MeshData ReadGltfMesh(const GltfFile& file, int mesh, int skin);

}  // namespace Quillory
