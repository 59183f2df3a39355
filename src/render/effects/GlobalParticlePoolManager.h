#pragma once

#include <map>

#include "assets/pools/Loan.h"
#include "core/managers/MonoSingletion.h"

namespace Quillory {

class BatchedParticleSystem;

/// Keeps one batched particle system for each path, and drives them all, but not while the battle is paused.
class GlobalParticlePoolManager final : public MonoSingletion<GlobalParticlePoolManager> {
public:
    /// The seconds after which an update comes; it takes all that have passed as its step.
    static constexpr float m_fUpdateTime = 0.033333335f;

    /// The shared system of that path; none when the path has no template with such a system.
    BatchedParticleSystem* GetPSTemplate(const std::string& kPath);
    /// Gives all systems back to their pools.
    void Clear();
    /// Lets so many seconds pass, paused or not: for previews.
    void UpdateInEditorMode(float DeltaTime);

protected:
    void Awake() override;
    void Update() override;

private:
    struct Shared {
        LentObject object;
        Ref<BatchedParticleSystem> system;
    };

    std::map<std::string, Shared> m_kTemplateDict;
    float m_fRunTime = 0;
};

}  // namespace Quillory
