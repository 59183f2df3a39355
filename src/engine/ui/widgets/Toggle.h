#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

class Toggle;

/// Keeps at most one of its toggles on, and unless it allows none, the last one from being switched off.
class ToggleGroup final : public Component {
public:
    bool allowSwitchOff = false;

    FIELDS(ToggleGroup, allowSwitchOff)

    /// Among the enabled toggles; none when all are off.
    Toggle* ActiveToggle() const;

protected:
    /// Switches the first one on where none is.
    void Start() override;

private:
    friend class Toggle;

    /// Also those that are hidden, in the order in which they joined.
    std::vector<Ref<Toggle>> mToggles;
};

/// On or off; a click changes it.
class Toggle : public Selectable, public IPointerClickHandler {
public:
    /// Also when code changes the value.
    UIEvent<bool> onValueChanged;

    bool IsOn() const { return mIsOn; }
    void SetIsOn(bool on) { Switch(on, true); }
    /// The others of its group still tell that they went off.
    void SetIsOnWithoutNotify(bool on) { Switch(on, false); }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(PointerEventData& data) override;

    /// "checkmark" is an object that is active while the toggle is on. Without a "group" it joins that of its parent.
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
