#include "actions/runner/ActionRequests.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/match/TriggerType.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// Runs an action on the local player and on this client's bots while they are inside the trigger. Attached to the
/// model of an entity.
class OnTriggerAction final : public Component, public TriggerListener {
public:
    FIELDS(OnTriggerAction, triggerType, actionID, IsRemove, IsCowHat)

private:
    void OnTriggerEnter(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerEnter");
        const EntityRef actor = FindAffectedActor(other);
        if (!actor || !IsLivingActor(*actor) || !IsReadyItem(EntityOnObject(Object()))) return;
        // Interrupting the actor's actions may destroy the actor or this trigger, so copy what is needed later.
        const int32_t action = actionID;
        const bool stopsOtherActions = IsCowHat;
        if (stopsOtherActions) ForceInterrupt(*actor);
        if (actor && actor->actionV2Component() && action > 0) actor->actionV2Component()->Add(action);
    }

    void OnTriggerExit(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerExit");
        GameEntity* actor = FindAffectedActor(other);
        if (actor && IsRemove && actionID > 0) addActionRemoveCommand(*actor, actionID);
    }

    GameEntity* FindAffectedActor(const Collider& other) const {
        GameEntity* actor = PlayerOfThisClient(other);
        return actor && !Ignores(triggerType, *actor) && IsRoleActor(*actor) ? actor : nullptr;
    }

    TriggerType triggerType = TriggerType::All;
    int32_t actionID = 0;
    /// Whether the action stops when the actor leaves the trigger.
    bool IsRemove = true;
    /// Whether the actor's interruptible actions are stopped before `actionID` starts. Despite the name, this works for
    /// any item.
    bool IsCowHat = false;
};

/// Runs an action on all actors that this client controls while they are inside the trigger. Attached to a scene object
/// that doesn't belong to an entity.
class OnTriggerActionLocal final : public Component, public TriggerListener {
public:
    FIELDS(OnTriggerActionLocal, triggerType, index, actionID, IsRemove, HideOnTrigger)

private:
    /// Starts the action on the actor that has entered. If `index` is set, the entity with this index is its target.
    void OnTriggerEnter(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerEnter");
        const GameEntity* actor = FindAffectedActor(other);
        if (!actor || !IsLivingActor(*actor)) return;
        if (IsRoleActor(*actor) && actor->actionV2Component()) {
            ActionRequestData& request = actor->actionV2Component()->Add(actionID).actionRequestData;
            const bool hasTarget = index != 0;
            if (hasTarget) {
                request.dataMask = ActionMask::Targets;
                request.actionData.targetDatas.push_back({index});
            }
        }
        if (HideOnTrigger && actor->isLocalPlayer()) Object().SetActive(false);
    }

    void OnTriggerExit(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerExit");
        GameEntity* actor = FindAffectedActor(other);
        if (actor && IsRemove && IsRoleActor(*actor)) addActionRemoveCommand(*actor, actionID);
    }

    GameEntity* FindAffectedActor(const Collider& other) const {
        GameEntity* actor = EntityOnObject(other.Object());
        return actor && IsControlledHere(*actor) && !Ignores(triggerType, *actor) ? actor : nullptr;
    }

    TriggerType triggerType = TriggerType::All;
    /// Index of the entity that is the target of the action, or 0.
    int32_t index = 0;
    int32_t actionID = 0;
    bool IsRemove = true;
    /// Whether the object disappears when the local player touches it.
    bool HideOnTrigger = false;
};

REGISTER_COMPONENT(OnTriggerAction)
REGISTER_COMPONENT(OnTriggerActionLocal)

}  // namespace Quillory
