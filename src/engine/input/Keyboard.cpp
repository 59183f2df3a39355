#include "engine/input/Keyboard.h"

#include <bitset>

#include "engine/base/Runtime.h"
#include "engine/base/Utf8.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

using Keys = std::bitset<static_cast<size_t>(KeyCode::Count)>;

/// A key that was pressed or released, or a character that was typed.
struct KeyEvent {
    /// `None` if a character was typed.
    KeyCode key;
    /// False for a released key, and for a character.
    bool pressed;
    /// The typed character; 0 for a key.
    char32_t typed = 0;
};

void BeginFrame();

struct KeyboardState {
    KeyboardState() { FrameLoop::Add(FrameStage::Input, Delegate<void()>(&BeginFrame)); }

    std::vector<KeyEvent> events;
    Keys down, wentDown, wentUp;
    std::vector<KeyStroke> strokes;
    Ref<const Tracked> receiver;
    Rect caretArea;
};

KeyboardState& State() {
    return Runtime::State<KeyboardState>();
}

/// Applies the events that were reported since the last frame.
void BeginFrame() {
    KeyboardState& state = State();
    state.wentDown.reset();
    state.wentUp.reset();
    state.strokes.clear();
    for (const KeyEvent& event : std::exchange(state.events, {})) {
        // Typing "a" reports two events, and becomes two strokes: one for the key, and one for the character.
        const bool isCharacter = event.typed != 0;
        const bool isStroke = event.pressed || isCharacter;
        if (isStroke) {
            const bool shift = Keyboard::IsDown(KeyCode::LeftShift) || Keyboard::IsDown(KeyCode::RightShift);
            const bool control = Keyboard::IsDown(KeyCode::LeftControl) || Keyboard::IsDown(KeyCode::RightControl);
            state.strokes.push_back({.key = event.key, .character = event.typed, .shift = shift, .control = control});
        }
        // The rest is only about keys that go down or up.
        if (isCharacter) continue;

        // The system repeats the press of a held key. Such a repeat is a stroke, but the key doesn't go down again.
        const auto key = static_cast<size_t>(event.key);
        const bool hasChanged = state.down[key] != event.pressed;
        if (hasChanged && event.pressed) state.wentDown.set(key);
        if (hasChanged && !event.pressed) state.wentUp.set(key);
        state.down[key] = event.pressed;
    }
}

/// Stores an event for the next frame. Ignores keys that aren't in `KeyCode`.
void Report(KeyCode key, bool pressed) {
    if (key > KeyCode::None && key < KeyCode::Count) State().events.push_back({key, pressed});
}

bool Has(const Keys& keys, KeyCode key) {
    return key > KeyCode::None && key < KeyCode::Count && keys[static_cast<size_t>(key)];
}

}  // namespace

bool Keyboard::IsDown(KeyCode key) {
    return Has(State().down, key);
}

bool Keyboard::WentDown(KeyCode key) {
    return Has(State().wentDown, key);
}

bool Keyboard::WentUp(KeyCode key) {
    return Has(State().wentUp, key);
}

std::span<const KeyStroke> Keyboard::Strokes() {
    return State().strokes;
}

const Tracked* Keyboard::TextReceiver() {
    return State().receiver.Get();
}

void Keyboard::SetTextReceiver(const Tracked* receiver) {
    State().receiver = receiver;
}

const Rect& Keyboard::CaretArea() {
    return State().caretArea;
}

void Keyboard::SetCaretArea(const Rect& area) {
    State().caretArea = area;
}

void Keyboard::Type(std::string_view text) {
    while (!text.empty()) {
        const char32_t typed = TakeCharacter(text);
        if (typed != 0) State().events.push_back({.key = KeyCode::None, .pressed = false, .typed = typed});
    }
}

void Keyboard::Press(KeyCode key) {
    Report(key, /*pressed=*/true);
}

void Keyboard::Release(KeyCode key) {
    Report(key, /*pressed=*/false);
}

}  // namespace Quillory
