#include "ecs/world/GameEntity.h"

namespace Quillory {

namespace {

template <class... Components>
constexpr std::array<int, sizeof...(Components)> Indices = {IndexOf<Components>...};

// In the order in which they are added.
constexpr auto kRole = Indices<
    VelocityComponent, BuffComponent, RigibodyComponent, TagCanBeHurtComponent, SpecilContainerComponent,
    ActionV2Component, TagRoleTypeComponent, SkillComponent, InitialWeaponComponent, WeaponReloadComponent,
    WeaponComponent, WeaponHeatComponent, WeaponContinueHitComponent, InitialAIComponent, InitialPositionComponent,
    TransformComponent, RenderTransformComponent, ActorDataComponent, ForwardComponent, StateComponent,
    ChangeSkinComponent, InterruptComponent, ExoskeletonComponent, BattleRoyaleFollowComponent, AnimatorComponent>;
constexpr auto kSummon = Indices<
    TransformComponent, RenderTransformComponent, ActionV2Component, InitialPositionComponent, ActorDataComponent,
    StateComponent, InterruptComponent, AnimatorComponent>;
constexpr auto kSceneInteractionItem = Indices<
    AnimatorComponent, TagCanBeHurtComponent, ActionV2Component, InitialPositionComponent, TransformComponent,
    RenderTransformComponent, ActorDataComponent, ForwardComponent, StateComponent, SpecilContainerComponent>;
constexpr auto kSceneItem = Indices<
    TransformComponent, RenderTransformComponent, ActionV2Component, TagSceneItemTypeComponent,
    InitialPositionComponent, ActorDataComponent, StateComponent, RenderRotateComponent, AnimatorComponent>;
constexpr auto kEnergyChest = Indices<
    StateComponent, TransformComponent, ForwardComponent, RenderTransformComponent, ActionV2Component,
    TagCanBeHurtComponent, AnimatorComponent, ActorDataComponent, InitialPositionComponent>;
constexpr auto kSummonAttack = Indices<
    AnimatorComponent, InitialPositionComponent, ForwardComponent, TransformComponent, RenderTransformComponent,
    TagCanBeHurtComponent, ActionV2Component, InitialWeaponComponent, WeaponReloadComponent, WeaponComponent,
    WeaponHeatComponent, WeaponContinueHitComponent, VelocityComponent, InitialAIComponent, StateComponent,
    ActorDataComponent, InterruptComponent>;
constexpr auto kSummonRole = Indices<
    StateComponent, VelocityComponent, ForwardComponent, TagCanBeHurtComponent, BuffComponent, AnimatorComponent,
    ActorDataComponent, TransformComponent, RenderTransformComponent, RigibodyComponent, SpecilContainerComponent,
    ActionV2Component, InitialWeaponComponent, WeaponReloadComponent, WeaponComponent, WeaponHeatComponent,
    WeaponContinueHitComponent, TagRoleTypeComponent, InitialAIComponent, InitialPositionComponent,
    InterruptComponent, ExoskeletonComponent>;
constexpr auto kSummonRobot = Indices<
    AnimatorComponent, SpecilContainerComponent, TransformComponent, ForwardComponent, RenderTransformComponent,
    TagCanBeHurtComponent, ActionV2Component, InitialWeaponComponent, WeaponReloadComponent, WeaponComponent,
    WeaponHeatComponent, WeaponContinueHitComponent, RigibodyComponent, VelocityComponent, InitialAIComponent,
    StateComponent, ActorDataComponent, InitialPositionComponent, InterruptComponent>;
constexpr auto kFootBall = Indices<
    ActionV2Component, FootBallComponent, GoalResultComponent, TransformComponent, ForwardComponent,
    RenderTransformComponent, VelocityComponent, InitialAIComponent, StateComponent, ActorDataComponent,
    InitialPositionComponent, AnimatorComponent>;
constexpr auto kMonster = Indices<
    TransformComponent, ForwardComponent, RenderTransformComponent, StateComponent, TagCanBeHurtComponent,
    ActionV2Component, RigibodyComponent, VelocityComponent, BuffComponent, TagMonsterTypeComponent,
    InitialWeaponComponent, WeaponReloadComponent, WeaponComponent, WeaponHeatComponent, WeaponContinueHitComponent,
    InitialAIComponent, ActorDataComponent, InitialPositionComponent, SkillComponent, InterruptComponent,
    ChangeSkinComponent, SpecilContainerComponent>;
constexpr auto kDoor = Indices<
    AnimatorComponent, TagCanBeHurtComponent, ActionV2Component, InitialPositionComponent, TransformComponent,
    RenderTransformComponent, ActorDataComponent, ForwardComponent, StateComponent, TagDoorTypeComponent>;
constexpr auto kPhysicsMover = Indices<
    TransformComponent, RenderTransformComponent, PhysicsMoverComponent, VelocityComponent, StateComponent,
    NetPlayerSnapshotsComponent>;
constexpr auto kSubController = Indices<
    VelocityComponent, RigibodyComponent, TagCanBeHurtComponent, SpecilContainerComponent, TagRoleTypeComponent,
    TransformComponent, RenderTransformComponent, ActionV2Component, InitialWeaponComponent, WeaponReloadComponent,
    WeaponComponent, WeaponHeatComponent, WeaponContinueHitComponent, InitialAIComponent, InitialPositionComponent,
    ActorDataComponent, StateComponent, InterruptComponent, ForwardComponent, AnimatorComponent>;

std::span<const int> ComponentsOf(int actorType) {
    switch (actorType) {
    case 1: return kRole;
    case 3: return kSummon;
    case 4: return kSceneInteractionItem;
    case 5: return kSceneItem;
    case 6: return kEnergyChest;
    case 7: return kSummonAttack;
    case 8: return kSummonRole;
    case 9: return kSummonRobot;
    case 10: return kFootBall;
    case 11: return kMonster;
    case 14: return kDoor;
    case 15: return kPhysicsMover;
    case 16: return kSubController;
    default: return {};
    }
}

}  // namespace

void GameEntity::AddComponentByActorType(int actorType) {
    constexpr int kMonsterType = 11, kElite = 12, kBoss = 13;
    if (actorType == kElite || actorType == kBoss) {
        AddComponent(IndexOf<AnimatorComponent>);
        actorType = kMonsterType;
    }
    AddComponent(ComponentsOf(actorType));
}

}  // namespace Quillory
