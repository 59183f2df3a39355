#include "battle/actors/state/StateComponent.h"

#include "actions/runner/InterruptComponent.h"
#include "battle/events/ActorEvents.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

/// Raises a `PlayerStateChangeEvent`. Returns false if a listener has destroyed the actor.
bool RaiseStateChange(StateComponent& state, State states, bool added) {
    const Ref<StateComponent> alive = &state;
    RaiseEvent(PlayerStateChangeEvent{.actor = state.GetEntity(), .state = states, .isAdded = added});
    return static_cast<bool>(alive);
}

}  // namespace

void StateComponent::AddState(State states) {
    if (!HaveState(states) && !RaiseStateChange(*this, states, true)) return;
    mCurrentState |= static_cast<uint32_t>(states);
}

void StateComponent::RemoveState(State states) {
    if (!HaveState(states)) return;
    auto* interrupts = GetEntity()->interruptComponent();
    if (interrupts && states == State::Charge) interrupts->AddHitStatus(PbProtocol::EPhysicsHitType_ChargeInterrupt);
    if (RaiseStateChange(*this, states, false)) mCurrentState &= ~static_cast<uint32_t>(states);
}

void StateComponent::SetNewState(int32_t status) {
    const bool isDying = status == PbProtocol::EActorStatus_Dead;
    // The actor is dead already, so ignore the message. But if its revival is waiting for the next step, this is a new
    // death.
    if (isDying && HaveState(State::Dead) && mNewState != PbProtocol::EActorStatus_Normal) return;
    mNewState = status;
    if (isDying) AddState(State::Dead);
}

bool GameEntity::CanbeHurt() const {
    const auto* state = stateComponent();
    return HasComponent<TagCanBeHurtComponent>() && !(state && state->HaveState(State::Dead));
}

REGISTER_ENTITY_COMPONENT(StateComponent)

}  // namespace Quillory
