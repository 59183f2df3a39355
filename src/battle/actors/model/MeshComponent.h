#pragma once

#include "ecs/framework/IComponent.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// Path of a mesh that an entity should show. Not used by any world yet.
class MeshComponent final : public IComponent {
public:
    /// Whether the path was changed.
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
