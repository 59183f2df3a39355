#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/pve/orbs/PlayerCollectableItemComponent.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/jobs/Jobs.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Makes items within the player's reach fly to the player. Their paths are updated in each step to follow the player.
class CollectableItemJobSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    CollectableItemJobSystem() : CommonSystem(Matcher::AllOf<PlayerCollectableItemComponent>()) {}

    void FixedExecute() override {
        for (const GameEntity& scene : GetEntities()) {
            PlayerCollectableItemComponent& dropped = *scene.playerCollectableItemComponent();
            dropped.CheckPendingCreationQueue();
            const GameEntity* player = LocalPlayer();
            if (!player || !player->transformComponent()) return;
            const Vector3 playerPos = player->transformComponent()->GetPosition();
            if (Gather(dropped, false)) Attract(playerPos);
            if (Gather(dropped, true)) Move(&dropped, playerPos);
        }
    }

private:
    bool Gather(const PlayerCollectableItemComponent& dropped, bool inMotion) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("CJS.ReadTransform");
        dropped.GetActiveItemTransformList(inMotion, mItems);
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

    void Attract(const Vector3& player) {
        auto* manager = CollectableItemManager::Instance();
        if (!manager) return;
        Run("CJS.CheckCollision", ItemCollisionCheckJob{player, manager->GetPickUpdateDistance()});
        for (size_t i = 0; i < mItems.size(); ++i) mItems[i]->inMotion = mData[i].hit;
    }

    void Move(const Ref<PlayerCollectableItemComponent>& dropped, const Vector3& player) {
        const ItemMotionParams shape = PlayerCollectableItemComponent::GetMotionParams();
        const float step = Time::FixedDeltaTime();
        for (size_t i = 0; i < mItems.size(); ++i) mData[i].elapsedTime = mItems[i]->elapsedTime += step;
        Run("CJS.InitMotionPath", ItemInitMotionPathJob{shape, player});
        Run("CJS.EvaluateMotionPath", MoveOnPathJob{shape.motionTime, player + Vector3::Up() * shape.targetHeight});

        const auto profiler = ProfilerFactory::GetAndStartProfiler("CJS.Cleanup");
        for (size_t i = 0; dropped && i < mItems.size(); ++i) {
            if (!mItems[i]) continue;
            mItems[i]->nextPos = mData[i].position;
            mItems[i]->lerpTime = step;
            if (mData[i].hit) dropped->RemoveActiveItem(*mItems[i]);
        }
    }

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
