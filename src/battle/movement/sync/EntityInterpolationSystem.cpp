#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/match/football/Ball.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/sync/NetPlayerSnapshotsComponent.h"
#include "battle/movement/sync/WireVectors.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/base/Debug.h"

namespace Quillory {

/// Receives the pose of a remote player or of another client's object, either complete or as the difference from the
/// last one.
class DirectSyncStateNotifyEvent final : public NotifyEvent<DirectSyncStateNotifyEvent> {
    void Handle(const Message* message) override {
        const GameEntity* entity = message && message->pos ? FindEntity(message->index) : nullptr;
        auto* snapshots = entity && !entity->isLocalPlayer() ? entity->netPlayerSnapshotsComponent() : nullptr;
        if (!snapshots) return;

        Vector3Int position = FromWire(*message->pos);
        int32_t yaw = message->viewYRot, time = message->timeStamp;
        const bool isDifference = !message->deltaCompressDisable;
        if (isDifference) {
            const bool hasLastPose = snapshots->LastTimeStamp != 0;
            if (!hasLastPose) return Debug::LogError("DeltaCompression State Not Match!!!,index = {0}", message->index);
            position = position + snapshots->LastServerPos;
            yaw = WrappingAdd(yaw, snapshots->LastViewYRot);
            time = WrappingAdd(time, snapshots->LastTimeStamp);
        }
        snapshots->AddSyncState(ToVector(position) * 0.01f, Quaternion::Euler(0, static_cast<float>(yaw) * 0.01f, 0),
                                ToSeconds(time));
        snapshots->UpdateLastSyncState(position, time, yaw);
    }
};

/// Moves remote players and objects smoothly along the positions that were received for them. Only active in the new
/// sync mode (see docs/movement.md).
class EntityInterpolationSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    EntityInterpolationSystem()
        : CommonSystem(
              Matcher::AllOf<NetPlayerSnapshotsComponent, TransformComponent>().NoneOf<PhysicsMoverComponent>()) {}

    void Execute() override {
        if (!IsNewSyncMode()) return;
        for (GameEntity& entity : GetEntities()) SmoothPosition(entity, *entity.netPlayerSnapshotsComponent());
    }

private:
    /// Called in each frame. Moves an actor or object that another client controls to its position in the playback.
    static void SmoothPosition(const GameEntity& entity, NetPlayerSnapshotsComponent& snapshots) {
        // Also play the poses of a ball that a player is holding, although the ball then moves with this player.
        // Otherwise, the poses would pile up.
        const bool hasPosition = snapshots.Play();
        if (!hasPosition || IsHeldBall(entity)) return;

        entity.transformComponent()->SetPosition(snapshots.SyncPos);
        entity.transformComponent()->SetLerpTime(0);
        if (auto* body = entity.rigibodyComponent()) {
            body->moveDir = snapshots.MoveDir;
            body->SetVelocity({});
        }
        if (auto* forward = entity.forwardComponent()) forward->SetEulerAngle(snapshots.SyncedRotInEulerAngle);
    }
};

REGISTER_NOTIFY_EVENT(DirectSyncStateNotifyEvent)
REGISTER_SYSTEM(EntityInterpolationSystem)

}  // namespace Quillory
