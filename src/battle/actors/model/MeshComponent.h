#pragma once

#include "ecs/framework/IComponent.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// Path of the mesh that an entity should show. Currently unused.
class MeshComponent final : public IComponent {
public:
    /// Whether `SetPath` was called, so that the mesh must be loaded again.
    bool dirty = false;
    Ref<MeshRenderer> meshFilter;

    const std::string& Path() const { return mPath; }
    void SetPath(std::string path) {
        mPath = std::move(path);
        dirty = true;
    }

private:
    std::string mPath;
};

}  // namespace Quillory
