#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// Minimum, preferred and flexible size of an object along one axis. Negative if not set.
struct LayoutSizes {
    float min = -1;
    float preferred = -1;
    /// Weight for distributing the remaining space.
    float flexible = -1;
};

/// Interface for components that determine the size of their object in layouts. Ignored while the component is
/// disabled. All widths are set before the heights are measured, so the height may depend on the width.
class ILayoutElement {
public:
    virtual LayoutSizes Measure(Axis axis) = 0;
    /// If several components on an object set a size, the one with the highest priority wins; with equal priority, the
    /// largest size.
    virtual int LayoutPriority() const { return 0; }

protected:
    ~ILayoutElement() = default;
};

/// Sets the minimum, preferred and flexible size of an object in a layout. These values override the size that the
/// object would have because of its text, image or children.
class LayoutElement final : public UIBehaviour, public ILayoutElement {
public:
    LayoutSizes Measure(Axis axis) override;
    int LayoutPriority() const override { return 1; }

    void SetMin(Axis axis, float size) { Set(axis == Axis::Horizontal ? mMinWidth : mMinHeight, size); }
    void SetPreferred(Axis axis, float size) { Set(axis == Axis::Horizontal ? mWidth : mHeight, size); }
    /// Whether the parent's layout group ignores the object.
    bool IgnoreLayout() const { return mIgnore; }
    void SetIgnoreLayout(bool ignore);

    FIELDS(LayoutElement, mMinWidth, mMinHeight, mWidth, mHeight, mFlexibleWidth, mFlexibleHeight, mIgnore)
    void OnFieldsWritten() override { MarkLayout(); }

protected:
    void OnEnable() override { MarkLayout(); }
    void OnDisable() override { MarkLayout(); }

private:
    void Set(float& field, float value);

    float mMinWidth = -1, mMinHeight = -1;
    float mWidth = -1, mHeight = -1;
    float mFlexibleWidth = -1, mFlexibleHeight = -1;
    bool mIgnore = false;
};

}  // namespace Quillory
