#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// Sizes that an element asks for along one axis. Negative values mean that no size is set.
struct LayoutSizes {
    float min = -1;
    float preferred = -1;
    /// Weight of the element's share of the remaining space.
    float flexible = -1;
};

/// A component that tells layout groups and fitters which size its object should have. It is ignored while disabled.
/// All widths are set before the first height is measured.
class ILayoutElement {
public:
    virtual LayoutSizes Measure(Axis axis) = 0;
    /// If several elements on an object set a size, the highest priority wins; with equal priority, the largest size.
    virtual int LayoutPriority() const { return 0; }

protected:
    ~ILayoutElement() = default;
};

/// Sets sizes explicitly. They take precedence over those of the object's graphic or layout group.
class LayoutElement final : public UIBehaviour, public ILayoutElement {
public:
    LayoutSizes Measure(Axis axis) override;
    int LayoutPriority() const override { return 1; }

    void SetMin(Axis axis, float size) { Set(axis == Axis::Horizontal ? mMinWidth : mMinHeight, size); }
    void SetPreferred(Axis axis, float size) { Set(axis == Axis::Horizontal ? mWidth : mHeight, size); }
    /// Whether the layout group of the parent ignores the object.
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
