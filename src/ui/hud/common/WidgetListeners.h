#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

class Button;

/// What one object listens to on widgets. `Clear`, and its end, take out just that. Missing widgets are skipped.
class WidgetListeners {
public:
    using PointerHandler = OwnedDelegate<void(SceneObject&)>;

    WidgetListeners() = default;
    WidgetListeners(const WidgetListeners&) = delete;
    ~WidgetListeners() { Clear(); }

    /// Listen to the touches of an object through its `EventTriggerListener`, and to the clicks of a button.
    void OnClick(const Ref<SceneObject>& object, const PointerHandler& handler);
    void OnDown(const Ref<SceneObject>& object, const PointerHandler& handler);
    void OnUp(const Ref<SceneObject>& object, const PointerHandler& handler);
    void OnClick(const Ref<Button>& button, const OwnedDelegate<void()>& handler);

    /// Listens to any event that is a member of the widget.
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
