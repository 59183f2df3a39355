#include "ecs/framework/Systems.h"

#include "core/profiling/ProfilerFactory.h"
#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

/// Counts a system as running while it is in scope.
struct RunningSystem {
    explicit RunningSystem(int& running) : count(++running) {}
    ~RunningSystem() { --count; }
    int& count;
};

/// Adds the system to the list of a phase, if it has this phase.
template <class Phase>
void AddIfInPhase(std::vector<Phase*>& phase, ISystem& system) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back(part);
}

template <class Phase>
void AddIfInPhase(std::vector<TimedSystem<Phase>>& phase, ISystem& system, const char* prefix) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back({part, prefix + TypeName(typeid(system))});
}

}  // namespace

void Systems::Add(std::unique_ptr<ISystem> system) {
    AddIfInPhase(mInitialize, *system);
    AddIfInPhase(mSetUp, *system);
    AddIfInPhase(mFixed, *system, "ECS.FixedUpdate:");
    AddIfInPhase(mExecute, *system, "ECS.FrameUpdate:");
    AddIfInPhase(mCleanup, *system);
    AddIfInPhase(mTearDown, *system);
    AddIfInPhase(mPause, *system);
    mAll.push_back(std::move(system));
}

// Calls all systems of a phase. If one of them ends the battle, the remaining ones are skipped.
template <class System, class Call>
void Systems::Run(std::vector<System>& phase, Call&& call) {
    const int battlesEndedBefore = mBattlesEnded;
    for (System& system : phase) {
        const bool hasBattleEnded = mBattlesEnded != battlesEndedBefore;
        if (hasBattleEnded) return;
        {
            const RunningSystem running(mRunningSystems);
            call(system);
        }
        // `afterSystem` resets removed components and, after a battle, all systems. This has to wait if this phase runs
        // inside a system, which may still use them.
        if (mRunningSystems == 0) afterSystem();
    }
}

void Systems::Initialize() {
    Run(mInitialize, [](IInitializeSystem* system) { system->Initialize(); });
}

void Systems::SetUp() {
    Run(mSetUp, [](ISetupSystem* system) { system->SetUp(); });
}

void Systems::FixedExecute() {
    Run(mFixed, [](auto& timed) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler(timed.name, timed.profiler);
        timed.system->FixedExecute();
    });
}

void Systems::Execute() {
    Run(mExecute, [](auto& timed) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler(timed.name, timed.profiler);
        timed.system->Execute();
    });
}

void Systems::Cleanup() {
    Run(mCleanup, [](ICleanupSystem* system) { system->Cleanup(); });
}

void Systems::TearDown() {
    // If a system ended the battle, the phase in which it runs must not continue.
    ++mBattlesEnded;
    Run(mTearDown, [](ITearDownSystem* system) { system->TearDown(); });
}

void Systems::OnPauseFixedUpdate() {
    Run(mPause, [](IOnPauseFixedUpdateSystem* system) { system->OnPauseFixedUpdate(); });
}

}  // namespace Quillory
