#include "engine/ui/widgets/InputField.h"

#include "engine/base/Utf8.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

namespace {

constexpr double kBlinkSeconds = 1;

int UnitsOf(std::u32string_view characters) {
    return int(characters.size() + std::ranges::count_if(characters, [](char32_t c) { return c > 0xFFFF; }));
}

std::u32string CharactersOf(std::string_view text) {
    std::u32string characters;
    while (!text.empty() && characters.size() < InputField::kMaxLength) characters += TakeCharacter(text);
    return characters;
}

std::string TextOf(std::u32string_view characters, bool withLineFeeds = true) {
    std::string text;
    for (const char32_t c : characters) AppendCharacter(text, c == U'\n' && !withLineFeeds ? U' ' : c);
    return text;
}

int RoomOf(int limit) {
    return limit > 0 ? std::min(limit, InputField::kMaxLength) : InputField::kMaxLength;
}

}  // namespace

void InputField::SetText(std::string_view text) {
    if (Store(CharactersOf(text))) onValueChanged.Invoke(std::string(mText));
}

void InputField::SetTextWithoutNotify(std::string_view text) {
    Store(CharactersOf(text));
}

bool InputField::Store(std::u32string characters) {
    for (int units = UnitsOf(characters); units > RoomOf(mCharacterLimit); characters.pop_back()) {
        units -= characters.back() > 0xFFFF ? 2 : 1;
    }
    std::string text = TextOf(characters);
    const bool changed = text != mText;
    mText = std::move(text);
    mCharacters = std::move(characters);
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
    mShownValid = false;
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
    if (!mShownValid) Show();
    else if (mEditing) ShowMarks();
}

void InputField::Handle(const KeyStroke& stroke) {
    if (stroke.character) return Type(stroke.character);
    onKeyDown.Invoke(stroke.key);
    if (!mEditing || !Alive()) return;
    switch (stroke.key) {
        case KeyCode::Backspace: return Erase(mCaret - (mCaret > 0));
        case KeyCode::Delete: return Erase(std::min(mCaret + 1, mCharacters.size()));
        case KeyCode::Escape: return Deactivate();
        case KeyCode::Return:
        case KeyCode::KeypadEnter:
            if (mMultiLine) return Type(U'\n');
            Deactivate();
            if (mKeepsFocus && Alive() && PointerInput::Selected() == &Object()) Activate();
            return;
        case KeyCode::A: return stroke.control ? SetSelection(0, SIZE_MAX) : void();
        case KeyCode::Left:
        case KeyCode::Right:
        case KeyCode::Up:
        case KeyCode::Down:
        case KeyCode::Home:
        case KeyCode::End: {
            const size_t caret = CaretAfter(stroke.key, stroke.shift);
            return SetSelection(stroke.shift ? mAnchor : caret, caret);
        }
        default: return;
    }
}

void InputField::Type(char32_t character) {
    const bool isControl = character < U' ' || character == 0x7F;
    if (isControl && !(character == U'\n' && mMultiLine)) return;
    std::erase_if(mChecks, [](const Check& check) { return !check.Alive(); });
    for (size_t i = 0; i < mChecks.size() && character; ++i) {
        const int index = UnitsOf(std::u32string_view(mCharacters).substr(0, std::min(mCaret, mAnchor)));
        character = mChecks[i].CallOr(character, mText, index, character);
    }
    if (!character || !Alive()) return;
    const size_t from = std::min(mCaret, mAnchor), to = std::max(mCaret, mAnchor);
    const std::u32string_view all = mCharacters, typed(&character, 1);
    if (UnitsOf(all) - UnitsOf(all.substr(from, to - from)) + UnitsOf(typed) > RoomOf(mCharacterLimit)) return;
    Replace(from, to, typed);
}

void InputField::Erase(size_t position) {
    const size_t other = mAnchor != mCaret ? mAnchor : position;
    Replace(std::min(mCaret, other), std::max(mCaret, other), {});
}

void InputField::Replace(size_t from, size_t to, std::u32string_view characters) {
    mAnchor = mCaret = from + characters.size();
    if (Store(std::u32string(mCharacters).replace(from, to - from, characters))) {
        onValueChanged.Invoke(std::string(mText));
    }
}

