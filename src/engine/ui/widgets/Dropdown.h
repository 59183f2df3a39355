#pragma once

#include "engine/text/Label.h"
#include "engine/ui/widgets/Toggle.h"

namespace Quillory {

/// One of several texts. A click shows its "list" above everything else, with a copy of "item" for each option: a
/// toggle with a label, whose parent has a layout group. A click beside the list closes it.
class Dropdown : public Selectable, public IPointerClickHandler {
public:
    /// Also when code changes the value.
    UIEvent<int> onValueChanged;

    /// The place of the chosen option.
    int Value() const { return mValue; }
    /// Clamped; nothing happens without options.
    void SetValue(int value) { Choose(value, true); }

    const std::vector<std::string>& Options() const { return mOptions; }
    /// Closes the list. The value stays as far as it can, and tells nothing.
    void SetOptions(std::vector<std::string> options);
    void AddOption(std::string option);
    void ClearOptions() { SetOptions({}); }
    /// Writes the chosen option into the "caption".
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

    Ref<SceneObject> mBlocker;
    std::vector<Ref<SceneObject>> mItems;
};

}  // namespace Quillory
