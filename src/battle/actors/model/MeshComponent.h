#pragma once

#include "ecs/framework/IComponent.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// The path of a mesh that an entity is to show. No world lists it yet.
class MeshComponent final : public IComponent {
public:
    /// Whether the path has changed.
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
