/*
 * Links a monster's entity to the movement agent and the path on its pooled model.
 * `InitAgentComponent` has to run first: it finds both through the transform's root and caches
 * them. The other methods work on these cached references, and skip a part that wasn't found.
 */
#include "battle/crowd/AIMassAgentComponent.h"

#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/movement/TransformComponent.h"
#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void AIMassAgentComponent::InitAgentComponent(GameEntity& entity) {
    const Transform* root = entity.transformComponent() ? entity.transformComponent()->GetRoot() : nullptr;
    if (!root) return;
    const SceneObject& model = root->Object();

    _aiMassAgent = model.GetComponent<MassAgent>();
    if (_aiMassAgent) {
        _aiMassAgent->OnInit(BaseSpeed());
        // The monster wasn't hit yet, so it has no hit animation and isn't pushed back.
        EnablePunckBack = false;
        massActionState = MassActionState::NONE;
        massActionType = MassActionType::NONE;
    } else {
        Debug::LogError("[AI]Can't find MassAgent component! {0}", model.Name());
    }

    _aiAgentPath = model.GetComponent<AIBoidsPath>();
    if (_aiAgentPath) _aiAgentPath->OnInit();
    else Debug::LogError("[AI]Can't find AIBoidsPath component! {0}", model.Name());
}

float AIMassAgentComponent::BaseSpeed() const {
    const auto* actor = GetEntity()->actorDataComponent();
    return actor ? actor->GetNowFloat(PbProtocol::PROPERTY_DATA_TYPE_SPEED) : 0;
}

void AIMassAgentComponent::UpdateSpeed(const Vector3& playerPos) {
    MassAgent* agent = massAgent();
    if (!agent) return;
    const PVE2GamePlayConstant& pve = PVE2GamePlayConstant::Get();
    const float distance = Distance(playerPos, agent->Position());
    // The far limit is inclusive and the near one exclusive. With limits of 10 m and 2 m, a
    // monster at 10 m runs, and one at 2 m walks.
    const bool isRunning = distance <= pve.RUN_DISTANCE && distance > pve.ATK_DISTANCE;
    // Starts from the base speed each time, so the factors don't accumulate over repeated calls.
    agent->Speed = BaseSpeed() * (isRunning ? pve.RUN_SPEED_SCALE : pve.WALK_SPEED_SCALE);
}

void AIMassAgentComponent::Halt() {
    isDisableAILogic = true;
    if (_aiMassAgent) _aiMassAgent->Speed = 0;
}

void AIMassAgentComponent::HeadStraightFor(const Vector3& position) {
    if (_aiAgentPath) _aiAgentPath->HeadStraightFor(position);
}

void AIMassAgentComponent::InternalDestroy() {
    // The path component sits on the pooled model, not on the entity, so it would otherwise keep
    // this monster's corners.
    if (_aiAgentPath) _aiAgentPath->Clear();
}

REGISTER_ENTITY_COMPONENT(AIMassAgentComponent)

}  // namespace Quillory
