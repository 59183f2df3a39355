#include "engine/ui/LayoutRebuilder.h"

#include <climits>

#include "engine/base/CallGuarded.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UIState.h"

namespace Quillory {

namespace {

/// Maximum number of rebuild rounds per frame. Updating a layout may change other layouts. These are updated in the
/// next round or, after the last round, in the next frame.
constexpr int kLayoutRounds = 16;

/// A layout that has to be updated, with its depth in the object tree and its index in the queue.
struct QueuedLayout {
    int depth;
    size_t index;
    Ref<RectTransform> rectangle;
};

/// A layout pass updates a layout along one axis. Layout groups store the number of the pass in which they were
/// measured, and only measure again if it has changed.
struct LayoutPasses {
    static constexpr uint64_t kNone = 0;

    /// Number of the latest pass.
    uint64_t lastNumber = 0;
    /// Number of the current pass; `kNone` if no layout is being updated.
    uint64_t currentNumber = kNone;
    /// The layout that is being updated; null if there is none.
    const RectTransform* root = nullptr;
    /// Layouts to update in the current round.
    std::vector<QueuedLayout> round;
};

template <class T>
T* IfEnabled(const Ref<T>& component) {
    return component && component->IsActiveAndEnabled() ? component.Get() : nullptr;
}

bool HasLayout(const RectTransform& rectangle) {
    return IfEnabled(rectangle.roles.layout) || IfEnabled(rectangle.roles.fitter);
}

/// Finds the value with the highest priority. Among values with the same priority, finds the largest. Ignores negative
/// values, which mean "not set".
struct RankedSize {
    float value = 0;
    int priority = INT_MIN;

    void Offer(float offered, int offeredPriority) {
        if (!(offered >= 0) || offeredPriority < priority) return;
        value = offeredPriority > priority ? offered : std::max(value, offered);
        priority = offeredPriority;
    }
};

}  // namespace

void LayoutRebuilder::Mark(RectTransform& rectangle) {
    // Find the outermost rectangle whose size or position may depend on this one.
    RectTransform* root = &rectangle;
    RectTransform* parent = root->Parent();
    while (parent && IfEnabled(parent->roles.layout)) {
        root = parent;
        parent = root->Parent();
    }

    if (root->roles.layoutQueued || !HasLayout(*root)) return;
    // The update of a layout changes its rectangles, but must not request another update.
    const bool isBeingUpdated = root == Runtime::State<LayoutPasses>().root;
    if (isBeingUpdated) return;
    root->roles.layoutQueued = true;
    UIState::Get().layouts.emplace_back(root);
}

void LayoutRebuilder::RebuildMarked() {
    if (Pass() != LayoutPasses::kNone) return;
    for (int round = 0; round < kLayoutRounds && !UIState::Get().layouts.empty(); ++round) RebuildRound();
}

void LayoutRebuilder::RebuildRound() {
    // This list is empty, and only kept to reuse its memory. `RebuildMarked` prevents nested calls.
    auto& round = Runtime::State<LayoutPasses>().round;
    auto& queue = UIState::Get().layouts;
    // Sort the layouts by their depth in the object tree, so that parents come before their children.
    for (const Ref<RectTransform>& marked : queue) {
        if (!marked) continue;
        int depth = 0;
        for (const Transform* above = marked->GetTransform().Parent(); above; above = above->Parent()) ++depth;
        round.push_back({depth, round.size(), marked});
    }
    queue.clear();
    std::ranges::sort(round, {}, [](const QueuedLayout& layout) { return std::pair(layout.depth, layout.index); });

    for (const QueuedLayout& layout : round) {
        // An earlier update may have destroyed this rectangle.
        if (!layout.rectangle) continue;
        layout.rectangle->roles.layoutQueued = false;
        Rebuild(*layout.rectangle);
    }
    round.clear();
}

void LayoutRebuilder::RebuildNow(RectTransform& rectangle) {
    Rebuild(rectangle);
    // `Rebuild` stops at objects without a layout, but their descendants may have layouts.
    RebuildBelow(rectangle.GetTransform(), /*childrenAreUpdated=*/HasLayout(rectangle));
}

void LayoutRebuilder::RebuildBelow(const Transform& transform, bool childrenAreUpdated) {
    // Iterate by index, because callbacks may change the list.
    for (size_t i = 0; i < transform.ChildCount(); ++i) {
        const Transform& child = *transform.Children()[i];
        if (!child.Object().ActiveInHierarchy()) continue;
        RectTransform* rect = RectTransform::Of(child);
        if (rect && !childrenAreUpdated) Rebuild(*rect);
        // Updating an object with a layout also updates its children.
        RebuildBelow(child, rect && HasLayout(*rect));
    }
}

void LayoutRebuilder::Rebuild(RectTransform& root) {
    if (!HasLayout(root)) return;
    LayoutPasses& passes = Runtime::State<LayoutPasses>();
    // A callback may call `RebuildNow` while another layout is being updated.
    const bool isNested = passes.currentNumber != LayoutPasses::kNone;
    const RectTransform* outerRoot = passes.root;

    passes.root = &root;
    for (const Axis axis : kAxes) {
        // With a new number, the layout groups measure their children again.
        passes.currentNumber = ++passes.lastNumber;
        CallGuarded(typeid(LayoutRebuilder), "Rebuild", [&] { Arrange(root, axis); });
    }
    passes.root = outerRoot;

    // The outer update also needs a new number, because this one may have changed sizes that were already measured.
    passes.currentNumber = isNested ? ++passes.lastNumber : LayoutPasses::kNone;
    ++UIState::Get().rebuildCounts.layouts;
}

void LayoutRebuilder::Arrange(RectTransform& rectangle, Axis axis) {
    if (!HasLayout(rectangle)) return;
    if (ContentSizeFitter* fitter = IfEnabled(rectangle.roles.fitter)) fitter->Apply(axis);
    if (LayoutGroup* group = IfEnabled(rectangle.roles.layout)) group->Arrange(axis);
    const Transform& transform = rectangle.GetTransform();
    for (size_t i = 0; i < transform.ChildCount(); ++i) {
        if (RectTransform* child = RectTransform::Of(*transform.Children()[i])) Arrange(*child, axis);
    }
}

LayoutSizes LayoutRebuilder::SizesOf(const RectTransform& rectangle, Axis axis) {
    // Of each size, the component with the highest priority determines the value. Negative sizes mean "not set", and
    // are ignored by `Offer`.
    RankedSize min, preferred, flexible;
    ForEachComponent<ILayoutElement>(rectangle.Object(), [&](ILayoutElement& element, Component& component) {
        if (!component.IsActiveAndEnabled()) return;
        const LayoutSizes sizes = element.Measure(axis);
        const int priority = element.LayoutPriority();
        min.Offer(sizes.min, priority);
        preferred.Offer(sizes.preferred, priority);
        flexible.Offer(sizes.flexible, priority);
    });
    return {min.value, std::max(min.value, preferred.value), flexible.value};
}

uint64_t LayoutRebuilder::Pass() {
    return Runtime::State<LayoutPasses>().currentNumber;
}

}  // namespace Quillory
