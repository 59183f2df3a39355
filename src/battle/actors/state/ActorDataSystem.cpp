#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/events/HealthEvents.h"
#include "battle/events/ScoreEvents.h"
#include "battle/events/SubControllerEvents.h"
#include "battle/match/SceneComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

/// Finishes the setup of new actors, and reports changes in health, score and remaining time.
class ActorDataSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ActorDataSystem() : CommonSystem(Matcher::AllOf<ActorDataComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            ActorDataComponent& actor = *entity.actorDataComponent();
            if (std::exchange(actor.isNew, false)) {
                if (HasLocalPlayerId(entity)) InitialLocalPlayer(entity);
                ChangeColor(entity, actor);
                UpdateActorGroup(entity, actor);
            }
            TriggerHpChange(entity, actor);
            TriggerScoreChange(entity, actor);
            HandlSubControllerDestroyTime(entity, actor);
        }
    }

private:
    static void InitialLocalPlayer(GameEntity& entity) {
        static constexpr int kNewSync[] = {IndexOf<InputStateComponent>, IndexOf<LocalPlayerSnapshotComponent>,
                                           IndexOf<ClientMoveListComponent>};
        static constexpr int kControls[] = {
            IndexOf<InputComponent>,           IndexOf<CameraComponent>,       IndexOf<OcclusionCullingComponent>,
            IndexOf<LocalControlComponent>,    IndexOf<WeaponZoomComponent>,   IndexOf<WeaponChargeComponent>,
            IndexOf<WeaponCrossHairComponent>, IndexOf<ScreenAimingComponent>, IndexOf<WeaponMeleeComponent>,
            IndexOf<WatchPlayerComponent>,     IndexOf<PickUpItemComponent>,   IndexOf<PartsInfoComponent>};
        if (IsNewSyncMode()) entity.AddComponent(kNewSync);
        else entity.AddComponent(IndexOf<PhysicSyncSendComponent>);
        entity.AddComponent(kControls);
        GetFightGame()->localPlayer = &entity;
    }

    static void ChangeColor(const GameEntity& entity, const ActorDataComponent& actor) {
        if (!entity.isLocalPlayer() || GameModelId() != EGameModeType_FootBall) return;
        if (auto* scene = GetSceneComponent<SceneComponent>()) scene->ChangeSceneItemColor(actor.Camp);
    }

    static void UpdateActorGroup(const GameEntity& entity, const ActorDataComponent& actor) {
        const int32_t type = actor.actorType;
        if (type != EActorType_Role && (type < EActorType_Monster || type > EActorType_Boss)) return;
        auto* registry = GetSceneComponent<ActorGroupComponent>();
        if (registry) registry->UpdateGroupData(static_cast<int32_t>(entity.Index()), actor.agentId);
    }

    static void TriggerHpChange(const GameEntity& entity, ActorDataComponent& actor) {
        if (!actor.isHpChange && !actor.isSpChange) return;
        actor.isHpChange = actor.isSpChange = false;
        const bool isSubController = actor.actorType == EActorType_SubController;
        const bool isHealth = actor.curSp == 0 || actor.maxSp == 0;
        RaiseEvent(
            isSubController ? Quillory_ECS_UI_SubControllerHpChange : Quillory_ECS_UI_HpChange,
            HpChangeEvent{.actorIndex = isSubController ? entity.ownIndex() : static_cast<int32_t>(entity.Index()),
                          .isHealth = isHealth,
                          .max = isHealth ? actor.maxHp : actor.maxSp,
                          .now = isHealth ? actor.curHp : actor.curSp});
    }

    static void TriggerScoreChange(const GameEntity& entity, ActorDataComponent& actor) {
        if (!std::exchange(actor.isScoreNew, false) || entity.BeDestory()) return;
        RaiseEvent(PersonScoreInfoEvent{.actorIndex = static_cast<int32_t>(entity.Index()), .score = actor.score});
    }

    static void HandlSubControllerDestroyTime(const GameEntity& entity, ActorDataComponent& actor) {
        if (actor.actorType != EActorType_SubController || actor.destroyTime == 0 || actor.actorStatus != 1) return;
        actor.passTime += GameCoreSchedule::fixedDeltaTime() * 1000;
        RaiseEvent(SubControllerTimeChangeEvent{
            .ownerIndex = entity.ownIndex(), .passed = ToInt(actor.passTime), .lifetime = ToInt(actor.destroyTime)});
    }
};

REGISTER_SYSTEM(ActorDataSystem)

}  // namespace Quillory
