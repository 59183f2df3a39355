#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// What an element asks for on one axis; a negative value says nothing.
struct LayoutSizes {
    float least = -1;
    float preferred = -1;
    /// Its weight when room is left over.
    float flexible = -1;
};

/// A component that tells groups and fitters how large its object wants to be, while it is enabled. All widths are set
/// before the first height is asked for.
class ILayoutElement {
public:
    virtual LayoutSizes Measure(Axis axis) = 0;
    /// Of several on an object the highest that says something holds; among equals, the largest size.
    virtual int LayoutPriority() const { return 0; }

protected:
    ~ILayoutElement() = default;
};

/// Sizes given by hand, which hold over those of the object's graphic or group.
class LayoutElement final : public UIBehaviour, public ILayoutElement {
public:
    LayoutSizes Measure(Axis axis) override;
    int LayoutPriority() const override { return 1; }

    void SetLeast(Axis axis, float size) { Set(axis == Axis::Horizontal ? mMinWidth : mMinHeight, size); }
    void SetPreferred(Axis axis, float size) { Set(axis == Axis::Horizontal ? mWidth : mHeight, size); }
    /// The parent's group leaves the object alone.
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
