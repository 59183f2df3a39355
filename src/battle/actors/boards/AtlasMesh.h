#pragma once

#include <memory>

#include "engine/math/Vector.h"

namespace Quillory {

class Component;
class Mesh;

/// Maps a billboard's mesh to one cell of a texture atlas, so that all billboards can share a material.
class AtlasMesh {
public:
    /// Returns whether the board's mesh renderer has a mesh. The first call replaces that mesh with an editable copy.
    bool CacheUV(const Component& board);
    /// Maps the first UV set to an atlas cell. Writes `slots` into the second UV set. They are the indices at which the
    /// shader finds the billboard's values, such as its opacity. Call `CacheUV` first.
    void Map(Vector2 tiling, Vector2 offset, Vector2 slots);
    /// Returns the centre of the first UV set.
    Vector2 Middle() const;
    void Restore();

private:
    std::shared_ptr<const Mesh> mOriginal;
    std::shared_ptr<Mesh> mOwn;
};

}  // namespace Quillory
