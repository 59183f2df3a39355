#include "engine/ui/widgets/Selectable.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

void Selectable::SetInteractable(bool interactable) {
    if (std::exchange(mInteractable, interactable) == interactable) return;
    if (!interactable && PointerInput::Selected() == &Object()) PointerInput::SetSelected(nullptr);
    ShowState(CurrentState());
}

bool Selectable::IsInteractable() const {
    return mInteractable && IsActiveAndEnabled() && CanvasGroup::InteractableAt(GetTransform());
}

Selectable::State Selectable::CurrentState() const {
    if (!IsActiveAndEnabled()) return State::Normal;
    if (!IsInteractable()) return State::Disabled;
    if (mPresses > 0) return State::Pressed;
    if (mHovers > 0) return State::Highlighted;
    return mSelected ? State::Selected : State::Normal;
}

Graphic* Selectable::TargetGraphic() const {
    return mTargetGraphic ? mTargetGraphic.Get() : GetComponent<Graphic>();
}

void Selectable::ShowState(State state) {
    Graphic* graphic = TargetGraphic();
    const auto index = static_cast<size_t>(state);
    if (graphic && mTransition == Transition::Tint) {
        const Color colors[] = {mColors.normal, mColors.highlighted, mColors.pressed, mColors.selected,
                                mColors.disabled};
        graphic->SetTint(colors[index]);
    }
    if (auto* image = dynamic_cast<Image*>(graphic); image && mTransition == Transition::Sprite) {
        const AssetRef<Sprite>* sprites[] = {nullptr, &mSprites.highlighted, &mSprites.pressed, &mSprites.selected,
                                             &mSprites.disabled};
        image->SetOverrideSprite(sprites[index] ? *sprites[index] : AssetRef<Sprite>());
    }
}

void Selectable::Select() {
    PointerInput::SetSelected(&Object());
}

void Selectable::Count(int& pointers, int more) {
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
