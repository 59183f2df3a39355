/*
 * Ties a view to one entity at a time and offers derived views helpers based on that owner.
 * TrySetOwner and ClearOwner keep the entity, its index and isActive in step.
 */
#include "battle/actors/views/EntityView.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/views/ActorSounds.h"
#include "engine/time/Time.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

bool EntityView::TrySetOwner(GameEntity* entity) {
    // A pooled view may still hold its previous entity, which is released even if the new one is
    // then rejected.
    if (isActive) Uinit();
    if (!entity || entity->BeDestory()) return false;
    _owner = entity;
    _ownerIndex = entity->Index();
    isActive = true;
    return true;
}

void EntityView::ClearOwner() {
    _owner = nullptr;
    _ownerIndex = 0;
    isActive = false;
}

bool EntityView::OwnerIsOnGround() const {
    const auto* state = _owner ? _owner->stateComponent() : nullptr;
    return state && state->HaveState(State::OnGrounded);
}

bool EntityView::TryStartFootstepCooldown() {
    const FightGame* battle = GetFightGame();
    const double now = Time::RealtimeSinceStartup();
    // The initial dt of -1 lets the first footstep through. Refused calls leave dt unchanged, so
    // they don't prolong the wait.
    if (!_owner || !battle || battle->Pause() || now - dt < 0.1) return false;
    dt = now;
    return true;
}

void EntityView::PlaySound(int32_t musicId, bool other) const {
    PlayActorSound(musicId, GetTransform().Position(), other);
}

void EntityView::ShowPart(SceneObject* part, bool visible) {
    if (part) SetActiveByLocal(*part, visible);
}

void EntityView::OnDestroy() {
    if (isActive) Uinit();
}

}  // namespace Quillory
