#include "battle/actors/life/InitialPositionComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/movers/MoverTriggers.h"
#include "battle/movement/movers/TransferAB.h"
#include "battle/movement/simulation/ClientMoveListComponent.h"
#include "battle/movement/simulation/SkillStateModifierLocator.h"
#include "battle/movement/sync/DirectSyncObjectStateComponent.h"
#include "battle/movement/sync/NetPlayerSnapshotsComponent.h"
#include "battle/movement/sync/PhysicSyncReciveComponent.h"
#include "battle/movement/sync/PhysicSyncSendComponent.h"
#include "battle/movement/sync/WireVectors.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

/// Decodes a rotation from a message, where each component is sent as (value + 1) * 100. Returns the identity if all
/// components are 0.
Quaternion DecodeRotation(const Vector4& direction) {
    if (direction == Vector4()) return {};
    return Quaternion{direction.x / 100 - 1, direction.y / 100 - 1, direction.z / 100 - 1, direction.w / 100 - 1};
}

}  // namespace

void InitialPositionComponent::SetPositionAndRotation(const PbProtocol::ActorPositionData& placement) {
    if (!placement.pos) return;
    Vector4 direction;
    if (const auto* dir = placement.dir.Get()) direction = {float(dir->x), float(dir->y), float(dir->z), float(dir->w)};
    SetPositionAndRotation(ToVector(FromWire(*placement.pos)) / 100, DecodeRotation(direction), placement.timeStamp,
                           placement.viewYRot);
}

void InitialPositionComponent::SetPositionAndRotation(const Vector3& position, Quaternion rotation, int32_t timeStamp,
                                                      int32_t viewYRot) {
    if (!position.Finite()) return;
    rotation = rotation.Finite() ? rotation.Normalized() : Quaternion();
    const EntityRef alive = GetEntity();
    EndFlight();
    // The end of the flight may have destroyed the entity.
    if (!alive) return;
    const GameEntity& entity = *alive;

    PhysicsMoverConnector::LeaveForTeleport(entity, position);
    // Each of these components has its own copy of the position.
    SetTransform(position, rotation);
    SetRenderTransform(position, rotation);
    SetForward(rotation);
    if (IsNewSyncMode()) {
        if (auto* body = entity.rigibodyComponent()) {
            body->SetPosition(position);
            body->SetVelocity({});
        }
        SetDirectSyncState(position, rotation, timeStamp, viewYRot);
        // Usually, this client only sends how much the position has changed. After a teleport, the next message must
        // contain the complete position.
        if (auto* sent = entity.directSyncObjectStateComponent()) sent->DeltaCompress = false;
        if (auto* moves = entity.clientMoveListComponent()) {
            moves->EnablePosDeltaCompression = false;
            moves->Clear();
            moves->LastSharedRotation = rotation;
        }
    }
    SetPhysicSyncRecive(position, rotation);
    if (auto* sender = entity.physicSyncSendComponent()) sender->ForgetMotion();
    SetAI(position);
}

// Called before the actor is moved to a new position. If the actor is flying through the air, for example after a jump,
// stops this movement, so that the actor falls straight down at the new position.
void InitialPositionComponent::EndFlight() {
    GameEntity& entity = *GetEntity();
    auto* body = entity.rigibodyComponent();
    auto* velocity = entity.velocityComponent();
    if (!body || !velocity || HasState(entity, State::BattleRoyaleLand)) return;
    const bool wasLaunched = velocity->Add_velocity() != Vector3();
    if (wasLaunched) {
        velocity->SetAdd_velocity({});
        // Dead actors have no gravity until they are revived.
        if (!HasState(entity, State::Dead)) body->SetIsGravity(true);
    }
    if (!entity.isLocalPlayer()) return;
    if (auto* input = entity.inputStateComponent()) input->ClearPendingInsertMove();
    const bool isInAir = body->SimulateFreeFall;
    if (isInAir) {
        // Also stop the movement from the joystick, and that of a skill.
        velocity->SetBase_velocity({});
        SkillStateModifierLocator::ClearSkillStates(entity, /*bClearDirType=*/false);
    }
    // Jump pads control the flights that they have started.
    TransferAB::EndFlight(entity);
}

void InitialPositionComponent::SetOpenShowPositionAndRotation(const Vector3& position, const Vector4& direction) {
    SetRenderTransform(position, DecodeRotation(direction).Normalized());
}

void InitialPositionComponent::SetTransform(const Vector3& position, const Quaternion& rotation) {
    auto* transform = GetEntity()->transformComponent();
    if (!transform) return;
    transform->SetPosition(position);
    transform->SetRotation(rotation);
    transform->SetLerpTime(0);
}

void InitialPositionComponent::SetRenderTransform(const Vector3& position, const Quaternion& rotation) {
    auto* render = GetEntity()->renderTransformComponent();
    if (!render) return;
    render->SetPosition(position);
    render->SetRotation(rotation);
}

void InitialPositionComponent::SetForward(const Quaternion& rotation) {
    auto* forward = GetEntity()->forwardComponent();
    if (!forward) return;
    const auto* actor = GetEntity()->actorDataComponent();
    Vector3 angles = rotation.EulerAngles();
    if (actor && actor->actorType == PbProtocol::EActorType_Role) angles.x = angles.z = 0;
    forward->TurnTo(angles);
    if (actor && actor->profileData && !actor->profileData->lock_x_axis) forward->constaints = EulerContaints::None;
}

void InitialPositionComponent::SetDirectSyncState(const Vector3& position, const Quaternion& rotation,
                                                  int32_t timeStamp, int32_t viewYRot) {
    auto* snapshots = GetEntity()->netPlayerSnapshotsComponent();
    if (!snapshots) return;
    ResetComponent(*snapshots);
    snapshots->AddSyncState(position, rotation, ToSeconds(timeStamp));
    snapshots->UpdateLastSyncState(ToUnits(position, 100), timeStamp, viewYRot);
}

void InitialPositionComponent::SetPhysicSyncRecive(const Vector3& position, const Quaternion& rotation) {
    auto* receiver = GetEntity()->physicSyncReciveComponent();
    if (!receiver) return;
    receiver->DrUtil.Clear();
    receiver->dontLerp = true;
    receiver->DrUtil.ResetStartPos(position, rotation);
}

void InitialPositionComponent::SetAI(const Vector3& position) {
    const GameEntity& entity = *GetEntity();
    const bool isPlayerControlled = entity.isLocalPlayer() && !IsAutoBattle();
    const bool hasAgent = entity.HasComponent<AgentComponent>();
    if (!isPlayerControlled && !hasAgent && !entity.HasComponent<AIBoidsAgentComponent>()) return;
    if (auto* body = entity.rigibodyComponent()) body->SetVelocity({});
    const auto* state = entity.stateComponent();
    if (isPlayerControlled || !hasAgent || (state && state->HaveState(State::BattleRoyaleLand))) return;
    if (!AIContextOf(entity)) return;
    AgentComponent& bot = *entity.agentComponent();
    // Makes `ChangeToNavMesh` place the agent again. Otherwise, a bot that is jumping across a gap would return to its
    // jump, and a bot placed in the air would stay there.
    bot.isOnNavMesh = false;
    bot.ChangeToNavMesh(position);
}

REGISTER_ENTITY_COMPONENT(InitialPositionComponent)

}  // namespace Quillory
