#include "ecs/framework/Systems.h"

#include "core/profiling/ProfilerFactory.h"
#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

struct RunningSystem {
    explicit RunningSystem(int& running) : count(++running) {}
    ~RunningSystem() { --count; }
    int& count;
};

template <class Phase>
void AddToPhase(std::vector<Phase*>& phase, ISystem& system) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back(part);
}

template <class Phase>
void AddToPhase(std::vector<TimedSystem<Phase>>& phase, ISystem& system, const char* prefix) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back({part, prefix + TypeName(typeid(system))});
}

}  // namespace

void Systems::Add(std::unique_ptr<ISystem> system) {
    AddToPhase(mInitialize, *system);
    AddToPhase(mSetUp, *system);
    AddToPhase(mFixed, *system, "ECS.FixedUpdate:");
    AddToPhase(mExecute, *system, "ECS.FrameUpdate:");
    AddToPhase(mCleanup, *system);
    AddToPhase(mTearDown, *system);
    AddToPhase(mPause, *system);
    mAll.push_back(std::move(system));
}

template <class Phase, class Call>
void Systems::Run(std::vector<Phase>& phase, Call&& call) {
    const int battle = mBattlesEnded;
    for (Phase& system : phase) {
        if (mBattlesEnded != battle) return;
        {
            const RunningSystem running(mRunningSystems);
            call(system);
        }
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
    ++mBattlesEnded;
    Run(mTearDown, [](ITearDownSystem* system) { system->TearDown(); });
}

void Systems::OnPauseFixedUpdate() {
    Run(mPause, [](IOnPauseFixedUpdateSystem* system) { system->OnPauseFixedUpdate(); });
}

}  // namespace Quillory
