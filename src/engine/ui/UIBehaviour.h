#pragma once

#include "engine/ui/RectTransform.h"

namespace Quillory {

/// A component that stands on a rectangle and hears of its changes. An override of a callback calls that of its base.
class UIBehaviour : public Component {
public:
    /// That of its object; a missing one is added.
    RectTransform& Rectangle() const;

protected:
    void Awake() override { Rectangle(); }

    virtual void OnRectangleResized() {}
    virtual void OnParentChanged() {}
    /// One came, went, changed its place among the others, or was switched on or off.
    virtual void OnChildrenChanged() {}
    /// A `CanvasGroup` on the object or above it changed whether its widgets take input.
    virtual void OnCanvasGroupChanged() {}

    /// Marks the layout that the object is part of. Does nothing while the object is being destroyed.
    void MarkLayout() const;

private:
    friend class RectTransform;
    friend class CanvasGroup;

    mutable Ref<RectTransform> mRectangle;
};

/// Visits the object's components of a class or interface; the visitor may add and destroy components.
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
