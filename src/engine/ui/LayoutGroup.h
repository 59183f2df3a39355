#pragma once

#include "engine/ui/Alignment.h"
#include "engine/ui/LayoutElement.h"

namespace Quillory {

/// Base class of components that arrange the active children of their object. An object can have only one.
class LayoutGroup : public UIBehaviour, public ILayoutElement {
public:
    const RectOffset& Padding() const { return mPadding; }
    Alignment ChildAlignment() const { return mAlign; }
    void SetChildAlignment(Alignment alignment) { Set(mAlign, alignment); }

    LayoutSizes Measure(Axis axis) final;
    /// Arranges the children along an axis immediately.
    void Arrange(Axis axis);

    FIELDS(LayoutGroup, mPadding, mAlign)
    void OnFieldsWritten() override { MarkLayout(); }

protected:
    struct Child {
        Ref<RectTransform> rectangle;
        LayoutSizes sizes;
    };

    /// Returns the minimum, preferred and flexible size of the group. May also store the children's sizes in
    /// `mChildren`, for use by `PlaceChildren`.
    virtual LayoutSizes MeasureChildren(Axis axis) = 0;
    virtual void PlaceChildren(Axis axis) = 0;

    /// Returns the distance from the left or upper edge to the start of the content. `size` is the size of the content
    /// without padding.
    float StartOffset(Axis axis, float size) const;

    template <class T>
    void Set(T& field, const T& value) {
        if (!(std::exchange(field, value) == value)) MarkLayout();
    }

    void OnEnable() override;
    void OnDisable() override { MarkLayout(); }
    void OnRectangleResized() override { MarkLayout(); }
    void OnChildrenChanged() override { MarkLayout(); }
    void OnParentChanged() override { MarkLayout(); }

    std::vector<Child> mChildren;
    LayoutSizes mMeasured;

private:
    RectOffset mPadding;
    Alignment mAlign = Alignment::TopLeft;

    uint64_t mMeasuredInPass = 0;
    Axis mMeasuredAxis = Axis::Horizontal;
    /// Whether the children are being placed. A child that changes its size may call `Measure`, which must not modify
    /// `mChildren` during that time.
    bool mPlacing = false;
};

}  // namespace Quillory
