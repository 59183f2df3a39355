#include "battle/movement/movers/ClientPhyscisMoverSimulateSystem.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/NotifyEvents.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/movers/PhysicsMoverComponent.h"
#include "battle/movement/movers/PhysicsMoverProxy.h"
#include "battle/movement/sync/NetPlayerSnapshotsComponent.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

void PlacePlatform(const GameEntity& entity, const Vector3& position, float lerpTime) {
    entity.transformComponent()->SetPosition(position);
    entity.transformComponent()->SetLerpTime(lerpTime);
}

}  // namespace

/// Handles messages from the server about moving platforms. A message without a position announces a new platform. All
/// others contain the platform's position on its path; they also create its entity if it was never announced.
class PhysicsMoverStateNotifyEvent final : public NotifyEvent<PhysicsMoverStateNotifyEvent> {
    void Handle(const Message* message) override {
        const FightGame* battle = GetFightGame();
        if (!message || !battle) return;
        WorldModule& world = battle->world();
        const bool isAnnouncement = message->timeStamp == 0;
        if (isAnnouncement) {
            CreateMover(world, message->index);
            return;
        }

        bool isKnown = false;
        for (GameEntity& entity :
             world.GetGroup(Matcher::AllOf<PhysicsMoverComponent, TransformComponent>()).GetEntities()) {
            if (entity.physicsMoverComponent()->Index != message->index) continue;
            UpdateMover(*message, entity);
            isKnown = true;
        }
        if (!isKnown) UpdateMover(*message, CreateMover(world, message->index));
    }

    /// Creates the entity of a platform, and connects it to the platform in the scene whose `PhysicsMoverProxy` has
    /// this index.
    static GameEntity& CreateMover(WorldModule& world, int32_t index) {
        GameEntity& entity = world.CreateEntity();
        entity.AddComponentByActorType(PbProtocol::EActorType_PhysicsMover);
        PhysicsMoverComponent& mover = *entity.physicsMoverComponent();
        mover.Index = index;
        const auto proxies = SceneObject::FindObjectsOfType<PhysicsMoverProxy>();
        const auto found = std::ranges::find(proxies, index, &PhysicsMoverProxy::Index);
        if (found == proxies.end() || !mover.InitPhysicsMover(**found)) return entity;

        const PhysicsMoverProxy& proxy = **found;
        entity.transformComponent()->SetTransform(proxy.Object());
        if (!proxy.RenderModelPath.empty()) {
            RenderTransformComponent& visual = *entity.renderTransformComponent();
            visual.SetTransform(proxy.RenderModelPath);
            // Unused models are parked far away. Models that are still there don't follow their entities.
            visual.SetPosition(mover.CurrentPos);
        }
        // Platforms don't turn. The time 0 means that the platform is shown at this position immediately.
        entity.netPlayerSnapshotsComponent()->AddSyncState(mover.CurrentPos, /*rotation=*/{}, /*time=*/0);
        return entity;
    }

    static void UpdateMover(const Message& message, const GameEntity& entity) {
        PhysicsMoverComponent& mover = *entity.physicsMoverComponent();
        // The message contains the position on the path as a number from 0 to 100000.
        mover.UpdatePathStep(static_cast<float>(message.pathStep) * 1e-5f);
        // There are no snapshots if the server has put this client in control of the platform.
        if (auto* snapshots = entity.netPlayerSnapshotsComponent())
            snapshots->AddSyncState(mover.CurrentPos, /*rotation=*/{}, ToSeconds(message.timeStamp));
    }
};

ClientPhyscisMoverSimulateSystem::ClientPhyscisMoverSimulateSystem()
    : CommonSystem(Matcher::AllOf<TransformComponent, PhysicsMoverComponent, NetPlayerSnapshotsComponent>()) {}

void ClientPhyscisMoverSimulateSystem::FixedExecute() {
    const float serverFrame = ToSeconds(TimeManager::GetServerLogicFrameDeltaTime());
    for (GameEntity& entity : GetEntities()) {
        NetPlayerSnapshotsComponent& snapshots = *entity.netPlayerSnapshotsComponent();
        snapshots.SetInterpParameters(/*bufferCount=*/2, serverFrame);
        if (snapshots.Play()) PlacePlatform(entity, snapshots.SyncPos, serverFrame);
    }
}

void ClientPhyscisMoverSimulateSystem::UpdatePosLocalPrediction(const GameEntity& entity) {
    auto* mover = entity.physicsMoverComponent();
    if (!mover || !entity.transformComponent()) return;
    mover->UpdatePos(TimeManager::LogicFrameDeltaTime());
    if (mover->CurrentPos != Vector3()) PlacePlatform(entity, mover->CurrentPos, TimeManager::LogicFrameDeltaTime());
}

REGISTER_NOTIFY_EVENT(PhysicsMoverStateNotifyEvent)
REGISTER_SYSTEM(ClientPhyscisMoverSimulateSystem)

}  // namespace Quillory
