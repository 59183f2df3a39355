#pragma once

namespace Quillory {

class SceneObject;

/// The named elements of a battle window.
class IUIView {
public:
    /// Binds what the template cannot set; ahead of the controllers.
    virtual void CreateView(SceneObject& root) = 0;
    /// After the controllers are closed.
    virtual void DestroyView() = 0;

protected:
    ~IUIView() = default;
};

}  // namespace Quillory
