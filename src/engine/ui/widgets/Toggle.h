#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

class Toggle;

/// Allows only one of its toggles to be on. Unless `allowSwitchOff` is set, the toggle that is on can't be turned off.
class ToggleGroup final : public Component {
public:
    bool allowSwitchOff = false;

    FIELDS(ToggleGroup, allowSwitchOff)

    /// Returns the enabled toggle that is on; null if there is none.
    Toggle* ActiveToggle() const;

protected:
    /// Turns on the first toggle if none is on, unless `allowSwitchOff` is set.
    void Start() override;

private:
    friend class Toggle;

    /// Includes hidden toggles, in the order in which they joined.
    std::vector<Ref<Toggle>> mToggles;
};

/// A switch that is on or off. Each click changes it.
class Toggle : public Selectable, public IPointerClickHandler {
public:
    /// Raised when the value changes, even if code changes it.
    UIEvent<bool> onValueChanged;

    bool IsOn() const { return mIsOn; }
    void SetIsOn(bool on) { Switch(on, true); }
    /// If this turns off other toggles of the group, those still raise their events.
    void SetIsOnWithoutNotify(bool on) { Switch(on, false); }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(PointerEventData& data) override;

    /// "checkmark" is an object that is only active while the toggle is on. "group" defaults to that of the parent.
    FIELDS_AND_BASE(Toggle, Selectable, mIsOn, mCheckmark, mGroup, onValueChanged)
    void OnFieldsWritten() override;

protected:
    void Awake() override;

private:
    void Switch(bool on, bool notify);
    void SwitchOthersOff();
    void ShowCheckmark();

    bool mIsOn = false;
    Ref<SceneObject> mCheckmark;
    Ref<ToggleGroup> mGroup;
};

}  // namespace Quillory
