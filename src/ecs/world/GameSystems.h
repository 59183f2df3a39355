#pragma once

#include "ecs/framework/WorldList.h"

namespace Quillory {

/// The systems of the battle world, in the order in which every phase runs them. Systems in `UNNUMBERED` also run at
/// their position, but are left out of the `GameSystems` enumeration, so that the other values stay the same.
#define GAME_SYSTEMS(X, UNNUMBERED)              \
    X(InterruptSystem)                           \
    X(ActorDataSystem)                           \
    X(ChangeSkinSystem)                          \
    X(InitialWeaponSystem)                       \
    X(KillInfoSystem)                            \
    X(StateSystem)                               \
    X(PVE2MassActionSystem)                      \
    X(AIAgentSystem)                             \
    X(AIAnyPathUpdateSystem)                     \
    X(FormationControlSystem)                    \
    X(AIAgentsFollowJobSystem)                   \
    UNNUMBERED(ViewDragSystem)                   \
    UNNUMBERED(ClientPredictionSystem)           \
    UNNUMBERED(EntityInterpolationSystem)        \
    X(ForwardSystem)                             \
    X(WeaponSystem)                              \
    X(DirectSyncObjectSendSystem)                \
    X(PhysicSyncSendSystem)                      \
    X(BuffSystem)                                \
    X(ExoskeletonSystem)                         \
    X(AnimatorSystem)                            \
    X(BulletSystem)                              \
    X(RenderSyncSystem)                          \
    X(MassAgentRenderSyncSystem)                 \
    X(ViewInputSampleSystem)                     \
    X(ScreenAimingSystem)                        \
    X(PVEScreenAimingV2System)                   \
    X(CameraSystem)                              \
    X(OcclusionCullingSystem)                    \
    X(SpecilContainerSystem)                     \
    X(PoisonCircleSystem)                        \
    X(BloodUpdateSystem)                         \
    X(GrenadeSystem)                             \
    X(ParabolaSystem)                            \
    X(AIAgentFallingSystem)                      \
    X(CheckGroundSystem)                         \
    X(SmoothRotateSystem)                        \
    X(ParallelRotateSystem)                      \
    X(SceneGfxControlSystem)                     \
    X(SkillSystem)                               \
    X(InitBattleSystem)                          \
    X(DamageReceiveSystem)                       \
    X(DropEntityCountSystem)                     \
    X(ActorBattleInfoSystem)                     \
    X(SceneScoreSystem)                          \
    X(PreCreateActorSystem)                      \
    X(SceneRemainSystem)                         \
    X(RushHourSystem)                            \
    X(WeaponMeleeSystem)                         \
    X(RoundOverSystem)                           \
    X(RoundStartSystem)                          \
    X(RoundReadySystem)                          \
    X(SceneTimeSystem)                           \
    X(WeaponUIChangeSystem)                      \
    X(UsePhraseSystem)                           \
    X(EmojiSystem)                               \
    X(PveActorExpSystem)                         \
    X(FootBallAnimatorSystem)                    \
    X(WeaponZoomSystem)                          \
    X(WeaponChargeSystem)                        \
    X(WeaponCrossHairSystem)                     \
    X(WeaponReloadSystem)                        \
    X(MvpDataSystem)                             \
    X(SkillResultSystem)                         \
    X(GoalResultSystem)                          \
    X(EntitySurvivalSystem)                      \
    X(DamageInfoSystem)                          \
    X(LocalDamageDispatchSystem)                 \
    X(LocalDamageReqSystem)                      \
    X(ActionV2System)                            \
    UNNUMBERED(PhysicSyncReciveSystem)           \
    X(WeaponHeatSystem)                          \
    X(AIInputSystem)                             \
    UNNUMBERED(ParkourAIInputSystem)             \
    X(InputSystem)                               \
    UNNUMBERED(ClientPhyscisMoverSimulateSystem) \
    X(RigibodySystem)                            \
    UNNUMBERED(InputStateSampleSystem)           \
    X(ClientSimulateMoveSystem)                  \
    UNNUMBERED(ClientMoveCmdSendSystem)          \
    UNNUMBERED(WatchPlayerSystem)                \
    X(PickUpItemSystem)                          \
    X(WeaponContinueHitSystem)                   \
    X(SceneItemSystem)                           \
    X(WeaponCrossHairUpdateSystem)               \
    UNNUMBERED(CollectableItemRenderSyncSystem)  \
    X(DropEntityRefreshSystem)                   \
    UNNUMBERED(CollectableItemJobSystem)         \
    X(PVE2ReboundBulletJobSystem)                \
    X(PVE2SkillEffectJobSystem)                  \
    X(MeshAnimatorSystem)                        \
    X(NormalSpawnSystem)                         \
    X(PVE2GameModeSystem)                        \
    X(PVEDynamicAreaInterruptJobSystem)          \
    X(PVE2SceneAreaJobSystem)                    \
    X(AIAgentPauseLogicSystem)                   \
    X(PVE2BulletWithstandJobSystem)

GAME_SYSTEMS(SYSTEM_FORWARD, SYSTEM_FORWARD)

enum class GameSystems {
#define NUMBER(Class) Quillory_ECS_GameCore_##Class,
#define NO_NUMBER(Class)
    GAME_SYSTEMS(NUMBER, NO_NUMBER)
#undef NO_NUMBER
#undef NUMBER
};

}  // namespace Quillory
