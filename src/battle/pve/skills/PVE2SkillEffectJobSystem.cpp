#include <deque>

#include "battle/BattleWorld.h"
#include "battle/match/loading/BattleStart.h"
#include "battle/pve/skills/SkillEffectPass.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Finds whom the skills and the monsters' touch hit. The jobs start in the fixed step, run beside the frame and are
/// applied at its end, so that neither the frame rate nor the speed of threads changes a battle.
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
    /// Also after an error the next pass can start.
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

    /// One for each owner, and how many of them have begun.
    std::deque<SkillEffectPass> mPasses;
    size_t mInFlight = 0;
};

REGISTER_SYSTEM(PVE2SkillEffectJobSystem)

}  // namespace Quillory
