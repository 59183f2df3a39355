#include "battle/movement/MovementHelpers.h"

#include "actions/runner/InterruptComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

void SwapState(GameEntity& entity, State from, State to) {
    // Look the component up again: a listener of the first change may have destroyed the entity.
    if (auto* state = entity.stateComponent()) state->RemoveState(from);
    if (auto* state = entity.stateComponent()) state->AddState(to);
}

bool IsSubControllerActor(const GameEntity& entity) {
    const auto* actor = entity.actorDataComponent();
    return actor && actor->actorType == PbProtocol::EActorType_SubController;
}

Quaternion ShownRotation(const GameEntity& entity) {
    if (const auto* render = entity.renderTransformComponent(); render && render->GetRoot())
        return render->GetRotation();
    const auto* transform = entity.transformComponent();
    return transform ? transform->GetRotation() : Quaternion();
}

float MaxHeight() {
    const SceneInfoComponent* scene = GetSceneInfo();
    return scene && scene->sceneInfosData ? scene->sceneInfosData->Max_heigth : std::numeric_limits<float>::max();
}

void RequestLandingAnimation(const GameEntity& entity) {
    if (auto* animator = entity.animatorComponent()) animator->needland = true;
}

void NotifyLocalPlayerMoving(GameEntity& entity) {
    if (!entity.isLocalPlayer()) return;
    RaiseEvent(Quillory_ECS_GamePlay_Moving, [&](EvtParam& param) { param.eParam = &entity; });
}

void AddHitStatus(const GameEntity& entity, int32_t hitTypes) {
    if (auto* interrupt = entity.interruptComponent()) interrupt->AddHitStatus(hitTypes);
}

}  // namespace Quillory
