#include <deque>

#include "battle/BattleWorld.h"
#include "battle/match/loading/BattleStart.h"
#include "battle/pve/skills/SkillEffectPass.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Finds the actors that are hit by skills or touched by monsters. The jobs start in the fixed step and run during the
/// frame. Their results are applied at the end of the frame, so that they don't depend on the frame rate or the speed
/// of the threads.
class PVE2SkillEffectJobSystem final : public CommonSystem<GameEntity>,
                                       public IFixedExecuteSystem,
                                       public ICleanupSystem,
                                       public ITearDownSystem {
public:
    PVE2SkillEffectJobSystem()
        : CommonSystem(
              Matcher::AllOf<IdComponent, ActorLocalSkillEffectComponent, TransformComponent, ActorDataComponent>()) {}

    void FixedExecute() override {
        if (mInFlight == 0 && LocalPlayer() && !BattleStart::PreloadingResource()) UpdateSkillEffectJob();
    }

    void Cleanup() override {
        const Guard guard{*this};
        for (size_t i = 0; i < mInFlight; ++i) mPasses[i].Finish();
    }

    void TearDown() override { Release(); }

private:
    /// Makes sure that the next hit tests can start, even if the current ones fail with an exception.
    struct Guard {
        PVE2SkillEffectJobSystem& system;
        ~Guard() { system.Release(); }
    };

    void UpdateSkillEffectJob() {
        for (GameEntity& owner : GetEntities()) {
            if (mInFlight == mPasses.size()) mPasses.emplace_back();
            mPasses[mInFlight].Release();
            mPasses[mInFlight].Begin(owner);
            ++mInFlight;
        }
    }

    void Release() {
        for (SkillEffectPass& pass : mPasses) pass.Release();
        mInFlight = 0;
    }

    /// The hit tests of each actor with skills. The first `mInFlight` elements are in progress; the others are kept for
    /// reuse.
    std::deque<SkillEffectPass> mPasses;
    size_t mInFlight = 0;
};

REGISTER_SYSTEM(PVE2SkillEffectJobSystem)

}  // namespace Quillory
