#include "ecs/framework/Systems.h"

#include "core/base/ProfilerFactory.h"
#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

template <class Phase>
void Join(std::vector<Phase*>& phase, ISystem& system) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back(part);
}

template <class Phase>
void Join(std::vector<TimedSystem<Phase>>& phase, ISystem& system, const char* prefix) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back({part, prefix + TypeName(typeid(system))});
}

}  // namespace

void Systems::Add(std::unique_ptr<ISystem> system) {
    Join(mInitialize, *system);
    Join(mSetUp, *system);
    Join(mFixed, *system, "ECS.FixedUpdate:");
    Join(mExecute, *system, "ECS.FrameUpdate:");
    Join(mCleanup, *system);
    Join(mTearDown, *system);
    Join(mPause, *system);
    mAll.push_back(std::move(system));
}

void Systems::Initialize() {
    for (IInitializeSystem* system : mInitialize) system->Initialize();
}

void Systems::SetUp() {
    for (ISetupSystem* system : mSetUp) system->SetUp();
}

void Systems::FixedExecute() {
    for (const auto& [system, name] : mFixed) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler(name);
        system->FixedExecute();
    }
}

void Systems::Execute() {
    for (const auto& [system, name] : mExecute) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler(name);
        system->Execute();
    }
}

void Systems::Cleanup() {
    for (ICleanupSystem* system : mCleanup) system->Cleanup();
}

void Systems::TearDown() {
    for (ITearDownSystem* system : mTearDown) system->TearDown();
}

void Systems::OnPauseFixedUpdate() {
    for (IOnPauseFixedUpdateSystem* system : mPause) system->OnPauseFixedUpdate();
}

}  // namespace Quillory
