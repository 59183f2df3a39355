#include "ecs/world/WorldModule.h"

#include "ecs/world/BattleCallbacks.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

WorldConfig::WorldConfig() {
    name = "World";
    components = {ID_COMPONENT_ENTRY, GAME_COMPONENTS(COMPONENT_ENTRY)};
    systems = {GAME_SYSTEMS(SYSTEM_ENTRY, SYSTEM_ENTRY)};
    initComponentIndices = {IndexOf<IdComponent>, IndexOf<EntitySurvivalComponent>};
    singleComponentIndices = {IndexOf<SceneComponent>,
                              IndexOf<SceneInfoComponent>,
                              IndexOf<ActorGroupComponent>,
                              IndexOf<OcclusionCullingComponent>,
                              IndexOf<DamageInfoComponent>,
                              IndexOf<LocalDamageReqComponent>,
                              IndexOf<DamageReceiveComponent>,
                              IndexOf<DropEntityCountComponent>,
                              IndexOf<ActorBattleInfoComponent>,
                              IndexOf<KillInfoComponent>,
                              IndexOf<SceneScoreComponent>,
                              IndexOf<SceneRemainComponent>,
                              IndexOf<RushHourComponent>,
                              IndexOf<RoundOverComponent>,
                              IndexOf<RoundStartComponent>,
                              IndexOf<RoundReadyComponent>,
                              IndexOf<SceneGfxControlComponent>,
                              IndexOf<InitBattleComponent>,
                              IndexOf<SceneTimeComponent>,
                              IndexOf<WeaponUIChangeComponent>,
                              IndexOf<PoisonCircleComponent>,
                              IndexOf<UsePhraseComponent>,
                              IndexOf<MvpDataComponent>,
                              IndexOf<SkillResultComponent>,
                              IndexOf<EmojiComponent>,
                              IndexOf<DropEntityRefreshComponent>,
                              IndexOf<ActionV2Component>,
                              IndexOf<ActorExpComponent>,
                              IndexOf<PlayerCollectableItemComponent>,
                              IndexOf<BoidsFormationComponent>,
                              IndexOf<NormalSpawnComponent>,
                              IndexOf<PVE2MonsterDataComponent>,
                              IndexOf<PVE2BattleDataComponent>,
                              IndexOf<PVE2SceneAreaComponent>,
                              IndexOf<PVE2SceneRagdollPoolComponent>,
                              IndexOf<PVE2MassActionComponent>,
                              IndexOf<SceneAIAgentsTransformComponent>};
}

GameEntity& WorldContext::CreateEntityFast(std::span<const int> indices, int entityIndex) {
    GameEntity& entity = CreateEntityNoComponent();
    entity.AddComponentFast(indices, entityIndex);
    return entity;
}

GameEntity& WorldModule::CreateEntityFast(uint64_t id, std::span<const int> indices) {
    if (GameEntity* found = FindEntity(id)) return *found;
    GameEntity& entity = context().CreateEntityFast(indices, static_cast<int>(id));
    Map(id, entity);
    return entity;
}

bool WorldModule::OnEntityWillBeDestroyed(Entity& entity) {
    // Notify the components first. This stops the entity's running actions, which still read its components.
    NotifyComponents(static_cast<GameEntity&>(entity), BattleCallbacks::kEntityDestroy,
                     &IBattleCallbacks::OnEntityDestroy);
    return Module::OnEntityWillBeDestroyed(entity);
}

void WorldModule::PreWarmComponentsPool(std::span<const int> indices, int maxCount) {
    for (const int index : indices) context().PreWarmComponentsPool(index, maxCount);
}

}  // namespace Quillory
