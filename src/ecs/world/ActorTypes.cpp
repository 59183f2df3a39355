/*
 * Gives a battle entity its starting components according to its actor type.
 * AddComponentByActorType first handles the types that share another type's table, then lets
 * ComponentsOf select a table and passes it on as a span of indices. The tables are compile-time
 * constants with static storage, so the span stays valid and nothing is copied or allocated on the
 * way. To support a new type, add a table and its case in the switch.
 */
#include "ecs/world/GameEntity.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

// Turns a list of component classes into an array of their indices whose length follows from the
// list. For example, Indices<VelocityComponent, BuffComponent> holds {15, 2}, the positions of
// both classes in GAME_COMPONENTS.
template <class... Components>
constexpr std::array<int, sizeof...(Components)> Indices = {IndexOf<Components>...};

// The components are added in this order.
// clang-format off
constexpr auto kRole = Indices<
    VelocityComponent, BuffComponent, RigibodyComponent, TagCanBeHurtComponent, SpecilContainerComponent,
    ActionV2Component, TagRoleTypeComponent, SkillComponent, InitialWeaponComponent, WeaponReloadComponent,
    WeaponComponent, WeaponHeatComponent, WeaponContinueHitComponent, InitialAIComponent, InitialPositionComponent,
    TransformComponent, RenderTransformComponent, ActorDataComponent, ForwardComponent, StateComponent,
    ChangeSkinComponent, InterruptComponent, ExoskeletonComponent, BattleRoyaleFollowComponent, AnimatorComponent>;
// Has neither TagCanBeHurtComponent nor VelocityComponent, nor any of the weapon components.
constexpr auto kSummon = Indices<
    TransformComponent, RenderTransformComponent, ActionV2Component, InitialPositionComponent, ActorDataComponent,
    StateComponent, InterruptComponent, AnimatorComponent>;
constexpr auto kSceneInteractionItem = Indices<
    AnimatorComponent, TagCanBeHurtComponent, ActionV2Component, InitialPositionComponent, TransformComponent,
    RenderTransformComponent, ActorDataComponent, ForwardComponent, StateComponent, SpecilContainerComponent>;
// The only table with TagSceneItemTypeComponent and RenderRotateComponent. It has no
// ForwardComponent.
constexpr auto kSceneItem = Indices<
    TransformComponent, RenderTransformComponent, ActionV2Component, TagSceneItemTypeComponent,
    InitialPositionComponent, ActorDataComponent, StateComponent, RenderRotateComponent, AnimatorComponent>;
// The same nine components as in kDoor without its type tag, but in another order: StateComponent
// comes first here.
constexpr auto kEnergyChest = Indices<
    StateComponent, TransformComponent, ForwardComponent, RenderTransformComponent, ActionV2Component,
    TagCanBeHurtComponent, AnimatorComponent, ActorDataComponent, InitialPositionComponent>;
// The five components from InitialWeaponComponent to WeaponContinueHitComponent form a block that
// has the same order in each table that contains it. Keep these blocks alike when you change one.
constexpr auto kSummonAttack = Indices<
    AnimatorComponent, InitialPositionComponent, ForwardComponent, TransformComponent, RenderTransformComponent,
    TagCanBeHurtComponent, ActionV2Component, InitialWeaponComponent, WeaponReloadComponent, WeaponComponent,
    WeaponHeatComponent, WeaponContinueHitComponent, VelocityComponent, InitialAIComponent, StateComponent,
    ActorDataComponent, InterruptComponent>;
// The components of kRole without SkillComponent, ChangeSkinComponent and
// BattleRoyaleFollowComponent: 22 instead of 25. The order differs, with StateComponent first.
constexpr auto kSummonRole = Indices<
    StateComponent, VelocityComponent, ForwardComponent, TagCanBeHurtComponent, BuffComponent, AnimatorComponent,
    ActorDataComponent, TransformComponent, RenderTransformComponent, RigibodyComponent, SpecilContainerComponent,
    ActionV2Component, InitialWeaponComponent, WeaponReloadComponent, WeaponComponent, WeaponHeatComponent,
    WeaponContinueHitComponent, TagRoleTypeComponent, InitialAIComponent, InitialPositionComponent,
    InterruptComponent, ExoskeletonComponent>;
