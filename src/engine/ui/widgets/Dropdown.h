#pragma once

#include "engine/text/Label.h"
#include "engine/ui/widgets/Toggle.h"

namespace Quillory {

/// Lets the player choose one of several options. A click opens the object "list" in front of all windows, with a copy
/// of "item" for each option. The list closes when the player chooses an option or clicks outside. "item" must be a
/// toggle with a label, and its parent must have a layout group.
class Dropdown : public Selectable, public IPointerClickHandler {
public:
    /// Raised when the value changes, even if it is changed by code.
    UIEvent<int> onValueChanged;

    /// Index of the chosen option.
    int Value() const { return mValue; }
    /// Chooses an option by its index, which is clamped. Does nothing if there are no options.
    void SetValue(int value) { Choose(value, /*notify=*/true); }

    const std::vector<std::string>& Options() const { return mOptions; }
    /// Replaces the options and closes the list. Clamps the value without raising the event.
    void SetOptions(std::vector<std::string> options);
    void AddOption(std::string option);
    void ClearOptions() { SetOptions({}); }
    /// Shows the chosen option in the label "caption".
    void RefreshShownValue();

    bool IsExpanded() const { return bool(mBlocker); }
    void Show();
    void Hide();

    void OnPointerClick(PointerEventData& data) override;

    FIELDS_AND_BASE(Dropdown, Selectable, mOptions, mValue, mCaption, mList, mItem, onValueChanged)

protected:
    void Awake() override;
    void OnDisable() override;

private:
    void Choose(int value, bool notify);
    void AddItem(int option);

    std::vector<std::string> mOptions;
    int mValue = 0;
    Ref<Label> mCaption;
    Ref<SceneObject> mList;
    Ref<Toggle> mItem;

    /// While the list is open, covers everything outside the list. A click on it closes the list.
    Ref<SceneObject> mBlocker;
    std::vector<Ref<SceneObject>> mItems;
};

}  // namespace Quillory
