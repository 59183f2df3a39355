#include "engine/ui/LayoutRebuilder.h"

#include "engine/base/CallGuarded.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UIState.h"

namespace Quillory {

namespace {

/// Maximum number of rebuild rounds per frame. Updating a layout may change other layouts. These are updated in the
/// next round or, after the last round, in the next frame.
constexpr int kLayoutRounds = 16;

struct LayoutPasses {
    uint64_t count = 0;
    uint64_t current = 0;
    /// The layout that is being updated. `Mark` ignores it, because the update itself changes its rectangles.
    const RectTransform* root = nullptr;
    /// Rectangles to update in the current round, with their depth in the object tree and their index in the queue.
    std::vector<std::tuple<int, size_t, Ref<RectTransform>>> round;
};

template <class T>
T* IfEnabled(const Ref<T>& component) {
    return component && component->IsActiveAndEnabled() ? component.Get() : nullptr;
}

bool HasLayout(const RectTransform& rectangle) {
    return IfEnabled(rectangle.roles.layout) || IfEnabled(rectangle.roles.fitter);
}

/// Finds the value with the highest priority. Among values with the same priority, finds the largest.
struct RankedSize {
    float value = 0;
    int priority = INT_MIN;

    void Offer(float offered, int rank) {
        if (!(offered >= 0) || rank < priority) return;
        value = rank > priority ? offered : std::max(value, offered);
        priority = rank;
    }
};

}  // namespace

void LayoutRebuilder::Mark(RectTransform& rectangle) {
    RectTransform* root = &rectangle;
    for (RectTransform* above; (above = root->Parent()) && IfEnabled(above->roles.layout);) root = above;
    if (root->roles.layoutQueued || !HasLayout(*root) || root == Runtime::State<LayoutPasses>().root) return;
    root->roles.layoutQueued = true;
    UIState::Get().layouts.emplace_back(root);
}

void LayoutRebuilder::RebuildMarked() {
    if (Pass() != 0) return;
    for (int round = 0; round < kLayoutRounds && !UIState::Get().layouts.empty(); ++round) RebuildRound();
}

void LayoutRebuilder::RebuildRound() {
    auto& round = Runtime::State<LayoutPasses>().round;
    auto& queue = UIState::Get().layouts;
    for (const Ref<RectTransform>& marked : queue) {
        if (!marked) continue;
        int depth = 0;
        for (const Transform* above = marked->GetTransform().Parent(); above; above = above->Parent()) ++depth;
        round.emplace_back(depth, round.size(), marked);
    }
    queue.clear();
    std::ranges::sort(round, {}, [](const auto& entry) { return std::pair(get<0>(entry), get<1>(entry)); });
    for (const auto& [depth, index, marked] : round) {
        if (!marked) continue;
        marked->roles.layoutQueued = false;
        Rebuild(*marked);
    }
    round.clear();
}

void LayoutRebuilder::RebuildNow(RectTransform& rectangle) {
    Rebuild(rectangle);
    // `Rebuild` stops at objects without a layout, but their descendants may have layouts.
    const auto visit = [](const auto& self, const Transform& transform, bool reached) -> void {
        for (size_t i = 0; i < transform.ChildCount(); ++i) {
            const Transform& child = *transform.Children()[i];
            if (!child.Object().ActiveInHierarchy()) continue;
            RectTransform* rect = RectTransform::Of(child);
            if (rect && !reached) Rebuild(*rect);
            self(self, child, rect && HasLayout(*rect));
        }
    };
    visit(visit, rectangle.GetTransform(), HasLayout(rectangle));
}

void LayoutRebuilder::Rebuild(RectTransform& root) {
    if (!HasLayout(root)) return;
    LayoutPasses& passes = Runtime::State<LayoutPasses>();
    const RectTransform* outerRoot = std::exchange(passes.root, &root);
    const bool inside = passes.current != 0;
    for (const Axis axis : kAxes) {
        passes.current = ++passes.count;
        CallGuarded(typeid(LayoutRebuilder), "Rebuild", [&] { Arrange(root, axis); });
    }
    passes.current = inside ? ++passes.count : 0;
    passes.root = outerRoot;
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
    return Runtime::State<LayoutPasses>().current;
}

}  // namespace Quillory
