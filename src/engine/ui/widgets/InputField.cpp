#include "engine/ui/widgets/InputField.h"

#include "engine/base/Utf8.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

namespace {

constexpr double kBlinkSeconds = 1;

/// Returns the length of a character in UTF-16 units.
int Utf16Length(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

int Utf16Length(std::u32string_view characters) {
    int units = 0;
    for (const char32_t character : characters) units += Utf16Length(character);
    return units;
}

std::u32string CharactersOf(std::string_view text) {
    std::u32string characters;
    while (!text.empty() && characters.size() < InputField::kMaxLength) characters += TakeCharacter(text);
    return characters;
}

/// Converts characters to UTF-8. If `withLineFeeds` is false, replaces line feeds with spaces.
std::string TextOf(std::u32string_view characters, bool withLineFeeds = true) {
    std::string text;
    for (const char32_t c : characters) AppendCharacter(text, c == U'\n' && !withLineFeeds ? U' ' : c);
    return text;
}

/// Returns the maximum length of a text in UTF-16 units. A character limit of 0 means that there is none.
int MaxUtf16Length(int characterLimit) {
    return characterLimit > 0 ? std::min(characterLimit, InputField::kMaxLength) : InputField::kMaxLength;
}

}  // namespace

void InputField::SetText(std::string_view text) {
    if (Store(CharactersOf(text))) onValueChanged.Invoke(std::string(mText));
}

void InputField::SetTextWithoutNotify(std::string_view text) {
    Store(CharactersOf(text));
}

bool InputField::Store(std::u32string characters) {
    int length = Utf16Length(characters);
    while (length > MaxUtf16Length(mCharacterLimit)) {
        length -= Utf16Length(characters.back());
        characters.pop_back();
    }

    std::string text = TextOf(characters);
    const bool changed = text != mText;
    mText = std::move(text);
    mCharacters = std::move(characters);
    // The text may be shorter now. This limits the selection to it, and updates the label.
    SetSelection(mAnchor, mCaret);
    return changed;
}

void InputField::SetCharacterLimit(int limit) {
    mCharacterLimit = limit;
    SetText(mText);
}

void InputField::SetTextComponent(Label* label) {
    if (mTextComponent) mTextComponent->SetEditMarks(std::nullopt);
    mTextComponent = label;
    Show();
}

void InputField::SetPlaceholder(Graphic* placeholder) {
    mPlaceholder = placeholder;
    Show();
}

void InputField::SetTextViewport(RectTransform* viewport) {
    mTextViewport = viewport;
    Show();
}

void InputField::SetSelection(size_t anchor, size_t caret) {
    mAnchor = std::min(anchor, mCharacters.size());
    mCaret = std::min(caret, mCharacters.size());
    mBlinkStart = Time::UnscaledNow();
    Show();
}

void InputField::Activate() {
    if (mEditing || !IsInteractable()) return;
    mEditing = true;
    Keyboard::SetTextReceiver(this);
    SetSelection(SIZE_MAX, SIZE_MAX);
    Select();
}

void InputField::Deactivate() {
    if (!std::exchange(mEditing, false)) return;
    if (Keyboard::TextReceiver() == this) Keyboard::SetTextReceiver(nullptr);
    Show();
    onEndEdit.Invoke(std::string(mText));
}

void InputField::OnFieldsWritten() {
    Selectable::OnFieldsWritten();
    SetTextWithoutNotify(mText);
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    SetTextWithoutNotify(mText);
    // Update the shown text again in `LateUpdate`, because the label may not have its final size yet.
    mLabelIsCurrent = false;
}

void InputField::OnDisable() {
    Selectable::OnDisable();
    Deactivate();
}

void InputField::OnSelect(PointerEventData& data) {
    Selectable::OnSelect(data);
    Activate();
}

void InputField::OnDeselect(PointerEventData& data) {
    Selectable::OnDeselect(data);
    Deactivate();
}

void InputField::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    if (!ReactsTo(data)) return;
    Activate();
    const size_t caret = CaretAt(data);
    SetSelection(caret, caret);
}

void InputField::OnDrag(PointerEventData& data) {
    if (mEditing && ReactsTo(data)) SetSelection(mAnchor, CaretAt(data));
}

void InputField::OnUpdateSelected(PointerEventData&) {
    if (!IsInteractable()) Deactivate();
    for (const KeyStroke& stroke : Keyboard::Strokes()) {
        if (!mEditing || !Alive()) return;
        Handle(stroke);
    }
}

void InputField::LateUpdate() {
    if (!mLabelIsCurrent) Show();
    else if (mEditing) ShowMarks();
    if (mEditing) ReportCaretArea();
}

