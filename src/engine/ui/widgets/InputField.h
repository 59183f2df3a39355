#pragma once

#include "engine/input/Keyboard.h"
#include "engine/text/Label.h"
#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// Lets the player type into a label of either kind, which shows the piece of the text around the caret.
class InputField : public Selectable, public IUpdateSelectedHandler, public IPointerClickHandler, public IDragHandler {
public:
    /// Gets the text, the caret in UTF-16 units and a typed character; gives that, another, or 0 to refuse it.
    using Check = OwnedDelegate<char32_t(const std::string& text, int index, char32_t character)>;
    /// In UTF-16 units, whatever the limit.
    static constexpr int kLongest = 16384;

    const std::string& GetText() const { return mText; }
    /// The limit holds for it; the checks are for typing only.
    void SetText(std::string_view text);
    void SetTextWithoutNotify(std::string_view text);
    /// In UTF-16 units; 0 is none.
    void SetCharacterLimit(int limit);
    /// Each gets what the one before it gave.
    void AddCheck(const Check& check) { mChecks.push_back(check); }

    Label* TextComponent() const { return mTextComponent.Get(); }
    void SetTextComponent(Label* label);
    /// Shown while the text is empty.
    Graphic* Placeholder() const { return mPlaceholder.Get(); }
    void SetPlaceholder(Graphic* placeholder);
    /// The room for the text, where that is not the label's rectangle.
    void SetTextViewport(RectTransform* viewport);

    /// Takes the keys, as a press does.
    void Activate();
    /// Ends the edit.
    void Deactivate();
    /// Counted in characters; what lies between the two is selected.
    void SetSelection(size_t anchor, size_t caret);

    UIEvent<const std::string&> onValueChanged;
    /// By Return, Escape, a press elsewhere, or because the field was hidden.
    UIEvent<const std::string&> onEndEdit;
    /// Before the field acts on the key.
    UIEvent<KeyCode> onKeyDown;

    void OnPointerDown(PointerEventData& data) override;
    /// Keeps the click from what lies behind.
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
    void OnRectangleResized() override { mShownHolds = false; }
    void LateUpdate() override;

private:
    void Handle(const KeyStroke& stroke);
    void Type(char32_t character);
    /// Takes out the selection, or else what lies between the caret and `otherwise`.
    void Erase(size_t otherwise);
    void Replace(size_t from, size_t to, std::u32string_view characters);
    bool Store(std::u32string characters);
    size_t CaretAfter(KeyCode key, bool selecting) const;
    size_t CaretAt(const PointerEventData& data) const;

    const TextLayout& LayOutAll() const;
    void Show();
    size_t ScrollAlong(const TextLayout& all, size_t caret, float width);
    size_t ScrollDown(const TextLayout& all, size_t caret, float height);
    void ShowMarks();

    std::string mText;
    Ref<Label> mTextComponent;
    Ref<Graphic> mPlaceholder;
    Ref<RectTransform> mTextViewport;
    int mCharacterLimit = 0;
    /// Return begins a new line.
    bool mMultiLine = false;
    /// After Return a new edit begins.
    bool mKeepsFocus = false;
    Color mSelectionColor{0.34f, 0.72f, 1, 0.4f};

    std::vector<Check> mChecks;
    std::u32string mCharacters;
    size_t mCaret = 0, mAnchor = 0;
    size_t mFirstShown = 0, mShownCount = 0;
    bool mEditing = false, mShownHolds = false;
    double mBlinkStart = 0;
};

}  // namespace Quillory
