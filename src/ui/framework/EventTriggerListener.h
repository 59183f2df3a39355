#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Tells what the pointer does to an object of the user interface.
class EventTriggerListener final : public Component {
public:
    using VoidDelegate = Delegate<void(SceneObject&)>;

    VoidDelegate onClick;

    /// The object's own, made when it has none.
    static EventTriggerListener& Get(SceneObject& object);

    /// The pointer went down and up on the object.
    void OnPointerClick();
};

}  // namespace Quillory
