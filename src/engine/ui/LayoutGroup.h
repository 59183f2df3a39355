#pragma once

#include "engine/ui/Alignment.h"
#include "engine/ui/LayoutElement.h"

namespace Quillory {

/// Base of what places the active children of its object; one on an object.
class LayoutGroup : public UIBehaviour, public ILayoutElement {
public:
    const RectOffset& Padding() const { return mPadding; }
    Alignment ChildAlignment() const { return mAlign; }
    void SetChildAlignment(Alignment alignment) { Set(mAlign, alignment); }

    LayoutSizes Measure(Axis axis) final;
    /// Places the children on that axis now.
    void Arrange(Axis axis);

    FIELDS(LayoutGroup, mPadding, mAlign)
    void OnFieldsWritten() override { MarkLayout(); }

protected:
    struct Child {
        Ref<RectTransform> rectangle;
        LayoutSizes sizes;
    };

    /// Both see `mChildren`; the first fills in their sizes, if the second needs them.
    virtual LayoutSizes MeasureChildren(Axis axis) = 0;
    virtual void PlaceChildren(Axis axis) = 0;

    /// From the left or upper edge to where a content of that size, without the padding, begins.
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
    /// A child that hears of its new size may ask; the list then stays as it is.
    bool mPlacing = false;
};

}  // namespace Quillory
