#include "battle/weapons/WeaponZoomComponent.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/events/WeaponEvents.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

bool HasZoomAction(const GameEntity& actor) {
    return actor.weaponZoomComponent() && actor.weaponZoomComponent()->GetZoomActionID() > 0;
}

void WeaponZoomComponent::SetIsZooming(bool value) {
    if (value == isZooming) return;
    const Ref self(this);
    RaiseEvent(ZoomChangeEvent{.actor = GetEntity(), .isZooming = value});
    if (self) isZooming = value;
}

void WeaponZoomComponent::ZoomIn() {
    if (isZooming) return;
    if (auto* actions = GetEntity()->actionV2Component()) actions->Add(zoomActionID).isInterrupt = false;
    SetIsZooming(true);
}

void WeaponZoomComponent::ZoomOut() {
    if (zoomActionID <= 0 || !isZooming) return;
    if (auto* actions = GetEntity()->actionV2Component()) actions->Add(cancelZoomActionID);
    SetIsZooming(false);
}

REGISTER_ENTITY_COMPONENT(WeaponZoomComponent)

}  // namespace Quillory
