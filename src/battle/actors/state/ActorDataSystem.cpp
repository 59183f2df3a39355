#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/ShownHealth.h"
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
            if (actor.isNew) {
                actor.isNew = false;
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
    /// Adds the components that only the local player needs.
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

    /// In football, makes the scenery of the local player's team blue, and that of the other team red.
    static void ChangeColor(const GameEntity& entity, const ActorDataComponent& actor) {
        if (!entity.isLocalPlayer() || GameModelId() != EGameModeType_FootBall) return;
        if (auto* scene = GetSceneComponent<SceneComponent>()) scene->ChangeSceneItemColor(actor.Camp);
    }

    /// Registers players, bots and monsters.
    static void UpdateActorGroup(const GameEntity& entity, const ActorDataComponent& actor) {
        const int32_t type = actor.actorType;
        const bool isMonster = type >= EActorType_Monster && type <= EActorType_Boss;
        if (type != EActorType_Role && !isMonster) return;
        auto* registry = GetSceneComponent<ActorGroupComponent>();
        if (registry) registry->UpdateGroupData(static_cast<int32_t>(entity.Index()), actor.agentId);
    }

    /// Reports the actor's health or shield.
    static void TriggerHpChange(const GameEntity& entity, ActorDataComponent& actor) {
        if (!actor.isHpChange && !actor.isSpChange) return;
        actor.isHpChange = actor.isSpChange = false;

        HpChangeEvent record = ShownHealth(actor);
        if (actor.actorType != EActorType_SubController) return RaiseEvent(record);

        // A drone or another actor that a player steers. Its health is shown to this player.
        record.actorIndex = entity.ownIndex();
        RaiseEvent(Quillory_ECS_UI_SubControllerHpChange, record);
    }

    static void TriggerScoreChange(const GameEntity& entity, ActorDataComponent& actor) {
        if (!actor.isScoreNew) return;
        actor.isScoreNew = false;
        // A listener of the last event may have destroyed the entity.
        if (entity.BeDestory()) return;
        RaiseEvent(PersonScoreInfoEvent{.actorIndex = static_cast<int32_t>(entity.Index()), .score = actor.score});
    }

    /// Counts and reports how long a player has been steering a drone or another actor with a limited lifetime.
    static void HandlSubControllerDestroyTime(const GameEntity& entity, ActorDataComponent& actor) {
        const bool isSteered =
            actor.actorType == EActorType_SubController && actor.actorStatus == ActorDataComponent::kHasSpawned;
        if (!isSteered || actor.destroyTime == 0) return;
        actor.passTime += GameCoreSchedule::fixedDeltaTime() * 1000;
        RaiseEvent(SubControllerTimeChangeEvent{
            .ownerIndex = entity.ownIndex(), .passed = ToInt(actor.passTime), .lifetime = ToInt(actor.destroyTime)});
    }
};

REGISTER_SYSTEM(ActorDataSystem)

}  // namespace Quillory
