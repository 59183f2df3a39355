/*
 * Loads a particle system when its template is first requested, then advances the loaded ones
 * together in coarse time steps. `GetPSTemplate` fills the dictionary, `Update` passes frame time
 * on to its systems, and `Clear` empties it.
 */
#include "render/effects/GlobalParticlePoolManager.h"

#include "assets/AssetServices.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/time/Time.h"
#include "render/RenderServices.h"
#include "render/effects/BatchedParticleSystem.h"

namespace Quillory {

void GlobalParticlePoolManager::Awake() {
    MonoSingletion::Awake();
    // A duplicate that isn't the singleton must not take over the callback.
    if (Instance() == this)
        Runtime::State<AssetServices>().clearParticles = Bind<&GlobalParticlePoolManager::Clear>(this);
}

BatchedParticleSystem* GlobalParticlePoolManager::GetPSTemplate(const std::string& kPath) {
    // An entry whose system has been destroyed fails this test and is loaded again.
    if (const auto known = m_kTemplateDict.find(kPath); known != m_kTemplateDict.end() && known->second.system)
        return known->second.system.Get();
    if (kPath.empty()) return nullptr;
    PooledObject object(kPath);
    auto* system = object ? object->GetComponentInChildren<BatchedParticleSystem>() : nullptr;
    if (!system) return nullptr;
    object->GetTransform().SetParent(&GetTransform());
    object->GetTransform().SetPosition({});
    // `Clear` releases the job data, so an object reused from its pool needs it again.
    system->CreateJobData();
    m_kTemplateDict[kPath] = {std::move(object), system};
    return system;
}

void GlobalParticlePoolManager::Clear() {
    // The old map lives until the loop ends, so the systems are cleared before their pool handles
    // go.
    for (const auto& [path, shared] : std::exchange(m_kTemplateDict, {})) {
        if (!shared.system) continue;
        shared.system->ReleaseJobData();
        shared.system->OnClear();
    }
}

void GlobalParticlePoolManager::Update() {
    if (Runtime::State<RenderServices>().isPaused.CallOr(false)) return;
    const auto profiler = ProfilerFactory::GetAndStartProfiler("FrameUpdate:GlobalParticleManager");
    UpdateInEditorMode(Time::DeltaTime());
}

void GlobalParticlePoolManager::UpdateInEditorMode(float DeltaTime) {
    m_fRunTime += DeltaTime;
    // With frames of 0.016 s, every third one updates, by 0.048 s.
    if (!(m_fRunTime > m_fUpdateTime)) return;
    const float step = std::exchange(m_fRunTime, 0);
    for (const auto& [path, shared] : m_kTemplateDict) {
        if (shared.system) shared.system->OnUpdate(step);
    }
}

}  // namespace Quillory
