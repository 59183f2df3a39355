#include "engine/input/Mouse.h"

#include "engine/base/Runtime.h"
#include "engine/input/Touches.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

constexpr int32_t kMouseFinger = 0;

/// The state of the mouse in one frame.
struct MouseFrame {
    Vector2 position, delta;
    float wheel = 0;
    /// Bit masks with one bit per button.
    unsigned down = 0, wentDown = 0, wentUp = 0;
};

struct MouseState : Tracked {
    MouseState() { FrameLoop::Add(FrameStage::Input, Bind<&MouseState::BeginFrame>(this)); }
    static MouseState& Get() { return Runtime::State<MouseState>(); }

    void BeginFrame() {
        now = next;
        // Only the position and the held buttons continue.
        next = {.position = now.position, .down = now.down};
    }

    /// What the game sees in this frame, and what was reported since it began.
    MouseFrame now, next;
    bool captured = false;
    bool isFinger = false;
};

unsigned BitOf(MouseButton button) {
    return button >= MouseButton::Left && button <= MouseButton::Middle ? 1u << static_cast<int>(button) : 0;
}

}  // namespace

Vector2 Mouse::Position() {
    return MouseState::Get().now.position;
}

Vector2 Mouse::Delta() {
    return MouseState::Get().now.delta;
}

float Mouse::Wheel() {
    return MouseState::Get().now.wheel;
}

bool Mouse::IsDown(MouseButton button) {
    return MouseState::Get().now.down & BitOf(button);
}

bool Mouse::WentDown(MouseButton button) {
    return MouseState::Get().now.wentDown & BitOf(button);
}

bool Mouse::WentUp(MouseButton button) {
    return MouseState::Get().now.wentUp & BitOf(button);
}

bool Mouse::Captured() {
    return MouseState::Get().captured;
}

void Mouse::SetCaptured(bool captured) {
    MouseState& state = MouseState::Get();
    state.captured = captured;
    if (captured && std::exchange(state.isFinger, false)) Touches::Cancel(kMouseFinger);
}

void Mouse::MoveTo(Vector2 position) {
    MouseState& state = MouseState::Get();
    state.next.delta += position - state.next.position;
    if (!state.captured) state.next.position = position;
    if (state.isFinger) Touches::Move(kMouseFinger, position);
}

void Mouse::MoveBy(Vector2 delta) {
    MoveTo(MouseState::Get().next.position + delta);
}

void Mouse::Press(MouseButton button) {
    MouseState& state = MouseState::Get();
    if (state.next.down & BitOf(button)) return;
    state.next.down |= BitOf(button);
    state.next.wentDown |= BitOf(button);
    if (button != MouseButton::Left || state.captured) return;
    state.isFinger = true;
    Touches::Press(kMouseFinger, state.next.position);
}

void Mouse::Release(MouseButton button) {
    MouseState& state = MouseState::Get();
    state.next.wentUp |= state.next.down & BitOf(button);
    state.next.down &= ~BitOf(button);
    if (button == MouseButton::Left && std::exchange(state.isFinger, false)) Touches::Release(kMouseFinger);
}

void Mouse::Scroll(float notches) {
    MouseState::Get().next.wheel += notches;
}

}  // namespace Quillory
