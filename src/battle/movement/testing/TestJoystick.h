#pragma once

#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "engine/application/Screen.h"
#include "engine/base/Delegate.h"
#include "engine/input/Touches.h"

namespace Quillory {

/// Simulates a thumb on the joystick.
class TestJoystick {
public:
    explicit TestJoystick(Delegate<void()> runFrame) : mRunFrame(std::move(runFrame)) {}

    /// Pushes the stick in this direction (x is right, y is forward), and holds it there until `Release`.
    void Push(Vector2 direction) {
        const float scale = static_cast<float>(Screen::Height()) / 1080;
        const Vector2 middle = Vector2{270, 250} * scale;
        if (!Touches::Find(kThumb)) {
            Touches::Press(kThumb, middle);
            mRunFrame();
        }
        Touches::Move(kThumb, middle + direction * 80);
        mRunFrame();
    }
    void Release() {
        Touches::Release(kThumb);
        mRunFrame();
        mRunFrame();
    }

    /// Makes the player jump like the game's jump action does. Works in both sync modes (see docs/movement.md).
    static void Jump(const GameEntity& player, float speed) {
        auto* next = player.inputStateComponent();
        if (!next) return player.velocityComponent()->SetAdd_velocity({0, speed, 0});
        next->ActiveActionID = PbProtocol::ESAT_Jump;
        next->PendingAddVel = {0, speed, 0};
    }

private:
    static constexpr int32_t kThumb = 0;
    Delegate<void()> mRunFrame;
};

}  // namespace Quillory
