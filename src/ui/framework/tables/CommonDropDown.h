#pragma once

#include "engine/text/Label.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/framework/tables/CommonTableViewController.h"

namespace Quillory {

/// List cell for an option in a `CommonDropDown`.
class CommonDropDownItem final : public Component {
public:
    Ref<Button> selected;
    Ref<Label> labelText;
    Ref<SceneObject> checkMark;

    FIELDS(CommonDropDownItem, selected, labelText, checkMark)

    void Init(std::string_view text, int index, const OwnedDelegate<void(int)>& onSelectCurOption);
    void SetState(bool isOn);
    int Index() const { return m_index; }

private:
    int m_index = 0;
};

/// A drop-down menu whose list is a table view. `_tagStateOperation` is in state 0 while the list is open, and in state
/// 1 while it is closed.
class CommonDropDown final : public Component {
public:
    enum class DropDownState { DropDown, DropUp };

    Ref<TagStateOperation> _tagStateOperation;
    Ref<CommonTableViewController> _scroll;
    /// The parent of the option cells.
    Ref<Transform> _content;
    Ref<Button> _dropDownBtn;
    Ref<Label> _label;

    FIELDS(CommonDropDown, _tagStateOperation, _scroll, _content, _dropDownBtn, _label)

    /// Removes all options, and sets the callback and the size of a list entry. The callback is called twice when the
    /// player clicks an option that isn't selected yet.
    void Init(float widthOrHeight, const OwnedDelegate<void(int)>& onValueChanged);
    void AddOption(const std::string& text);
    void ClearOptions();
    /// Returns the index of the selected option, or -1 if there is none.
    int CurValue() const { return _curValue; }
    /// Selects an option. The callback is only called if the list contains active cells at this time.
    void SetCurValue(int value);
    void OnItemSelected(int index);

private:
    void WriteLabel(int index);
    void SetState(DropDownState state);
    void _onDropDownBtnClick();
    void _setCell(Transform& cell, int row, bool);

    OwnedDelegate<void(int)> _onValueChanged;
    std::vector<std::string> _optionData;
    DropDownState _curState = DropDownState::DropUp;
    int _curValue = -1;
    std::string _lastWrittenText;
};

}  // namespace Quillory
