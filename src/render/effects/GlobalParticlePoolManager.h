#pragma once

#include <map>

#include "assets/pools/PoolHandle.h"
#include "core/managers/MonoSingletion.h"

namespace Quillory {

class BatchedParticleSystem;

/// Keeps one particle system for each template path, which all emitters with this path share. Updates the particle
/// systems unless the battle is paused.
class GlobalParticlePoolManager final : public MonoSingletion<GlobalParticlePoolManager> {
public:
    /// Minimum time between updates, in seconds. Each update covers the time since the previous one.
    static constexpr float m_fUpdateTime = 0.033333335f;

    /// Returns the shared particle system of a template; null if the template is missing or has none.
    BatchedParticleSystem* GetPSTemplate(const std::string& kPath);
    /// Returns all particle systems to their pools.
    void Clear();
    /// Advances all systems by `DeltaTime` seconds, even while the battle is paused. For previews.
    void UpdateInEditorMode(float DeltaTime);

protected:
    void Awake() override;
    void Update() override;

private:
    struct Shared {
        PooledObject object;
        Ref<BatchedParticleSystem> system;
    };

    std::map<std::string, Shared> m_kTemplateDict;
    float m_fRunTime = 0;
};

}  // namespace Quillory
