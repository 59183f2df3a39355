/*
 * Combines the settings of nested groups on demand, by walking from an object up to the root of
 * the tree. Changes travel the other way: they mark the drawing as changed and, if the applied
 * interactability flips, notify the active behaviours below.
 */
#include "engine/ui/CanvasGroup.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/UIState.h"

namespace Quillory {

void CanvasGroup::SetAlpha(float alpha) {
    alpha = Clamp01(alpha);
    if (std::exchange(mAlpha, alpha) != alpha) UIState::DrawChanged();
}

void CanvasGroup::SetInteractable(bool interactable) {
    if (std::exchange(mInteractable, interactable) != interactable) OnFieldsWritten();
}

void CanvasGroup::OnFieldsWritten() {
    // Fields can be written without `SetAlpha`, so the range is enforced here too.
    mAlpha = Clamp01(mAlpha);
    if (IsActiveAndEnabled()) Apply(mInteractable);
}

void CanvasGroup::OnEnable() {
    // This stays set while the group is disabled, which is why `Of` checks `Enabled`.
    Rectangle().roles.group = this;
    OnFieldsWritten();
}

void CanvasGroup::Apply(bool interactable) {
    UIState::DrawChanged();
    // Disabling applies true, so a group with `mInteractable` off notifies its widgets both when
    // enabled and when disabled; an interactable one does neither.
    if (std::exchange(mLastInteractable, interactable) != interactable) NotifyWidgets(GetTransform());
}

void CanvasGroup::NotifyWidgets(const Transform& transform) {
    ForEachComponent<UIBehaviour>(transform.Object(), [](UIBehaviour& behaviour, Component&) {
        if (behaviour.IsActiveAndEnabled()) behaviour.OnCanvasGroupChanged();
    });
    for (size_t i = 0; i < transform.ChildCount(); ++i) NotifyWidgets(*transform.Children()[i]);
}

const CanvasGroup* CanvasGroup::Of(const Transform& transform) {
    const RectTransform* rectangle = RectTransform::Of(transform);
    const CanvasGroup* group = rectangle ? rectangle->roles.group.Get() : nullptr;
    return group && group->Enabled() ? group : nullptr;
}

float CanvasGroup::AlphaAt(const Transform& transform) {
    // Two nested groups with 0.5 each give 0.25.
    float alpha = 1;
    for (const Transform* above = &transform; above; above = above->Parent()) {
        if (const CanvasGroup* group = Of(*above)) alpha *= group->mAlpha;
    }
    return alpha;
}

bool CanvasGroup::InteractableAt(const Transform& transform) {
    for (const Transform* above = &transform; above; above = above->Parent()) {
        if (const CanvasGroup* group = Of(*above); group && !group->mInteractable) return false;
    }
    return true;
}

REGISTER_COMPONENT(CanvasGroup)

}  // namespace Quillory
