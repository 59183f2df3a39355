#pragma once

namespace Quillory {

class SceneObject;

/// The elements of a battle window.
class IUIView {
public:
    /// Finds the elements that the window's object template doesn't set. Called before the controllers' `CreateView`.
    virtual void CreateView(SceneObject& root) = 0;
    /// Called after the controllers are closed.
    virtual void DestroyView() = 0;

protected:
    ~IUIView() = default;
};

}  // namespace Quillory
