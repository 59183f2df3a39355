#pragma once

namespace Quillory {

class SceneObject;

/// The named elements of a battle window.
class IUIView {
public:
    /// Binds the elements that the template cannot set; called ahead of the controllers' `CreateView`.
    virtual void CreateView(SceneObject& root) = 0;
    /// Called after the controllers are closed.
    virtual void DestroyView() = 0;

protected:
    ~IUIView() = default;
};

}  // namespace Quillory
