#pragma once

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// States of an actor on this client. Can be combined.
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

/// An actor's states on this client, and the latest status received from the server.
class StateComponent final : public IComponent {
public:
    /// Returns whether the actor is in any of these states.
    bool HaveState(State states) const { return (mCurrentState & static_cast<uint32_t>(states)) != 0; }
    State GetState() const { return static_cast<State>(mCurrentState); }
    /// Adds states. If the actor is in none of them yet, raises a `PlayerStateChangeEvent` first.
    void AddState(State states);
    /// Removes states. If the actor is in any of them, raises a `PlayerStateChangeEvent` first.
    void RemoveState(State states);

    /// Returns the new status (`PbProtocol::EActorStatus`) that the next fixed step will handle, or 0 if there is none.
    int32_t GetNewState() const { return mNewState; }
    /// Sets a new status, which the next fixed step will handle. Usually, the server has sent it. If the actor dies,
    /// also adds `State::Dead` immediately. Ignores the death of an actor that is already dead, unless the next fixed
    /// step would revive it.
    void SetNewState(int32_t status);

private:
    int32_t mNewState = 0;
    uint32_t mCurrentState = static_cast<uint32_t>(State::None);
};

}  // namespace Quillory
