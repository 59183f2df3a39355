#pragma once

#include <memory>

#include "engine/math/Vector.h"

namespace Quillory {

class Component;
class Mesh;

/// Makes the mesh of a board show one cell of an atlas, so that all boards can share one material.
class AtlasMesh {
public:
    /// Whether the mesh renderer beside the component has a mesh. The first call gives it a copy of its own.
    bool CacheUV(const Component& board);
    /// Sets the UVs, after `CacheUV`: the first set goes into the cell, and the second holds `slots` in every vertex.
    void Map(Vector2 tiling, Vector2 offset, Vector2 slots);
    /// The middle of the first UV set as it is now.
    Vector2 Middle() const;
    void Restore();

private:
    std::shared_ptr<const Mesh> mOriginal;
    std::shared_ptr<Mesh> mOwn;
};

}  // namespace Quillory