// Handles a key press while the field is being edited: a typed character, or a key that edits, selects or moves.
void InputField::Handle(const KeyStroke& stroke) {
    if (stroke.character) return Type(stroke.character);
    onKeyDown.Invoke(stroke.key);
    if (!mEditing || !Alive()) return;
    switch (stroke.key) {
        case KeyCode::Backspace: return EraseSelectionOrTo(PositionBeforeCaret());
        case KeyCode::Delete: return EraseSelectionOrTo(std::min(mCaret + 1, mCharacters.size()));
        case KeyCode::Escape: return Deactivate();
        case KeyCode::Return:
        case KeyCode::KeypadEnter:
            if (mMultiLine) return Type(U'\n');
            Deactivate();
            // In some fields, the player can continue to type, unless a listener of `onEndEdit` has selected something
            // else.
            if (mKeepsFocus && Alive() && PointerInput::Selected() == &Object()) Activate();
            return;
        case KeyCode::A:
            if (stroke.control) SetSelection(0, /*caret=*/SIZE_MAX);  // Select everything.
            return;
        case KeyCode::Left:
        case KeyCode::Right:
        case KeyCode::Up:
        case KeyCode::Down:
        case KeyCode::Home:
        case KeyCode::End: {
            const size_t caret = CaretAfter(stroke.key, stroke.shift);
            // Shift extends the selection, which is between the anchor and the caret.
            return SetSelection(stroke.shift ? mAnchor : caret, caret);
        }
        default: return;
    }
}

void InputField::Type(char32_t character) {
    const bool isControl = character < U' ' || character == 0x7F;
    if (isControl && !(character == U'\n' && mMultiLine)) return;

    // Each check receives the text, the position of the new character in UTF-16 units, and the character. It returns
    // the character to insert, or 0 to reject it.
    constexpr char32_t kRejected = 0;
    std::erase_if(mChecks, [](const Check& check) { return !check.Alive(); });
    for (size_t i = 0; i < mChecks.size() && character != kRejected; ++i) {
        const int index = Utf16Length(std::u32string_view(mCharacters).substr(0, std::min(mCaret, mAnchor)));
        // If an earlier check has destroyed the owner of this one, `CallOr` returns its first argument.
        character = mChecks[i].CallOr(character, mText, index, character);
    }
    if (character == kRejected || !Alive()) return;

    // The character replaces the selection, if there is one.
    const size_t from = std::min(mCaret, mAnchor), to = std::max(mCaret, mAnchor);
    const std::u32string_view all = mCharacters, selected = all.substr(from, to - from), typed(&character, 1);
    const int newLength = Utf16Length(all) - Utf16Length(selected) + Utf16Length(typed);
    if (newLength > MaxUtf16Length(mCharacterLimit)) return;
    Replace(from, to, typed);
}

void InputField::EraseSelectionOrTo(size_t position) {
    const bool hasSelection = mAnchor != mCaret;
    const size_t other = hasSelection ? mAnchor : position;
    Replace(std::min(mCaret, other), std::max(mCaret, other), {});
}

void InputField::Replace(size_t from, size_t to, std::u32string_view characters) {
    mAnchor = mCaret = from + characters.size();
    if (Store(std::u32string(mCharacters).replace(from, to - from, characters))) {
        onValueChanged.Invoke(std::string(mText));
    }
}

size_t InputField::CaretAfter(KeyCode key, bool selecting) const {
    // If there is a selection, the left and right arrows move the caret to its ends, and thereby end the selection.
    const bool endsSelection = !selecting && mAnchor != mCaret;
    if (key == KeyCode::Left) return endsSelection ? std::min(mAnchor, mCaret) : PositionBeforeCaret();
    if (key == KeyCode::Right) return endsSelection ? std::max(mAnchor, mCaret) : mCaret + 1;

    if (mMultiLine && mTextComponent) return CaretAfterInLines(key);
    // In a single line, the other keys move the caret to the start or end of the text.
    return key == KeyCode::Up || key == KeyCode::Home ? 0 : mCharacters.size();
}

size_t InputField::CaretAfterInLines(KeyCode key) const {
    const TextLayout& all = LayOutWholeText();
    const TextLine* line = &all.LineOfCaret(mCaret);
    const bool isFirst = line == &all.Lines().front(), isLast = line == &all.Lines().back();

    if (key == KeyCode::Home) return line->first;
    // The position after a line's last character belongs to the next line.
    if (key == KeyCode::End) return isLast ? line->end : line->end - 1;

    if (key == KeyCode::Up && isFirst) return 0;
    if (key == KeyCode::Down && isLast) return mCharacters.size();
    // Move to the character directly above or below the caret.
    const TextLine* target = key == KeyCode::Up ? line - 1 : line + 1;
    return all.CaretNearest({all.CaretPosition(mCaret).x, target->origin.y});
}

size_t InputField::CaretAt(const PointerEventData& data) const {
    if (!mTextComponent) return mCaret;
    const RectTransform& rect = mTextComponent->Rectangle();
    const std::optional<Vector2> point = rect.ScreenToLocalPoint(data.position, data.pressCamera.Get());
    if (!point) return mCaret;
    const size_t caret = mFirstShown + mTextComponent->Layout().CaretNearest(*point);
    // Dragging beyond either end of the field scrolls the text.
    if (!data.dragging || mMultiLine) return caret;
    if (point->x < rect.GetRect().x) return caret > 0 ? caret - 1 : 0;
    if (point->x > rect.GetRect().XMax()) return caret + 1;
    return caret;
}

