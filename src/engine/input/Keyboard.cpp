#include "engine/input/Keyboard.h"

#include <bitset>

#include "engine/base/Runtime.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

using Keys = std::bitset<static_cast<size_t>(KeyCode::Count)>;

struct KeyEvent {
    KeyCode key;
    bool pressed;
};

void BeginFrame();

struct KeyboardState {
    KeyboardState() { FrameLoop::Add(FrameStage::Input, Delegate<void()>(&BeginFrame)); }

    std::vector<KeyEvent> events;
    Keys down, wentDown, wentUp;
};

KeyboardState& State() {
    return Runtime::State<KeyboardState>();
}

void BeginFrame() {
    KeyboardState& state = State();
    state.wentDown.reset();
    state.wentUp.reset();
    for (const KeyEvent& event : std::exchange(state.events, {})) {
        const auto key = static_cast<size_t>(event.key);
        // A held key reports presses again and again.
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

void Keyboard::Press(KeyCode key) {
    Report(key, true);
}

void Keyboard::Release(KeyCode key) {
    Report(key, false);
}

}  // namespace Quillory
