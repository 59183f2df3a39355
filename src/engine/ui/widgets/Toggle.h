#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

class Toggle;

/// Ensures that at most one of its toggles is on. Unless `allowSwitchOff` is set, that toggle can't be turned off.
class ToggleGroup final : public Component {
public:
    bool allowSwitchOff = false;

    FIELDS(ToggleGroup, allowSwitchOff)

    /// Returns the enabled toggle that is on; null if there is none.
    Toggle* ActiveToggle() const;

protected:
    /// If no toggle is on, turns on the first one, unless `allowSwitchOff` is set.
    void Start() override;

private:
    friend class Toggle;

    /// The toggles of this group, including hidden ones, in the order in which they joined.
    std::vector<Ref<Toggle>> mToggles;
};

/// A switch that can be on or off. Each click toggles it.
class Toggle : public Selectable, public IPointerClickHandler {
public:
    /// Raised when the value changes, even if it is changed by code.
    UIEvent<bool> onValueChanged;

    bool IsOn() const { return mIsOn; }
    void SetIsOn(bool on) { Switch(on, /*notify=*/true); }
    /// Sets the value without raising `onValueChanged`. If this turns off another toggle in the group, that toggle
    /// still raises its own event.
    void SetIsOnWithoutNotify(bool on) { Switch(on, /*notify=*/false); }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(PointerEventData& data) override;

    /// The field "checkmark" is an object that is only active while the toggle is on. If "group" isn't set, the toggle
    /// joins the `ToggleGroup` on the parent object, if there is one.
    FIELDS_AND_BASE(Toggle, Selectable, mIsOn, mCheckmark, mGroup, onValueChanged)
    void OnFieldsWritten() override;

protected:
    void Awake() override;

private:
    /// Sets the value, unless this would turn off the last toggle of a group in which one must stay on. Then raises
    /// `onValueChanged` if `notify` is true.
    void Switch(bool on, bool notify);
    void SwitchOthersOff();
    void ShowCheckmark();

    bool mIsOn = false;
    Ref<SceneObject> mCheckmark;
    Ref<ToggleGroup> mGroup;
};

}  // namespace Quillory
