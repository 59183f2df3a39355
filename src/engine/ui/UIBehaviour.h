#pragma once

#include "engine/ui/RectTransform.h"

namespace Quillory {

/// Base class of UI components. They have a rectangle, and are notified when it changes. Overrides of the callbacks
/// must call the base class version.
class UIBehaviour : public Component {
public:
    /// Returns the object's rectangle. Adds one if it is missing.
    RectTransform& Rectangle() const;

protected:
    void Awake() override { Rectangle(); }

    virtual void OnRectangleResized() {}
    virtual void OnParentChanged() {}
    /// Called when a child is added, removed, moved among its siblings, enabled or disabled.
    virtual void OnChildrenChanged() {}
    /// Called when a `CanvasGroup` on the object or one of its ancestors starts or stops accepting input.
    virtual void OnCanvasGroupChanged() {}

    /// Requests an update of the layout that the object belongs to. Does nothing while the object is being destroyed.
    void MarkLayout() const;

private:
    friend class RectTransform;
    friend class CanvasGroup;

    mutable Ref<RectTransform> mRectangle;
};

/// Visits the object's components that derive from `T`. The visitor may add and destroy components.
template <class T, class Visitor>
void ForEachComponent(const SceneObject& object, Visitor&& visit) {
    const auto& all = object.Components();
    for (size_t i = 0; i < all.size(); ++i) {
        Component& component = *all[i];
        if (auto* match = Cast<T>(&component); match && component.Alive()) visit(*match, component);
        if (i < all.size() && all[i].get() != &component) --i;
    }
}

}  // namespace Quillory
