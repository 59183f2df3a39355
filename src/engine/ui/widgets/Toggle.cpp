/*
 * Switches toggles on and off and keeps those of one group exclusive. Clicks and both setters end
 * in Switch, which may refuse the change. Otherwise it stores the value, shows it, turns off the
 * rest of the group and raises the event last. SetGroup keeps the group's list up to date, and
 * Start picks a toggle if one must be on.
 */
#include "engine/ui/widgets/Toggle.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

Toggle* ToggleGroup::ActiveToggle() const {
    for (const Ref<Toggle>& toggle : mToggles) {
        if (toggle && toggle->IsOn() && toggle->IsActiveAndEnabled()) return toggle.Get();
    }
    return nullptr;
}

void ToggleGroup::Start() {
    if (allowSwitchOff || ActiveToggle()) return;
    for (const Ref<Toggle>& toggle : mToggles) {
        if (toggle && toggle->IsActiveAndEnabled()) return toggle->SetIsOn(true);
    }
}

void Toggle::Awake() {
    Selectable::Awake();
    const Transform* parent = GetTransform().Parent();
    // Having the field set doesn't put the toggle on the group's list, so the group is passed
    // through SetGroup, which does.
    ToggleGroup* group = std::exchange(mGroup, nullptr).Get();
    SetGroup(group || !parent ? group : parent->Object().GetComponent<ToggleGroup>());
    ShowCheckmark();
}

void Toggle::OnFieldsWritten() {
    Selectable::OnFieldsWritten();
    ShowCheckmark();
}

void Toggle::SetGroup(ToggleGroup* group) {
    if (mGroup) std::erase_if(mGroup->mToggles, [&](const Ref<Toggle>& toggle) { return !toggle || toggle == this; });
    mGroup = group;
    if (!group) return;
    std::erase_if(group->mToggles, [](const Ref<Toggle>& toggle) { return !toggle; });
    group->mToggles.emplace_back(this);
    if (mIsOn) SwitchOthersOff();
}

void Toggle::Switch(bool on, bool notify) {
    if (on == mIsOn) return;
    const bool isInActiveGroup = mGroup && mGroup->IsActiveAndEnabled() && IsActiveAndEnabled();
    if (!on && isInActiveGroup && !mGroup->allowSwitchOff) {
        const auto isOtherAndOn = [&](const Ref<Toggle>& other) { return other && other != this && other->mIsOn; };
        if (std::ranges::none_of(mGroup->mToggles, isOtherAndOn)) return;
    }

    // Must come before SwitchOthersOff: the others may go off because they find this toggle
    // already on.
    mIsOn = on;
    ShowCheckmark();
    if (on) SwitchOthersOff();
    // Don't raise the event if the value is out of date: turning off the other toggles calls listeners, and one of them
    // may have switched this toggle back.
    if (notify && mIsOn == on) onValueChanged.Invoke(on);
}

void Toggle::SwitchOthersOff() {
    // Listeners run inside the loop and may change the list, the group or this toggle. That is why
    // the conditions are checked again for each index and no iterator is kept.
    for (size_t i = 0; mIsOn && mGroup && mGroup->Enabled() && i < mGroup->mToggles.size(); ++i) {
        Toggle* other = mGroup->mToggles[i].Get();
        if (other && other != this) other->SetIsOn(false);
    }
}

void Toggle::ShowCheckmark() {
    if (mCheckmark) mCheckmark->SetActive(mIsOn);
}

void Toggle::OnPointerClick(PointerEventData& data) {
    if (ReactsTo(data)) SetIsOn(!mIsOn);
}

REGISTER_COMPONENT(ToggleGroup)
REGISTER_COMPONENT(Toggle)

}  // namespace Quillory
