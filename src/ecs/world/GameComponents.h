/*
 * Numbers the component classes of the battle world at compile time. One macro list is expanded
 * three times: into forward declarations, into enumerators, and into ComponentIndex
 * specialisations that lead from a class to its enumerator's value. The order matters, because a
 * specialisation needs both the declared class and the finished enum. The classes are only
 * declared here, so tables of indices can be written without including each component's header.
 * The numbers are valid within this world alone: the AI world counts from its own list, so
 * AnimatorComponent here and AIContextComponent there both have index 1.
 */
#pragma once

#include "ecs/framework/WorldList.h"

namespace Quillory {

/// The components of the battle world, except `IdComponent`, with the names of their accessors in `GameEntity`. A
/// component's position in this list is its index and must never change: append new components, and don't sort or
/// rename any.
// clang-format off
#define GAME_COMPONENTS(X)                                              \
    X(AnimatorComponent, animatorComponent)                             \
    X(BuffComponent, buffComponent)                                     \
    X(ForwardComponent, forwardComponent)                               \
    X(InputComponent, inputComponent)                                   \
    X(LocalControlComponent, localControlComponent)                     \
    X(OcclusionCullingComponent, occlusionCullingComponent)             \
    X(PhysicSyncSendComponent, physicSyncSendComponent)                 \
    X(PhysicSyncReciveComponent, physicSyncReciveComponent)             \
    X(RenderTransformComponent, renderTransformComponent)               \
    X(RenderRotateComponent, renderRotateComponent)                     \
    X(RigibodyComponent, rigibodyComponent)                             \
    X(SkillComponent, skillComponent)                                   \
    X(SpecilContainerComponent, specilContainerComponent)               \
    X(TransformComponent, transformComponent)                           \
    X(VelocityComponent, velocityComponent)                             \
    X(ActorDataComponent, actorDataComponent)                           \
    X(StateComponent, stateComponent)                                   \
    X(ActorGroupComponent, actorGroupComponent)                         \
    X(SceneComponent, sceneComponent)                                   \
    X(SceneInfoComponent, sceneInfo)                                    \
    X(AgentComponent, agentComponent)                                   \
    X(AIBoidsAgentComponent, aiBoidsAgentComponent)                     \
    X(AIMassAgentComponent, aiMassAgentComponent)                       \
    X(PlayerCollectableItemComponent, playerCollectableItemComponent)   \
    X(WeaponComponent, weaponComponent)                                 \
    X(BulletComponent, bulletComponent)                                 \
    X(DamageInfoComponent, damageInfoComponent)                         \
    X(PoisonCircleComponent, poisonCircleComponent)                     \
    X(GrenadeComponent, grenade)                                        \
    X(ParabolaComponent, parabolaComponent)                             \
    X(FootBallComponent, footballComponent)                             \
    X(SmoothRotateComponent, smoothRotateComponent)                     \
    X(DisabledComponent, disabledComponent)                             \
    X(TagDoorTypeComponent, tagDoorTypeComponent)                       \
    X(TagMonsterTypeComponent, tagMonsterTypeComponent)                 \
    X(TagSceneItemTypeComponent, tagSceneItemTypeComponent)             \
    X(TagRoleTypeComponent, tagRoleTypeComponent)                       \
    X(SceneGfxControlComponent, sceneGfxControlComponent)               \
    X(InitialWeaponComponent, initialWeaponComponent)                   \
    X(ChangeSkinComponent, changeSkinComponent)                         \
    X(InitialPositionComponent, initialPositionComponent)               \
    X(InitialAIComponent, initialAIComponent)                           \
    X(TagCanBeHurtComponent, tagCanBeHurtComponent)                     \
    X(InitBattleComponent, initBattleComponent)                         \
    X(DamageReceiveComponent, damageReceiveComponent)                   \
    X(DropEntityCountComponent, dropEntityCountComponent)               \
    X(ActorBattleInfoComponent, actorBattleInfoComponent)               \
    X(KillInfoComponent, killInfoComponent)                             \
    X(SceneScoreComponent, sceneScoreComponent)                         \
    X(PreCreateActorComponent, preCreateActorComponent)                 \
    X(SceneRemainComponent, sceneRemainComponent)                       \
    X(RushHourComponent, rushHourComponent)                             \
    X(RoundOverComponent, roundOverComponent)                           \
    X(RoundStartComponent, roundStartComponent)                         \
    X(RoundReadyComponent, roundReadyComponent)                         \
    X(SceneTimeComponent, sceneTimeComponent)                           \
    X(WeaponUIChangeComponent, weaponUIChangeComponent)                 \
    X(UsePhraseComponent, usePhraseComponent)                           \
    X(WeaponZoomComponent, weaponZoomComponent)                         \
    X(WeaponChargeComponent, weaponChargeComponent)                     \
    X(WeaponCrossHairComponent, weaponCrossHairComponent)               \
    X(ScreenAimingComponent, screenAimingComponent)                     \
    X(WeaponReloadComponent, weaponReloadComponent)                     \
    X(MvpDataComponent, mvpDataComponent)                               \
    X(SkillResultComponent, skillResultComponent)                       \
    X(GoalResultComponent, goalResultComponent)                         \
    X(EntitySurvivalComponent, entitySurvivalComponent)                 \
    X(WeaponMeleeComponent, weaponMeleeComponent)                       \
    X(InputStateComponent, inputStateComponent)                         \
    X(ClientMoveListComponent, clientMoveListComponent)                 \
    X(LocalPlayerSnapshotComponent, localPlayerSnapshotComponent)       \
    X(WatchPlayerComponent, watchPlayerComponent)                       \
    X(NetPlayerSnapshotsComponent, netPlayerSnapshotsComponent)         \
    X(DirectSyncObjectStateComponent, directSyncObjectStateComponent)   \
    X(InterruptComponent, interruptComponent)                           \
    X(AIInputComponent, aiInputComponent)                               \
    X(PickUpItemComponent, pickUpItemComponent)                         \
    X(PartsInfoComponent, partsInfoComponent)                           \
    X(PhysicsMoverComponent, physicsMoverComponent)                     \
    X(WeaponHeatComponent, weaponHeatComponent)                         \
    X(ExoskeletonComponent, exoskeletonComponent)                       \
    X(WeaponContinueHitComponent, weaponContinueHitComponent)           \
    X(ActionV2Component, actionV2Component)                             \
    X(BattleRoyaleFollowComponent, battleRoyaleFollowComponent)         \
    X(EmojiComponent, emojiComponent)                                   \
    X(DropEntityRefreshComponent, dropEntityRefreshComponent)           \
    X(ActorExpComponent, actorExpComponent)                             \
    X(ActorBornEffectComponent, actorBornEffectComponent)               \
    X(ActorLocalSkillEffectComponent, actorLocalSkillEffectComponent)   \
    X(RagdollComponent, ragdollComponent)                               \
    X(PVE2SceneRagdollPoolComponent, sceneRagdollPoolComponent)         \
    X(PVE2SceneLightComponent, sceneLightComponent)                     \
    X(LocalDamageInfoComponent, localDamageInfoComponent)               \
    X(MeshAnimatorComponent, meshAnimatorComponent)                     \
    X(CameraComponent, cameraComponent)                                 \
    X(BoidsFormationComponent, boidsFormationComponent)                 \
    X(FormationUnitComponent, formationUnitComponent)                   \
    X(NormalSpawnComponent, normalSpawnComponent)                       \
    X(PVE2MonsterDataComponent, monsterDataComponent)                   \
    X(PVE2MassActionComponent, massActionComponent)                     \
    X(PVE2BattleDataComponent, pveBattleDataComponent)                  \
    X(PVE2SceneAreaComponent, sceneAreaComponent)                       \
    X(BulletTrackComponent, bulletTrackComponent)                       \
    X(BulletTurnBackComponent, bulletTurnBackComponent)                 \
    X(BulletBounceComponent, bulletBounceComponent)                     \
    X(BulletChargeMissibleComponent, bulletChargeMissibleComponent)     \
    X(BulletDamagedRecordComponent, bulletDamagedRecordComponent)       \
    X(PVE2MonsterFallingComponent, monsterFallingComponent)             \
    X(LocalDamageReqComponent, localDamageReqComponent)                 \
    X(TagMonsterBulletComponent, tagMonsterBulletComponent)             \
    X(TagRoleBulletComponent, tagRoleBulletComponent)                   \
    X(BulletWithstandComponent, bulletWithstandComponent)               \
    X(BulletSplitComponent, bulletSplitComponent)                       \
    X(SceneAIAgentsTransformComponent, sceneAIAgentsTransformComponent)
// clang-format on

GAME_COMPONENTS(COMPONENT_FORWARD)

enum class GameComponents { Quillory_ECS_IdComponent, GAME_COMPONENTS(COMPONENT_MEMBER) };

// Makes the index of one class available as a compile-time constant. For TransformComponent, the
// pasted name is Quillory_ECS_GameCore_TransformComponent. Its value is 14, because the id takes 0
// and 13 components come before it in the list. The prefix must be the same as in
// COMPONENT_MEMBER, or the name won't be found. The cast is needed because a scoped enum doesn't
// convert to int by itself; in return, the id enumerator can have the same name in the enum of
// another world. The accessor parameter has no use here, but the list passes two arguments to each
// macro.
#define GAME_COMPONENT_INDEX(Class, accessor) \
    template <>                               \
    struct ComponentIndex<Class>              \
        : std::integral_constant<int, static_cast<int>(GameComponents::Quillory_ECS_GameCore_##Class)> {};
// Creates the specialisations for the whole list. They have to be visible before any code uses the
// index of a class, since C++ doesn't allow a specialisation after the template has been
// instantiated for that class. A class that is listed twice doesn't compile, because the enum
// would then have two enumerators of the same name. An entry inserted in the middle does compile,
// but moves everything after it: one placed before VelocityComponent would change its index from
// 15 to 16. The helper macro is removed afterwards, while GAME_COMPONENTS stays defined, so that
// other headers can expand it.
GAME_COMPONENTS(GAME_COMPONENT_INDEX)
#undef GAME_COMPONENT_INDEX

}  // namespace Quillory
