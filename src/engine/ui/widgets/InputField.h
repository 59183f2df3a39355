#pragma once

#include "engine/input/Keyboard.h"
#include "engine/text/Label.h"
#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// Lets the player edit the text of a label, either a `Text` or a `RichText`. If the text is too long, the label only
/// shows the part around the caret.
class InputField : public Selectable, public IUpdateSelectedHandler, public IPointerClickHandler, public IDragHandler {
public:
    /// Validates a typed character. Receives the text, the caret's position in UTF-16 units, and the character. Returns
    /// the character to insert, which may be a different one, or 0 to reject it.
    using Check = OwnedDelegate<char32_t(const std::string& text, int index, char32_t character)>;
    /// Maximum text length in UTF-16 units, even if no limit is set.
    static constexpr int kMaxLength = 16384;

    const std::string& GetText() const { return mText; }
    /// Replaces the text. Applies the character limit, but not the checks, which are only for typed characters.
    void SetText(std::string_view text);
    void SetTextWithoutNotify(std::string_view text);
    /// Sets the maximum length of the text, in UTF-16 units; 0 for no limit.
    void SetCharacterLimit(int limit);
    /// Adds a check for typed characters. Each check receives the character that the previous check returned.
    void AddCheck(const Check& check) { mChecks.push_back(check); }

    Label* TextComponent() const { return mTextComponent.Get(); }
    void SetTextComponent(Label* label);
    /// A graphic that is shown while the text is empty.
    Graphic* Placeholder() const { return mPlaceholder.Get(); }
    void SetPlaceholder(Graphic* placeholder);
    /// Sets the area in which the text is visible. By default, this is the label's rectangle.
    void SetTextViewport(RectTransform* viewport);

    /// Starts editing, like a click on the field.
    void Activate();
    /// Ends editing.
    void Deactivate();
    /// Selects the characters between the two positions.
    void SetSelection(size_t anchor, size_t caret);

    UIEvent<const std::string&> onValueChanged;
    /// Raised when editing ends: by Return or Escape, by a press elsewhere, or because the field was hidden.
    UIEvent<const std::string&> onEndEdit;
    /// Raised before the field reacts to a key.
    UIEvent<KeyCode> onKeyDown;

    void OnPointerDown(PointerEventData& data) override;
    /// Does nothing, but prevents the click from being sent to an ancestor.
    void OnPointerClick(PointerEventData&) override {}
    void OnDrag(PointerEventData& data) override;
    void OnSelect(PointerEventData& data) override;
    void OnDeselect(PointerEventData& data) override;
    void OnUpdateSelected(PointerEventData& data) override;

    FIELDS_AND_BASE(InputField, Selectable, mText, mTextComponent, mPlaceholder, mTextViewport, mCharacterLimit,
                    mMultiLine, mKeepsFocus, mSelectionColor, onValueChanged, onEndEdit)
    void OnFieldsWritten() override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnRectangleResized() override { mLabelIsCurrent = false; }
    void LateUpdate() override;

private:
    void Handle(const KeyStroke& stroke);
    /// Inserts a typed character in place of the selection, if the checks accept it and there is room for it.
    void Type(char32_t character);
    /// Deletes the selected characters. If there is no selection, deletes the characters between the caret and
    /// `position`.
    void EraseSelectionOrTo(size_t position);
    void Replace(size_t from, size_t to, std::u32string_view characters);
    /// Sets the text, cut off at the character limit. Returns whether it has changed.
    bool Store(std::u32string characters);
    /// Returns the position before the caret; 0 if the caret is at the start.
    size_t PositionBeforeCaret() const { return mCaret > 0 ? mCaret - 1 : 0; }
    /// Returns the position to which an arrow key, Home or End moves the caret. May be beyond the end of the text.
    /// `selecting` is whether Shift is held.
    size_t CaretAfter(KeyCode key, bool selecting) const;
    /// Returns the position to which Up, Down, Home or End moves the caret in a field with several lines.
    size_t CaretAfterInLines(KeyCode key) const;
    /// Returns the caret position under the pointer. May be beyond the end of the text.
    size_t CaretAt(const PointerEventData& data) const;

    /// Returns the layout of the whole text, including the part that isn't visible.
    const TextLayout& LayOutWholeText() const;
    /// Updates the label: its text, caret and selection.
    void Show();
    /// Changes `mFirstShown` so that the caret is visible, and returns the end of the visible text. For fields with a
    /// single line.
    size_t ScrollLineToCaret(const TextLayout& all, size_t caret, float width);
    /// Changes `mFirstShown` so that the caret's line is visible, and returns the end of the visible text. For fields
    /// with several lines, which are scrolled by whole lines.
    size_t ScrollLinesToCaret(const TextLayout& all, size_t caret, float height);
    void ShowMarks();
    /// Reports the caret's position on the screen to `Keyboard`.
    void ReportCaretArea() const;
    /// Converts a character index in the whole text to one in the label, which only contains the visible part.
    size_t ToShownIndex(size_t at) const {
        return std::clamp(at, mFirstShown, mFirstShown + mShownCount) - mFirstShown;
    }

    std::string mText;
    Ref<Label> mTextComponent;
    Ref<Graphic> mPlaceholder;
    Ref<RectTransform> mTextViewport;
    int mCharacterLimit = 0;
    /// Whether Return starts a new line instead of ending editing.
    bool mMultiLine = false;
    /// Whether the player can continue to type after pressing Return. `onEndEdit` is raised in any case.
    bool mKeepsFocus = false;
    Color mSelectionColor{0.34f, 0.72f, 1, 0.4f};

    std::vector<Check> mChecks;
    /// The characters of `mText`. All positions are indices in this string.
    std::u32string mCharacters;
    /// The selection is between these two positions. They are equal if nothing is selected.
    size_t mCaret = 0, mAnchor = 0;
    /// The part of the text that is visible.
    size_t mFirstShown = 0, mShownCount = 0;
    bool mEditing = false, mLabelIsCurrent = false;
    double mBlinkStart = 0;
};

}  // namespace Quillory