const TextLayout& InputField::LayOutWholeText() const {
    TextSettings settings = mTextComponent->Settings();
    settings.overflow = TextOverflow::Overflow;
    TextLayout& layout = TextLayout::Scratch();
    layout.Build(TextOf(mCharacters, /*withLineFeeds=*/mMultiLine), settings);
    return layout;
}

void InputField::Show() {
    if (mPlaceholder) mPlaceholder->SetEnabled(mText.empty());
    mLabelIsCurrent = true;
    if (!mTextComponent) return;
    mTextComponent->SetRichText(false);
    mTextComponent->SetWrap(mMultiLine);

    // The label only contains the part of the text that fits. To find this part, lay out the whole text.
    const TextLayout& all = LayOutWholeText();
    // Text is visible in the whole viewport, which may be larger or smaller than the label.
    Vector2 visibleSize = all.Settings().box.Size();
    if (mTextViewport) visibleSize += mTextViewport->Size() - mTextComponent->Rectangle().Size();

    // While the field isn't being edited, show the start of its text.
    const size_t caret = mEditing ? mCaret : 0;
    mFirstShown = std::min(mFirstShown, caret);
    // Both functions change `mFirstShown`, so don't read it in the same expression.
    const size_t shownEnd =
        mMultiLine ? ScrollLinesToCaret(all, caret, visibleSize.y) : ScrollLineToCaret(all, caret, visibleSize.x);
    mShownCount = shownEnd - mFirstShown;
    const auto shown = std::u32string_view(mCharacters).substr(mFirstShown, mShownCount);
    mTextComponent->SetText(TextOf(shown, /*withLineFeeds=*/mMultiLine));
    ShowMarks();
}

size_t InputField::ScrollLineToCaret(const TextLayout& all, size_t caret, float width) {
    const auto fits = [&](size_t from, size_t to) {
        return width <= 0 || all.CaretPosition(to).x - all.CaretPosition(from).x <= width;
    };
    // Hide characters at the start until the caret is visible. If there is room after the end of the text, fill it by
    // showing more at the start.
    while (mFirstShown < caret && !fits(mFirstShown, caret)) ++mFirstShown;
    while (mFirstShown > 0 && fits(mFirstShown - 1, mCharacters.size())) --mFirstShown;

    size_t end = caret;
    while (end < mCharacters.size() && fits(mFirstShown, end + 1)) ++end;
    return end;
}

size_t InputField::ScrollLinesToCaret(const TextLayout& all, size_t caret, float height) {
    // Returns whether there is room for all lines from `top` to `bottom`. The y axis points up.
    const auto fit = [&](const TextLine* top, const TextLine* bottom) {
        return height <= 0 || top->origin.y + top->ascent - bottom->origin.y + bottom->descent <= height;
    };
    const TextLine *firstLine = &all.Lines().front(), *lastLine = &all.Lines().back();

    // Scroll down until the caret's line is visible. If there is room after the end of the text, scroll up again.
    const TextLine *top = &all.LineOfCaret(mFirstShown), *bottom = &all.LineOfCaret(caret);
    while (top < bottom && !fit(top, bottom)) ++top;
    while (top > firstLine && fit(top - 1, lastLine)) --top;

    // Show as many lines after the caret's as fit.
    while (bottom < lastLine && fit(top, bottom + 1)) ++bottom;
    mFirstShown = top->first;

    // Leave out a line feed at the end. The label would show an empty line after it, for which there is no room.
    const bool endsWithLineFeed = bottom < lastLine && mCharacters[bottom->end - 1] == U'\n';
    return endsWithLineFeed ? bottom->end - 1 : bottom->end;
}

// Shows the selection, and the caret while its blinking makes it visible. Both disappear when editing ends.
void InputField::ShowMarks() {
    if (!mTextComponent) return;
    if (!mEditing) return mTextComponent->SetEditMarks(std::nullopt);
    const double blinkTime = std::fmod(Time::UnscaledNow() - mBlinkStart, kBlinkSeconds);
    mTextComponent->SetEditMarks(Label::EditMarks{.caret = ToShownIndex(mCaret),
                                                  .anchor = ToShownIndex(mAnchor),
                                                  .caretVisible = blinkTime < kBlinkSeconds / 2,
                                                  .selection = mSelectionColor});
}

void InputField::ReportCaretArea() const {
    const Canvas* canvas = mTextComponent ? mTextComponent->GetCanvas() : nullptr;
    if (!canvas) return;
    const TextLayout& layout = mTextComponent->Layout();
    const size_t caret = ToShownIndex(mCaret);
    const TextLine& line = layout.LineOfCaret(caret);
    const auto toScreen = [&](float y) {
        const Vector3 local{layout.CaretPosition(caret).x, y, 0};
        return RectTransform::WorldToScreenPoint(mTextComponent->GetTransform().TransformPoint(local),
                                                 canvas->EventCamera());
    };
    Keyboard::SetCaretArea(Rect::MinMax(toScreen(line.origin.y - line.descent), toScreen(line.origin.y + line.ascent)));
}

REGISTER_COMPONENT(InputField)

}  // namespace Quillory
