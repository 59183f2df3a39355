#include "engine/input/Keyboard.h"

#include <bitset>

#include "engine/base/Runtime.h"
#include "engine/base/Utf8.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

using Keys = std::bitset<static_cast<size_t>(KeyCode::Count)>;

struct KeyEvent {
    KeyCode key;
    bool pressed;
    char32_t typed = 0;
};

void BeginFrame();

struct KeyboardState {
    KeyboardState() { FrameLoop::Add(FrameStage::Input, Delegate<void()>(&BeginFrame)); }

    std::vector<KeyEvent> events;
    Keys down, wentDown, wentUp;
    std::vector<KeyStroke> strokes;
    Ref<const Tracked> receiver;
};

KeyboardState& State() {
    return Runtime::State<KeyboardState>();
}

void BeginFrame() {
    KeyboardState& state = State();
    state.wentDown.reset();
    state.wentUp.reset();
    state.strokes.clear();
    for (const KeyEvent& event : std::exchange(state.events, {})) {
        if (event.pressed) {
            state.strokes.push_back(
                {event.key, event.typed, Keyboard::IsDown(KeyCode::LeftShift) || Keyboard::IsDown(KeyCode::RightShift),
                 Keyboard::IsDown(KeyCode::LeftControl) || Keyboard::IsDown(KeyCode::RightControl)});
        }
        if (event.typed) continue;
        const auto key = static_cast<size_t>(event.key);
        // Ignore repeated presses of a held key.
        if (state.down[key] != event.pressed) (event.pressed ? state.wentDown : state.wentUp).set(key);
        state.down[key] = event.pressed;
    }
}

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

void Keyboard::Type(std::string_view text) {
    while (!text.empty()) {
        if (const char32_t typed = TakeCharacter(text)) State().events.push_back({KeyCode::None, true, typed});
    }
}

void Keyboard::Press(KeyCode key) {
    Report(key, true);
}

void Keyboard::Release(KeyCode key) {
    Report(key, false);
}

}  // namespace Quillory
