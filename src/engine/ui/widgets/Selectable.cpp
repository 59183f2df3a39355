/*
 * Turns pointer, selection and enabling events into one visible state. The handlers update a
 * counter or flag, then the state is computed afresh and shown on the target graphic as a tint or
 * a replacement sprite. PointerInput holds which object is selected, and the flag kept here
 * follows it through OnSelect and OnDeselect.
 */
#include "engine/ui/widgets/Selectable.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

namespace {

const Color& ColorFor(Selectable::State state, const Selectable::Colors& colors) {
    using enum Selectable::State;
    switch (state) {
        case Highlighted: return colors.highlighted;
        case Pressed: return colors.pressed;
        case Selected: return colors.selected;
        case Disabled: return colors.disabled;
        case Normal: break;
    }
    return colors.normal;
}

/// Returns null for the normal state, in which the image shows its own sprite.
AssetRef<Sprite> SpriteFor(Selectable::State state, const Selectable::Sprites& sprites) {
    using enum Selectable::State;
    switch (state) {
        case Highlighted: return sprites.highlighted;
        case Pressed: return sprites.pressed;
        case Selected: return sprites.selected;
        case Disabled: return sprites.disabled;
        case Normal: break;
    }
    return {};
}

}  // namespace

void Selectable::SetInteractable(bool interactable) {
    if (std::exchange(mInteractable, interactable) == interactable) return;
    // A widget that stops being interactable also gives up the selection, but only if it holds it,
    // so that another object's selection is kept.
    if (!interactable && PointerInput::Selected() == &Object()) PointerInput::SetSelected(nullptr);
    ShowState(CurrentState());
}

bool Selectable::IsInteractable() const {
    return mInteractable && IsActiveAndEnabled() && CanvasGroup::InteractableAt(GetTransform());
}

Selectable::State Selectable::CurrentState() const {
    // Must come before the next check, because IsInteractable is also false for an inactive
    // widget, which would then look disabled.
    if (!IsActiveAndEnabled()) return State::Normal;
    if (!IsInteractable()) return State::Disabled;
    // The order sets the priority: a selected widget that is hovered and pressed shows Pressed,
    // then Highlighted after the release, and Selected once the pointer has left.
    if (mPresses > 0) return State::Pressed;
    if (mHovers > 0) return State::Highlighted;
    return mSelected ? State::Selected : State::Normal;
}

Graphic* Selectable::TargetGraphic() const {
    return mTargetGraphic ? mTargetGraphic.Get() : GetComponent<Graphic>();
}

void Selectable::ShowState(State state) {
    Graphic* graphic = TargetGraphic();
    if (graphic && mTransition == Transition::Tint) graphic->SetTint(ColorFor(state, mColors));
    // The cast gives null for a missing graphic or one that isn't an Image, so nothing is changed
    // then.
    if (auto* image = dynamic_cast<Image*>(graphic); image && mTransition == Transition::Sprite)
        image->SetOverrideSprite(SpriteFor(state, mSprites));
}

void Selectable::Select() {
    PointerInput::SetSelected(&Object());
}

void Selectable::Count(int& pointers, int more) {
    // OnDisable resets the counts, so an exit or release may arrive for a pointer that is no
    // longer counted. Stopping at 0 keeps the next enter or press at 1 instead of 0.
    pointers = std::max(pointers + more, 0);
    ShowState(CurrentState());
}

void Selectable::OnPointerEnter(PointerEventData&) {
    Count(mHovers, 1);
}

void Selectable::OnPointerExit(PointerEventData&) {
    Count(mHovers, -1);
}

void Selectable::OnPointerDown(PointerEventData& data) {
    if (data.button == PointerButton::Left) Count(mPresses, 1);
}

void Selectable::OnPointerUp(PointerEventData& data) {
    // Filters by the same button as OnPointerDown, so that releasing another button doesn't end a
    // left press.
    if (data.button == PointerButton::Left) Count(mPresses, -1);
}

void Selectable::OnSelect(PointerEventData&) {
    mSelected = true;
    ShowState(CurrentState());
}

void Selectable::OnDeselect(PointerEventData&) {
    mSelected = false;
    ShowState(CurrentState());
}

void Selectable::OnDisable() {
    mHovers = mPresses = 0;
    if (std::exchange(mSelected, false) && PointerInput::Selected() == &Object()) PointerInput::SetSelected(nullptr);
    ShowState(State::Normal);
}

REGISTER_COMPONENT(Selectable)

}  // namespace Quillory
