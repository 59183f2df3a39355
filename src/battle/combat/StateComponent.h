#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// What an actor is or does on this client; several at once.
enum class State : uint32_t {
    None = 1,
    Stand = 2,
    Walk = 4,
    Run = 8,
    Attack = 16,
    OnGrounded = 32,
    Dead = 64,
    Hide = 128,
    Immune = 256,
    Shift = 512,
    Glating = 1024,
    FootBall = 2048,
    Jump = 4096,
    CowBoy = 8192,
    XRay = 16384,
    CowBoyPre = 32768,
    Fly = 65536,
    SubController = 131072,
    ShakeBack = 262144,
    Follow = 524288,
    BattleRoyaleLand = 1048576,
    Charge = 2097152,
    Invisible = 4194304,
};

constexpr State operator|(State a, State b) {
    return static_cast<State>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

/// The states of an actor that can live and die.
class StateComponent final : public IComponent {
public:
    /// Whether the actor is in any of these states.
    bool HaveState(State states) const { return (mCurrentState & static_cast<uint32_t>(states)) != 0; }
    void AddState(State states) { mCurrentState |= static_cast<uint32_t>(states); }
    void RemoveState(State states) { mCurrentState &= ~static_cast<uint32_t>(states); }

private:
    uint32_t mCurrentState = static_cast<uint32_t>(State::None);
};

}  // namespace Quillory
