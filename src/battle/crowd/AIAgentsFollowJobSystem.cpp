#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"
#include "battle/actors/ragdoll/RagdollComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/FollowJobs.h"
#include "battle/crowd/ZivIdarIviduve.h"
#include "battle/match/loading/BattleStart.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/application/Application.h"
#include "engine/navigation/Navigation.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Moves the crowd with `FollowJobs`, which start in a fixed step and run in parallel with the rest of the frame. The
/// results are always applied at the end of the frame, so that the course of the battle doesn't depend on the speed of
/// the device.
class AIAgentsFollowJobSystem final : public CommonSystem<GameEntity>,
                                      public IFixedExecuteSystem,
                                      public ICleanupSystem,
                                      public ITearDownSystem {
public:
    AIAgentsFollowJobSystem()
        : CommonSystem(Matcher::AllOf<IdComponent, AIMassAgentComponent>().NoneOf<ParabolaComponent>()) {}

    void FixedExecute() override {
        if (count() > 0 && !InFlight() && !BattleStart::PreloadingResource()) UpdateAgentFollowJob();
    }

    void Cleanup() override {
        if (!std::exchange(InFlight(), false)) return;
        mJobs.Complete();
        const ProfilerSample sample("MJS.UpdateVelocities");
        for (size_t i = 0; i < entities.size(); ++i) {
            if (const GameEntity* monster = entities[i].Get()) WriteBack(*monster, mJobs.agents[i]);
        }
    }

    void TearDown() override {
        mJobs.Complete();
        InFlight() = false;
    }

private:
    static bool& InFlight() { return PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight; }

    static bool IsPushedOrRagdoll(const GameEntity& monster) {
        const auto* ragdoll = monster.ragdollComponent();
        return (ragdoll && ragdoll->InRagdollSim()) || monster.aiMassAgentComponent()->IsPunchedBack();
    }

    static bool IsFallingOrLying(const GameEntity& monster) {
        const auto* falling = monster.monsterFallingComponent();
        return falling && !falling->CanUpdateHeight();
    }

    void UpdateAgentFollowJob() {
        const PVE2GamePlayConstant& pve = PVE2GamePlayConstant::Get();
        const GameEntity* player = Crowd::FindPlayer();
        mJobs.playerPos = player ? PositionOf(*player) : Vector3();
        mJobs.mesh = Navigation::Mesh();
        mJobs.graph = ZivIdarIviduve::Get().Graph();
        mJobs.deltaTime = Time::DeltaTime();
        mJobs.avoids = pve.EnableAgentLocalAvoidance;
        mJobs.CheckAvoidDistance = pve.CheckAvoidDistance;
        ReadAgents();
        mJobs.Schedule(entities.size() / std::max(Application::Current().device.processorCount, 1));
        nFollowJobStartFrame = Time::FrameCount();
        InFlight() = true;
    }

    void ReadAgents() {
        const ProfilerSample sample("MJS.Convert");
        entities.clear();
        mJobs.agents.clear();
        for (GameEntity& monster : GetEntities()) {
            const MassAgent* agent = Crowd::AgentOf(monster);
            const auto* transform = monster.transformComponent();
            if (!agent || !transform) continue;
            entities.emplace_back(&monster);
            FollowJobs::Agent& copy = mJobs.agents.emplace_back();
            copy.data = agent->GetData(mJobs.playerPos);
            copy.data.disableNavMeshMap = monster.HasComponent<PVE2MonsterFallingComponent>();
            copy.position = transform->GetPosition();
            copy.rotation = transform->GetRotation();
            copy.dead = HasState(monster, State::Dead);
            if (IsPushedOrRagdoll(monster) || IsFallingOrLying(monster)) copy.data.Speed = 0;
            else copy.velocity = agent->Velocity;
        }
    }

    void WriteBack(const GameEntity& monster, const FollowJobs::Agent& moved) const {
        MassAgent* agent = Crowd::AgentOf(monster);
        if (!agent || moved.dead || IsPushedOrRagdoll(monster) || Crowd::IsParked(moved.position)) return;
        agent->GetTransform().SetPositionAndRotation(moved.position, moved.rotation);
        agent->Velocity = moved.velocity;
        agent->Location = moved.location;
        if (auto* velocity = monster.velocityComponent()) velocity->SetBase_velocity(moved.velocity);
        if (IsFallingOrLying(monster)) return;

        if (!agent->Location) {
            const ProfilerSample sample("MJS.FindNavMeshLocation");
            agent->Location = mJobs.graph.Nearest(moved.position, FollowJobs::NavMeshQueryRadius);
        }
        if (moved.velocity.Length() > 0.001f) {
            const auto frames = static_cast<float>(Time::FrameCount() + 1 - nFollowJobStartFrame);
            monster.transformComponent()->SetLerpTime(TimeManager::LogicFrameDeltaTime() * frames);
        }
        monster.aiMassAgentComponent()->UpdateSpeed(mJobs.playerPos);
        if (auto* animator = monster.meshAnimatorComponent()) _setMeshAnimator(*animator);
    }

    static void _setMeshAnimator(MeshAnimatorComponent& animator) {
        using Pve = PVE2GamePlayConstant;
        if (!Pve::Get().MonsterUseShaderAnimator || !animator.IsPlaying(Pve::MeshAnimFall_1))
            animator.Play(Pve::MeshAnimRun_1);
    }

    /// The monsters that are being moved, in the same order as `mJobs.agents`.
    std::vector<EntityRef> entities;
    FollowJobs mJobs;
    uint64_t nFollowJobStartFrame = 0;
};

REGISTER_SYSTEM(AIAgentsFollowJobSystem)

}  // namespace Quillory
