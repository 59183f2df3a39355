#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/crowd/PVE2MassActionComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Makes monsters of the crowd flash and slide back when they are hit. Then they walk on or die.
class PVE2MassActionSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PVE2MassActionSystem() : CommonSystem(Matcher::AllOf<PVE2MassActionComponent>()) {}

    void FixedExecute() override {
        for (const GameEntity& scene : GetEntities()) {
            const Ref<PVE2MassActionComponent> crowd = scene.massActionComponent();
            UpdateMassAction(crowd, crowd->HitEffectMonsterList);
            if (crowd) UpdateMassAction(crowd, crowd->DeadActionMonsterList);
        }
    }

private:
    /// Animates the monsters in one of the component's lists.
    void UpdateMassAction(const Ref<PVE2MassActionComponent>& crowd, std::vector<EntityRef>& list) {
        std::erase_if(list, [](const EntityRef& monster) { return !monster; });
        // `Advance` removes monsters from `list` when their animation ends, so iterate over a copy.
        mUpdatedMonsters = list;
        for (size_t i = 0; crowd && i < mUpdatedMonsters.size(); ++i) {
            GameEntity* monster = mUpdatedMonsters[i].Get();
            if (monster && monster->aiMassAgentComponent()) Advance(*crowd, *monster, *monster->aiMassAgentComponent());
        }
    }

    /// Starts, continues or ends the animation of a monster that was hit.
    static void Advance(PVE2MassActionComponent& crowd, GameEntity& monster, AIMassAgentComponent& agent) {
        // A dying monster is always pushed back, others only by some hits.
        const bool isDying = agent.massActionType == MassActionType::DEAD;
        const bool isPushedBack = isDying || agent.EnablePunckBack;
        switch (agent.massActionState) {
            case MassActionState::NONE: return;
            case MassActionState::START:
                agent.MassActionElapsedTime = 0;
                agent.massActionState = MassActionState::UPDATE;
                if (isPushedBack) BeginPush(monster, agent);
                return BeginFlash(monster, agent);
            case MassActionState::UPDATE:
                agent.MassActionElapsedTime += Time::FixedDeltaTime();
                if (agent.MassActionElapsedTime >= PVE2GamePlayConstant::Get().MonsterPunchBackTime)
                    agent.massActionState = MassActionState::END;
                if (isPushedBack) Push(monster, agent);
                return Flash(monster, agent);
            case MassActionState::END:
                if (isDying) return Die(crowd, monster);
                if (isPushedBack) ResumeWalkingAnimation(monster);
                // Also resets `massActionState`.
                return crowd.RemoveHitEffectMonster(monster);
        }
    }

    static void PauseWalkingAnimation(const GameEntity& monster) {
        if (auto* animator = monster.meshAnimatorComponent()) animator->PauseAnimator(true);
    }
    static void ResumeWalkingAnimation(const GameEntity& monster) {
        if (auto* animator = monster.meshAnimatorComponent()) animator->PauseAnimator(false);
    }

    /// Starts to push the monster back after a hit. Until the push ends, the monster doesn't move its legs.
    static void BeginPush(const GameEntity& monster, AIMassAgentComponent& agent) {
        const auto* transform = monster.transformComponent();
        const auto* actor = monster.actorDataComponent();
        const float distance = actor && actor->profileData ? actor->profileData->punch_back_distance : 0;
        const Vector3 backwards = transform ? -transform->GetForward() : Vector3();
        agent.PunchBackPos = PVE2GamePlayUtils::GetPunchBackPos(monster, backwards, distance);
        PauseWalkingAnimation(monster);
        Push(monster, agent);
    }

    /// Interpolates from the monster's current position, so that the monster slows down towards the end.
    static void Push(const GameEntity& monster, const AIMassAgentComponent& agent) {
        auto* transform = monster.transformComponent();
        if (!transform) return;
        const float duration = PVE2GamePlayConstant::Get().MonsterPunchBackTime;
        const float fraction = duration > 0 ? agent.MassActionElapsedTime / duration : 1;
        transform->SetLerpTime(Time::FixedDeltaTime());
        transform->SetPosition(Lerp(transform->GetPosition(), agent.PunchBackPos, fraction));
    }

    static void BeginFlash(const GameEntity& monster, AIMassAgentComponent& agent) {
        agent.FresnelActionCurentFrame = 0;
        auto* visual = monster.renderTransformComponent();
        if (!visual) return;
        visual->GetCharacterMaterial();
        visual->EnableFresnelEffect(true, Color::White());
        visual->SetFresnelProperty(Color::White(), /*power=*/1, /*intensity=*/0.85f);
    }

    static void Flash(const GameEntity& monster, AIMassAgentComponent& agent) {
        auto* visual = monster.renderTransformComponent();
        if (!visual) return;
        ++agent.FresnelActionCurentFrame;
        const bool isFlashing = agent.FresnelActionCurentFrame < PVE2GamePlayConstant::Get().MonsterHitEffectFrameCount;
        if (isFlashing) visual->SetFresnelProperty(Color::White(), /*power=*/1, /*intensity=*/0.9f);
        else visual->EnableFresnelEffect(false, Color::Black());
    }

    /// Removes a monster whose last animation has ended. The monster drops its experience, which flies to the player in
    /// a low arc when it is collected.
    static void Die(PVE2MassActionComponent& crowd, GameEntity& monster) {
        const EntityRef dead = &monster;
        crowd.RemoveDeadActionMonster(monster);
        PVE2GamePlayUtils::CreateMonsterDropItemItemDirect(monster, LocalPlayer(), /*posOffset=*/{}, /*scale=*/1,
                                                           /*targetHeight=*/0, /*midWayHeight=*/0.5f,
                                                           /*midWayLerp=*/0.2f, /*flySpeed=*/10);
        PVE2GamePlayUtils::PlayDeadEffect(monster);
        PVE2GamePlayUtils::OnDeadCleanActionAndAI(monster);
        // Stopping the monster's actions may have destroyed it already. `DestroyFast` saves time, because it doesn't
        // raise the events of entity groups.
        if (dead) dead->DestroyFast();
    }

    /// The monsters that `UpdateMassAction` is animating. Only a member to reuse its memory.
    std::vector<EntityRef> mUpdatedMonsters;
};

REGISTER_SYSTEM(PVE2MassActionSystem)

}  // namespace Quillory