// The components of kSummonAttack plus RigibodyComponent and SpecilContainerComponent, 19 in all.
constexpr auto kSummonRobot = Indices<
    AnimatorComponent, SpecilContainerComponent, TransformComponent, ForwardComponent, RenderTransformComponent,
    TagCanBeHurtComponent, ActionV2Component, InitialWeaponComponent, WeaponReloadComponent, WeaponComponent,
    WeaponHeatComponent, WeaponContinueHitComponent, RigibodyComponent, VelocityComponent, InitialAIComponent,
    StateComponent, ActorDataComponent, InitialPositionComponent, InterruptComponent>;
constexpr auto kFootBall = Indices<
    ActionV2Component, FootBallComponent, GoalResultComponent, TransformComponent, ForwardComponent,
    RenderTransformComponent, VelocityComponent, InitialAIComponent, StateComponent, ActorDataComponent,
    InitialPositionComponent, AnimatorComponent>;
// Leaves out AnimatorComponent, because AddComponentByActorType adds it for elites and bosses
// alone. If it were listed here, those two types would add it twice.
constexpr auto kMonster = Indices<
    TransformComponent, ForwardComponent, RenderTransformComponent, StateComponent, TagCanBeHurtComponent,
    ActionV2Component, RigibodyComponent, VelocityComponent, BuffComponent, TagMonsterTypeComponent,
    InitialWeaponComponent, WeaponReloadComponent, WeaponComponent, WeaponHeatComponent, WeaponContinueHitComponent,
    InitialAIComponent, ActorDataComponent, InitialPositionComponent, SkillComponent, InterruptComponent,
    ChangeSkinComponent, SpecilContainerComponent>;
// The first nine entries equal those of kSceneInteractionItem, in the same order. Only the last
// one differs: the door's type tag replaces SpecilContainerComponent.
constexpr auto kDoor = Indices<
    AnimatorComponent, TagCanBeHurtComponent, ActionV2Component, InitialPositionComponent, TransformComponent,
    RenderTransformComponent, ActorDataComponent, ForwardComponent, StateComponent, TagDoorTypeComponent>;
// The only table without ActionV2Component, ActorDataComponent and InitialPositionComponent, so
// code that handles every actor type can't rely on these three.
constexpr auto kPhysicsMover = Indices<
    TransformComponent, RenderTransformComponent, PhysicsMoverComponent, VelocityComponent, StateComponent,
    NetPlayerSnapshotsComponent>;
// The components of kSummonRole without BuffComponent and ExoskeletonComponent, 20 in all.
constexpr auto kSubController = Indices<
    VelocityComponent, RigibodyComponent, TagCanBeHurtComponent, SpecilContainerComponent, TagRoleTypeComponent,
    TransformComponent, RenderTransformComponent, ActionV2Component, InitialWeaponComponent, WeaponReloadComponent,
    WeaponComponent, WeaponHeatComponent, WeaponContinueHitComponent, InitialAIComponent, InitialPositionComponent,
    ActorDataComponent, StateComponent, InterruptComponent, ForwardComponent, AnimatorComponent>;

/// Returns the components with which an actor of this type is created.
std::span<const int> ComponentsOf(int actorType) {
    switch (actorType) {
    case EActorType_Role: return kRole;
    case EActorType_Summon: return kSummon;
    case EActorType_SceneInteractionItem: return kSceneInteractionItem;
    case EActorType_SceneItem: return kSceneItem;
    case EActorType_EnergyChest: return kEnergyChest;
    case EActorType_SummonAttack: return kSummonAttack;
    case EActorType_SummonRole: return kSummonRole;
    case EActorType_SummonRobot: return kSummonRobot;
    case EActorType_FootBall: return kFootBall;
    case EActorType_Monster: return kMonster;
    case EActorType_Door: return kDoor;
    case EActorType_PhysicsMover: return kPhysicsMover;
    case EActorType_SubController: return kSubController;
    // Types without a table yield an empty span, not an error.
    default: return {};
    }
}
// clang-format on

}  // namespace

// Adds the components for an actor type. A boss, for example, gets AnimatorComponent and then the
// 22 components of kMonster, so 23 in all, while a plain monster gets just the 22.
void GameEntity::AddComponentByActorType(int actorType) {
    if (actorType == EActorType_Elite || actorType == EActorType_Boss) {
        AddComponent(IndexOf<AnimatorComponent>);
        // Changes the local copy of the type to select kMonster. ComponentsOf has no case for
        // elites and bosses, so they would otherwise end up with the animator alone.
        actorType = EActorType_Monster;
    }
    AddComponent(ComponentsOf(actorType));
}

}  // namespace Quillory
