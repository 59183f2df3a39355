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
        if (count() > 0 && !AreJobsRunning() && !BattleStart::PreloadingResource()) UpdateAgentFollowJob();
    }

    /// Called at the end of the frame. Waits for the jobs, and applies their results.
    void Cleanup() override {
        if (!AreJobsRunning()) return;
        SetJobsRunning(false);
        mJobs.Complete();
        const ProfilerSample sample("MJS.UpdateVelocities");
        for (size_t i = 0; i < entities.size(); ++i) {
            if (const GameEntity* monster = entities[i].Get()) WriteBack(*monster, mJobs.agents[i]);
        }
    }

    void TearDown() override {
        mJobs.Complete();
        SetJobsRunning(false);
    }

private:
    // Other systems also check this flag: they don't change the monsters' destinations while the jobs are running.
    static bool AreJobsRunning() { return PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight; }
    static void SetJobsRunning(bool running) { PVE2GamePlayConstant::Get().IsAgentFollowSystemInFlight = running; }

    static bool IsPushedOrRagdoll(const GameEntity& monster) {
        const auto* ragdoll = monster.ragdollComponent();
        return (ragdoll && ragdoll->InRagdollSim()) || monster.aiMassAgentComponent()->IsPunchedBack();
    }

    static bool IsFallingOrLying(const GameEntity& monster) {
        const auto* falling = monster.monsterFallingComponent();
        return falling && !falling->CanUpdateHeight();
    }

    /// Starts the jobs that move the crowd by one step. `Cleanup` applies their results at the end of the frame.
    void UpdateAgentFollowJob() {
        const PVE2GamePlayConstant& pve = PVE2GamePlayConstant::Get();
        const GameEntity* player = Crowd::FindPlayer();
        mJobs.playerPos = player ? PositionOf(*player) : Vector3();
        mJobs.mesh = Navigation::Mesh();
        // The path finder of the crowd has its own copy of the navigation mesh.
        const ZivIdarIviduve& pathFinder = ZivIdarIviduve::Get();
        mJobs.graph = pathFinder.Graph();
        mJobs.deltaTime = Time::DeltaTime();
        // Monsters avoid each other until they are this close to the player.
        mJobs.avoids = pve.EnableAgentLocalAvoidance;
        mJobs.CheckAvoidDistance = pve.CheckAvoidDistance;
        ReadAgents();

        const size_t agentsPerProcessor = entities.size() / std::max(Application::Current().device.processorCount, 1);
        mJobs.Schedule(/*agentPerJob=*/std::max<size_t>(agentsPerProcessor, 1));
        nFollowJobStartFrame = Time::FrameCount();
        SetJobsRunning(true);
    }

    /// Copies the data of all monsters for the jobs.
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
            // The jobs put monsters back on the navigation mesh, except for those that are about to fall over an edge.
            copy.data.disableNavMeshMap = monster.HasComponent<PVE2MonsterFallingComponent>();
            copy.position = transform->GetPosition();
            copy.rotation = transform->GetRotation();
            copy.dead = HasState(monster, State::Dead);
            // The jobs don't move a monster with a speed of 0. Its velocity is 0, too.
            const bool isWalking = !IsPushedOrRagdoll(monster) && !IsFallingOrLying(monster);
            if (isWalking) copy.velocity = agent->Velocity;
            else copy.data.Speed = 0;
        }
    }

    /// Applies the results of the jobs to a monster, and prepares the monster for the next step.
    void WriteBack(const GameEntity& monster, const FollowJobs::Agent& moved) const {
        MassAgent* agent = Crowd::AgentOf(monster);
        if (!agent || moved.dead || Crowd::IsWaitingOutsideMap(moved.position)) return;
        // The push or the ragdoll has moved the monster in the meantime.
        if (IsPushedOrRagdoll(monster)) return;
        agent->GetTransform().SetPositionAndRotation(moved.position, moved.rotation);
        agent->Velocity = moved.velocity;
        agent->Location = moved.location;
        if (auto* velocity = monster.velocityComponent()) velocity->SetBase_velocity(moved.velocity);
        // A fall has its own animations, and the monster isn't on the navigation mesh.
        if (IsFallingOrLying(monster)) return;

        // The next path search starts at this location.
        if (!agent->Location) {
            const ProfilerSample sample("MJS.FindNavMeshLocation");
            agent->Location = mJobs.graph.Nearest(moved.position, FollowJobs::NavMeshQueryRadius);
        }

        const bool isMoving = moved.velocity.Length() > 0.001f;
        if (isMoving) LetVisibleModelFollow(monster);
        // Whether the monster walks or runs depends on its distance from the player.
        monster.aiMassAgentComponent()->UpdateSpeed(mJobs.playerPos);
        if (auto* animator = monster.meshAnimatorComponent()) _setMeshAnimator(*animator);
    }

    /// Lets the visible model move smoothly to the monster's new position. This takes one fixed step for each frame
    /// that the jobs have taken.
    void LetVisibleModelFollow(const GameEntity& monster) const {
        const auto frames = static_cast<float>(Time::FrameCount() + 1 - nFollowJobStartFrame);
        monster.transformComponent()->SetLerpTime(TimeManager::LogicFrameDeltaTime() * frames);
    }

    /// Plays the running animation, but doesn't interrupt a fall.
    static void _setMeshAnimator(MeshAnimatorComponent& animator) {
        using Pve = PVE2GamePlayConstant;
        const bool isFalling = Pve::Get().MonsterUseShaderAnimator && animator.IsPlaying(Pve::MeshAnimFall_1);
        if (!isFalling) animator.Play(Pve::MeshAnimRun_1);
    }

    /// The monsters that are being moved, in the same order as `mJobs.agents`.
    std::vector<EntityRef> entities;
    FollowJobs mJobs;
    /// Frame in which the jobs were started.
    uint64_t nFollowJobStartFrame = 0;
};

REGISTER_SYSTEM(AIAgentsFollowJobSystem)

}  // namespace Quillory
