#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/pve/orbs/PlayerCollectableItemComponent.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/jobs/Jobs.h"
#include "engine/time/Time.h"
#include "net/NetManager.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Makes items within the player's reach fly to the player. Their paths are updated in each step to follow the player.
class CollectableItemJobSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    CollectableItemJobSystem() : CommonSystem(Matcher::AllOf<PlayerCollectableItemComponent>()) {}

    void FixedExecute() override {
        for (const GameEntity& scene : GetEntities()) {
            PlayerCollectableItemComponent& dropped = *scene.playerCollectableItemComponent();
            // Create the items that were dropped since the last step.
            dropped.CheckPendingCreationQueue();
            const GameEntity* player = LocalPlayer();
            if (!player || !player->transformComponent()) return;
            const Vector3 playerPos = player->transformComponent()->GetPosition();
            // `Gather` selects the items that the function after it processes.
            if (Gather(dropped, ItemState::OnGround)) Attract(playerPos);
            if (Gather(dropped, ItemState::Flying)) MoveFlyingItems(&dropped, playerPos);
        }
    }

private:
    enum class ItemState { OnGround, Flying };

    /// Copies the items in this state to `mItems`, and their positions to `mData`. Returns false if there are none.
    bool Gather(const PlayerCollectableItemComponent& dropped, ItemState state) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("CJS.ReadTransform");
        dropped.GetActiveItemTransformList(/*inMotion=*/state == ItemState::Flying, mItems);
        mData.resize(mItems.size());
        for (size_t i = 0; i < mItems.size(); ++i) mData[i].position = mItems[i]->GetTransform().Position();
        return !mItems.empty();
    }

    template <class ItemJob>
    void Run(const char* name, const ItemJob& job) {
        constexpr size_t kBatch = 128;
        const auto profiler = ProfilerFactory::GetAndStartProfiler(name);
        Jobs::ParallelFor(mData.size(), kBatch, [&](size_t i) { job.Execute(mData[i]); });
    }

    /// Lets the items on the ground (`mItems`) start to fly if the player can reach them.
    void Attract(const Vector3& player) {
        auto* manager = CollectableItemManager::Instance();
        // Don't collect anything while the connection is lost. The server wouldn't receive the claim.
        if (!manager || !NetManager::Instance().CanSend(PbProtocol::BattleService)) return;
        Run("CJS.CheckCollision", ItemCollisionCheckJob{player, manager->GetPickUpdateDistance()});
        for (size_t i = 0; i < mItems.size(); ++i) mItems[i]->inMotion = mData[i].hit;
    }

    /// Moves the flying items (`mItems`) one step closer to the player. Items that arrive are claimed and removed from
    /// `dropped`. The calculation runs on several threads, and only uses the copies in `mData`.
    void MoveFlyingItems(const Ref<PlayerCollectableItemComponent>& dropped, const Vector3& player) {
        const ItemMotionParams flight = PlayerCollectableItemComponent::GetMotionParams();
        const float step = Time::FixedDeltaTime();
        for (size_t i = 0; i < mItems.size(); ++i) {
            mItems[i]->elapsedTime += step;
            mData[i].elapsedTime = mItems[i]->elapsedTime;
        }
        // The player may have moved, so calculate a new path in each step.
        Run("CJS.InitMotionPath", ItemInitMotionPathJob{flight, player});
        const Vector3 target = player + Vector3::Up() * flight.targetHeight;
        Run("CJS.EvaluateMotionPath", MoveOnPathJob{flight.motionTime, target});

        const auto profiler = ProfilerFactory::GetAndStartProfiler("CJS.Cleanup");
        for (size_t i = 0; i < mItems.size(); ++i) {
            // Claiming the previous item may have started an action, so check whether everything still exists.
            if (!dropped) return;
            if (!mItems[i]) continue;
            // `CollectableItemRenderSyncSystem` moves the visible item to `nextPos` until the next step.
            mItems[i]->nextPos = mData[i].position;
            mItems[i]->lerpTime = step;
            const bool hasArrived = mData[i].hit;
            if (hasArrived) dropped->RemoveActiveItem(*mItems[i]);
        }
    }

    /// The items that are being processed, and copies of their data for the jobs.
    PlayerCollectableItemComponent::Items mItems;
    std::vector<ItemJobData> mData;
};

/// Interpolates the positions of flying items between fixed steps.
class CollectableItemRenderSyncSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    CollectableItemRenderSyncSystem() : CommonSystem(Matcher::AllOf<PlayerCollectableItemComponent>()) {}

    void Execute() override {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("MJS.UpdateTransform");
        for (const GameEntity& scene : GetEntities()) {
            scene.playerCollectableItemComponent()->GetActiveItemTransformList(true, moveItemList);
            for (const auto& item : moveItemList) SyncPosition(*item);
        }
    }

private:
    static void SyncPosition(CollectableItemAuthoring& item) {
        const float frame = Time::DeltaTime();
        const float part = item.lerpTime > 0.00001f ? frame / item.lerpTime : 1;
        item.lerpTime -= frame;
        item.GetTransform().SetPosition(Lerp(item.GetTransform().Position(), item.nextPos, part));
    }

    PlayerCollectableItemComponent::Items moveItemList;
};

REGISTER_SYSTEM(CollectableItemJobSystem)
REGISTER_SYSTEM(CollectableItemRenderSyncSystem)

}  // namespace Quillory
