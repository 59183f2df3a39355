#include "ecs/framework/Systems.h"

#include "core/base/ProfilerFactory.h"
#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

template <class Phase>
void Join(std::vector<Phase*>& phase, ISystem& system) {
    if (auto* part = dynamic_cast<Phase*>(&system)) phase.push_back(part);
}

}  // namespace

void Systems::Add(std::unique_ptr<ISystem> system) {
    const std::string& name = TypeName(typeid(*system));
    Join(mInitialize, *system);
    Join(mSetUp, *system);
    if (auto* part = dynamic_cast<IFixedExecuteSystem*>(system.get())) mFixed.push_back({part, "ECS.FixedUpdate:" + name});
    if (auto* part = dynamic_cast<IExecuteSystem*>(system.get())) mExecute.push_back({part, "ECS.FrameUpdate:" + name});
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