size_t InputField::CaretAfter(KeyCode key, bool selecting) const {
    const bool collapses = !selecting && mAnchor != mCaret;
    if (key == KeyCode::Left) return collapses ? std::min(mAnchor, mCaret) : mCaret - (mCaret > 0);
    if (key == KeyCode::Right) return collapses ? std::max(mAnchor, mCaret) : mCaret + 1;
    const bool back = key == KeyCode::Up || key == KeyCode::Home;
    if (!mMultiLine || !mTextComponent) return back ? 0 : mCharacters.size();
    const TextLayout& all = LayOutAll();
    const TextLine& line = all.LineOfCaret(mCaret);
    if (key == KeyCode::Home) return line.first;
    if (key == KeyCode::End) return &line == &all.Lines().back() ? line.end : line.end - 1;
    if (&line == (back ? &all.Lines().front() : &all.Lines().back())) return back ? 0 : mCharacters.size();
    return all.CaretNearest({all.CaretPosition(mCaret).x, (&line)[back ? -1 : 1].origin.y});
}

size_t InputField::CaretAt(const PointerEventData& data) const {
    if (!mTextComponent) return mCaret;
    const RectTransform& rect = mTextComponent->Rectangle();
    const std::optional<Vector2> point = rect.ScreenToLocalPoint(data.position, data.pressCamera.Get());
    if (!point) return mCaret;
    const size_t caret = mFirstShown + mTextComponent->Layout().CaretNearest(*point);
    // Dragging beyond either end of the field scrolls the text.
    if (!data.dragging || mMultiLine) return caret;
    if (point->x < rect.GetRect().x) return caret - (caret > 0);
    return caret + (point->x > rect.GetRect().XMax());
}

const TextLayout& InputField::LayOutAll() const {
    TextSettings settings = mTextComponent->Settings();
    settings.overflow = TextOverflow::Overflow;
    TextLayout& layout = TextLayout::Scratch();
    layout.Build(TextOf(mCharacters, mMultiLine), settings);
    return layout;
}

void InputField::Show() {
    if (mPlaceholder) mPlaceholder->SetEnabled(mText.empty());
    mShownValid = true;
    if (!mTextComponent) return;
    mTextComponent->SetRichText(false);
    mTextComponent->SetWrap(mMultiLine);
    const TextLayout& all = LayOutAll();
    Vector2 room = all.Settings().box.Size();
    if (mTextViewport) room += mTextViewport->Size() - mTextComponent->Rectangle().Size();
    // While the field isn't being edited, show the start of its text.
    const size_t caret = mEditing ? mCaret : 0;
    mFirstShown = std::min(mFirstShown, caret);
    mShownCount = (mMultiLine ? ScrollDown(all, caret, room.y) : ScrollAlong(all, caret, room.x)) - mFirstShown;
    mTextComponent->SetText(TextOf(std::u32string_view(mCharacters).substr(mFirstShown, mShownCount), mMultiLine));
    ShowMarks();
}

size_t InputField::ScrollAlong(const TextLayout& all, size_t caret, float width) {
    const auto fits = [&](size_t from, size_t to) {
        return width <= 0 || all.CaretPosition(to).x - all.CaretPosition(from).x <= width;
    };
    while (mFirstShown < caret && !fits(mFirstShown, caret)) ++mFirstShown;
    while (mFirstShown > 0 && fits(mFirstShown - 1, mCharacters.size())) --mFirstShown;
    size_t end = caret;
    while (end < mCharacters.size() && fits(mFirstShown, end + 1)) ++end;
    return end;
}

size_t InputField::ScrollDown(const TextLayout& all, size_t caret, float height) {
    const auto fits = [&](const TextLine* from, const TextLine* to) {
        return height <= 0 || from->origin.y + from->ascent - to->origin.y + to->descent <= height;
    };
    const TextLine *first = &all.LineOfCaret(mFirstShown), *last = &all.LineOfCaret(caret);
    while (first < last && !fits(first, last)) ++first;
    while (first > &all.Lines().front() && fits(first - 1, &all.Lines().back())) --first;
    while (last < &all.Lines().back() && fits(first, last + 1)) ++last;
    mFirstShown = first->first;
    const bool beginsAnother = last < &all.Lines().back() && mCharacters[last->end - 1] == U'\n';
    return last->end - beginsAnother;
}

void InputField::ShowMarks() {
    if (!mTextComponent) return;
    if (!mEditing) return mTextComponent->SetEditMarks(std::nullopt);
    const auto toShownIndex = [&](size_t at) {
        return std::clamp(at, mFirstShown, mFirstShown + mShownCount) - mFirstShown;
    };
    const bool lit = std::fmod(Time::UnscaledNow() - mBlinkStart, kBlinkSeconds) < kBlinkSeconds / 2;
    mTextComponent->SetEditMarks(Label::EditMarks{toShownIndex(mCaret), toShownIndex(mAnchor), lit, mSelectionColor});
}

REGISTER_COMPONENT(InputField)

}  // namespace Quillory
