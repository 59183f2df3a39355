#include "actions/runner/ActionRequests.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorFacts.h"
#include "battle/match/TriggerType.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// On an entity's model: runs an action on the players of this client who are inside.
class OnTriggerAction final : public Component, public TriggerListener {
public:
    FIELDS(OnTriggerAction, triggerType, actionID, IsRemove, IsCowHat)

private:
    void OnTriggerEnter(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerEnter");
        const EntityRef actor = Concerned(other);
        if (!actor || !IsLivingActor(*actor) || !IsReadyItem(EntityOnObject(Object()))) return;
        const int32_t action = actionID;
        if (IsCowHat) ForceInterrupt(*actor);
        if (actor && actor->actionV2Component() && action > 0) actor->actionV2Component()->Add(action);
    }

    void OnTriggerExit(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerExit");
        GameEntity* actor = Concerned(other);
        if (actor && IsRemove && actionID > 0) addActionRemoveCommand(*actor, actionID);
    }

    GameEntity* Concerned(const Collider& other) const {
        GameEntity* actor = PlayerOfThisClient(other);
        return actor && !Ignores(triggerType, *actor) && IsRoleActor(*actor) ? actor : nullptr;
    }

    TriggerType triggerType = TriggerType::All;
    int32_t actionID = 0;
    /// Leaving stops the action.
    bool IsRemove = true;
    /// His registered actions are cut short first.
    bool IsCowHat = false;
};

/// The same for a plain object of the scene, and for all actors that this client drives.
class OnTriggerActionLocal final : public Component, public TriggerListener {
public:
    FIELDS(OnTriggerActionLocal, triggerType, index, actionID, IsRemove, HideOnTrigger)

private:
    void OnTriggerEnter(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerEnter");
        const GameEntity* actor = Concerned(other);
        if (!actor || !IsLivingActor(*actor)) return;
        if (IsRoleActor(*actor) && actor->actionV2Component()) {
            ActionRequestData& request = actor->actionV2Component()->Add(actionID).actionRequestData;
            if (index != 0) {
                request.dataMask = ActionMask::Targets;
                request.actionData.targetDatas.push_back({index});
            }
        }
        if (HideOnTrigger && actor->isLocalPlayer()) Object().SetActive(false);
    }

    void OnTriggerExit(Collider& other) override {
        const ProfilerSample sample("Physics.CollectableItem.TriggerExit");
        GameEntity* actor = Concerned(other);
        if (actor && IsRemove && IsRoleActor(*actor)) addActionRemoveCommand(*actor, actionID);
    }

    GameEntity* Concerned(const Collider& other) const {
        GameEntity* actor = EntityOnObject(other.Object());
        return actor && IsDrivenHere(*actor) && !Ignores(triggerType, *actor) ? actor : nullptr;
    }

    TriggerType triggerType = TriggerType::All;
    /// The entity that is the action's target; 0 for none.
    int32_t index = 0;
    int32_t actionID = 0;
    bool IsRemove = true;
    /// The local player uses it up.
    bool HideOnTrigger = false;
};

REGISTER_COMPONENT(OnTriggerAction)
REGISTER_COMPONENT(OnTriggerActionLocal)

}  // namespace Quillory
