#include "battle/combat/StateComponent.h"
#include "ecs/world/DisabledComponent.h"
#include "ecs/world/GameSystems.h"
#include "ecs/world/WorldModule.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

// These numbers are a format: scripts and stored data name components and systems by them.
static_assert(IndexOf<IdComponent> == 0 && IndexOf<TransformComponent> == 14 && IndexOf<DisabledComponent> == 33 &&
              IndexOf<EntitySurvivalComponent> == 67 && IndexOf<SceneAIAgentsTransformComponent> == 114);
static_assert(static_cast<int>(GameSystems::Quillory_ECS_GameCore_ForwardSystem) == 11 &&
              static_cast<int>(GameSystems::Quillory_ECS_GameCore_RigibodySystem) == 70 &&
              static_cast<int>(GameSystems::Quillory_ECS_GameCore_PVE2BulletWithstandJobSystem) == 85);

class WorldTest : public GameTest {
protected:
    WorldModule world;
};

TEST_F(WorldTest, SystemsWithoutANumberHaveTheirTurnInBetween) {
    const WorldConfig config;
    std::vector<std::string> names;
    for (const auto& kind : config.systems) names.push_back(kind.name.substr(kind.name.rfind('.') + 1));
    const auto turn = [&](const char* name) { return std::ranges::find(names, name) - names.begin(); };
    EXPECT_EQ(names.size(), 94u);
    EXPECT_EQ(turn("ForwardSystem"), turn("ClientPredictionSystem") + 2);
    EXPECT_EQ(turn("PhysicSyncReciveSystem"), turn("PhysicSyncSendSystem") + 1);
    EXPECT_EQ(turn("WatchPlayerSystem"), turn("RigibodySystem") + 4);
}

TEST_F(WorldTest, AFastEntityHasExactlyTheListedComponents) {
    GameEntity& entity = world.CreateEntityFast(9, std::vector{IndexOf<StateComponent>});
    EXPECT_EQ(world.FindEntity(9), &entity);
    EXPECT_EQ(entity.GetComponentIndices(), std::vector{IndexOf<StateComponent>});
    EXPECT_EQ(entity.Index(), 0u);
    entity.DestroyFast();
    EXPECT_EQ(world.FindEntity(9), nullptr);
}

}  // namespace Quillory
