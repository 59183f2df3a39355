#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

class Button;

/// Keeps track of listeners that were added to widgets, and removes them in `Clear` and in the destructor. Null widgets
/// are ignored.
class WidgetListeners {
public:
    using PointerHandler = OwnedDelegate<void(SceneObject&)>;

    WidgetListeners() = default;
    WidgetListeners(const WidgetListeners&) = delete;
    ~WidgetListeners() { Clear(); }

    // The functions that take a `SceneObject` use its `EventTriggerListener`, and add one if necessary.
    void OnClick(const Ref<SceneObject>& object, const PointerHandler& handler);
    void OnDown(const Ref<SceneObject>& object, const PointerHandler& handler);
    void OnUp(const Ref<SceneObject>& object, const PointerHandler& handler);
    void OnClick(const Ref<Button>& button, const OwnedDelegate<void()>& handler);

    /// Listens to an event that is a member of `widget`.
    template <class... Arguments>
    void Add(const Component& widget, UIEvent<Arguments...>& event,
             const typename UIEvent<Arguments...>::Listener& handler) {
        mRemovers.push_back({&widget, [&event, handle = event.AddListener(handler)] { event.RemoveListener(handle); }});
    }

    void Clear();

private:
    std::vector<Delegate<void()>> mRemovers;
};

}  // namespace Quillory
