#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Methods.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutRebuilder.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/layout/LineLayouts.h"
#include "ui/framework/screen/UIContentSizeFilterForceRefresh.h"

namespace Quillory {

namespace {

constexpr const char* kNoViewBounds = "need a rectMask target as view bounds!!!";

/// Centres a row or column in its view if it fits. Otherwise, aligns it to the left or top edge.
class LayoutAlignmentReviser final : public UIBehaviour {
public:
    FIELDS(LayoutAlignmentReviser, rectMask)
    METHODS(LayoutAlignmentReviser, Revise)

    /// Aligns the row or column according to its current length.
    void Revise() {
        if (!rectMask) return Debug::LogError(kNoViewBounds);
        auto* layout = GetComponent<LineLayout>();
        if (!layout || GetTransform().ChildCount() == 0) return;

        const bool isRow = layout->Direction() == Axis::Horizontal;
        const bool fits = Along(viewSize, layout->Direction()) > ContentLength(*layout);
        const Vector2 middle{0.5f, 0.5f}, leftEdge{0, 0.5f}, bottomEdge{0.5f, 0};
        // If it doesn't fit, the row or column returns to its original position.
        if (fits) Align(*layout, Alignment::Center, middle, {});
        else if (isRow) Align(*layout, Alignment::Left, leftEdge, originalAnchoredPos);
        // The children of a column start at its top, but the column itself is anchored at the bottom of its parent.
        else Align(*layout, Alignment::Top, bottomEdge, originalAnchoredPos);
    }

private:
    void Start() override {
        originalAnchoredPos = Rectangle().AnchoredPosition();
        if (rectMask) viewSize = rectMask->Size();
        Revise();
    }

    /// Returns the length of all active children, including the spacing between them.
    float ContentLength(const LineLayout& layout) const {
        float total = 0, count = 0;
        for (const Transform* child : GetTransform().Children()) {
            const RectTransform* rect = RectTransform::Of(*child);
            if (!rect || !child->Object().ActiveSelf()) continue;
            total += LayoutRebuilder::SizesOf(*rect, layout.Direction()).preferred;
            ++count;
        }
        return total + std::max(layout.Spacing() * (count - 1), 0.0f);
    }

    /// Aligns the children within the row or column, and the row or column within its parent. `anchor` is the point of
    /// the parent to which the same point of the row or column is attached, at the distance `position`.
    void Align(LineLayout& layout, Alignment alignment, Vector2 anchor, Vector2 position) const {
        layout.SetChildAlignment(alignment);
        Rectangle().SetAnchors(anchor, anchor);
        Rectangle().SetPivot(anchor);
        Rectangle().SetAnchoredPosition(position);
    }

    /// The view.
    Ref<RectTransform> rectMask;
    /// Position of the row or column, and size of the view, when the component started.
    Vector2 originalAnchoredPos, viewSize;
};

/// Limits a grid to the number of columns or rows that fit into its view.
class LayoutConstraintReviser final : public Component {
public:
    FIELDS(LayoutConstraintReviser, rectMask, defaultActive)

private:
    void Awake() override {
        if (!defaultActive) LimitCount();
    }
    void Start() override {
        if (defaultActive) LimitCount();
    }

    /// Reduces the number of columns or rows to those that fit into the view, each with its spacing.
    void LimitCount() {
        if (!rectMask) return Debug::LogError(kNoViewBounds);
        auto* grid = GetComponent<GridLayout>();
        // A flexible grid has no fixed number of columns or rows.
        if (!grid || grid->Constraint() == GridConstraint::Flexible) return;

        const Axis axis = grid->Constraint() == GridConstraint::Rows ? Axis::Vertical : Axis::Horizontal;
        const float viewLength = Along(rectMask->Size(), axis);
        const float cellLength = Along(grid->CellSize() + grid->Spacing(), axis);
        const int fittingCount = ToInt(std::floor(viewLength / cellLength));
        if (fittingCount < grid->ConstraintCount()) grid->SetConstraintCount(fittingCount);
    }

    /// The view.
    Ref<RectTransform> rectMask;
    /// Whether to limit the grid in `Start`, and not already in `Awake`.
    bool defaultActive = false;
};

/// Makes the layout element on this object as wide as another rectangle.
class CustomContentSize final : public Component {
public:
    FIELDS(CustomContentSize, target)

private:
    void Start() override { layoutElement = GetComponent<LayoutElement>(); }
    void Update() override {
        if (!layoutElement || !target) return;
        layoutElement->SetMin(Axis::Horizontal, target->Size().x);
        layoutElement->SetPreferred(Axis::Horizontal, target->Size().x);
    }

    Ref<RectTransform> target;
    Ref<LayoutElement> layoutElement;
};

/// When this component starts, it moves its graphic next to the right edge of another graphic. Other alignments have no
/// effect.
class AttachedWidget final : public Component {
public:
    enum class VerticalAttachType { Top, Middle, Buttom };
    enum class HorizontalAttachType { Left, Middle, Right };

    FIELDS(AttachedWidget, mVerticalAttachType, mHorizontalAttachType, mAttachedWidget)

private:
    void Start() override {
        const auto* myWidget = GetComponent<Graphic>();
        if (!myWidget || !mAttachedWidget || mHorizontalAttachType != HorizontalAttachType::Right) return;
        const float distance = (mAttachedWidget->Rectangle().Size().x + myWidget->Rectangle().Size().x) / 2;
        GetTransform().SetLocalPosition(mAttachedWidget->GetTransform().LocalPosition() + Vector3{distance, 0, 0});
    }

    VerticalAttachType mVerticalAttachType = VerticalAttachType::Middle;
    HorizontalAttachType mHorizontalAttachType = HorizontalAttachType::Right;
    Ref<Graphic> mAttachedWidget;
};

}  // namespace

REGISTER_COMPONENT(LayoutAlignmentReviser)
REGISTER_COMPONENT(LayoutConstraintReviser)
REGISTER_COMPONENT(CustomContentSize)
REGISTER_COMPONENT(AttachedWidget)
REGISTER_COMPONENT(UIContentSizeFilterForceRefresh)

SCRIPT_CLASS(UIContentSizeFilterForceRefresh) {
    exports.Function<&UIContentSizeFilterForceRefresh::OnRefresh>();
}

}  // namespace Quillory
