#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/TriggerType.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "engine/base/Debug.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// Records in the `GrenadeComponent` what the grenade has hit. Attached to the grenade's model.
class OnGrenadeTrigger final : public Component, public CollisionListener {
    void OnCollisionEnter(const Collision& collision) override {
        // Look the component up each time, because models are reused for other grenades.
        const GameEntity* self = EntityOnObject(Object());
        GrenadeComponent* grenade = self ? self->grenade() : nullptr;
        if (!grenade) return Debug::LogError("error: grenade selfEntity is null");
        grenade->firstCrash = true;

        // This only finds enemies that this client controls, that is, bots. `GrenadeSystem` looks for all enemies in
        // the grenade's way.
        const GameEntity* hit = PlayerOfThisClient(collision.other);
        if (hit && IsRoleActor(*hit) && hit->actorDataComponent()->IsEnemy) grenade->playerCrash = true;
    }
};

REGISTER_COMPONENT(OnGrenadeTrigger)

}  // namespace Quillory
