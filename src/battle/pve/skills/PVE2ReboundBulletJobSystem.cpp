#include "battle/ActorHelpers.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/ReboundJobs.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Moves the bullets of skills, and calculates where rebounding bullets fly next.
class PVE2ReboundBulletJobSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PVE2ReboundBulletJobSystem()
        : CommonSystem(
              Matcher::AllOf<IdComponent, ActorLocalSkillEffectComponent, TransformComponent, ActorDataComponent>()) {}

    void FixedExecute() override {
        for (const GameEntity& owner : GetEntities()) {
            ActorLocalSkillEffectComponent& effects = *owner.actorLocalSkillEffectComponent();
            effects.UpdateBulletPos(PositionOf(owner));
            _updateBoundBulletPosAndForward(effects, PositionOf(owner));
        }
    }

private:
    /// Gives a new target to all bullets that have reached the point where they rebound (off a wall) or bounce (off the
    /// ground). A skill with such bullets has a filter of the type `BulletReboundCheck` or `BulletBounceCheck`.
    /// `centre` is the position of their owner.
    void _updateBoundBulletPosAndForward(ActorLocalSkillEffectComponent& effects, const Vector3& centre) {
        mHandled.clear();
        for (const TargetFilter& filter : effects.TargetFilters()) {
            const bool rebounds = filter.eCheckType == PVESkillCheckType::BulletReboundCheck;
            const bool bounces = filter.eCheckType == PVESkillCheckType::BulletBounceCheck;
            PVE2BulletContainer* bullets = rebounds || bounces ? effects.Bullets(filter.skillId) : nullptr;
            if (!bullets) continue;

            // Several filters can apply to the same bullets. Only update the bullets once.
            const std::pair skillAndType{filter.skillId, rebounds};
            if (std::ranges::find(mHandled, skillAndType) != mHandled.end()) continue;
            mHandled.push_back(skillAndType);
            Apply(*bullets, rebounds, Compute(*bullets, rebounds, centre));
        }
    }

    std::span<const BulletLeg> Compute(const PVE2BulletContainer& bullets, bool rebounds, const Vector3& centre) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("RBJS.ReboundCompute");
        mArrived.clear();
        if (rebounds) bullets.GetBulletReboundTempJobData(mArrived);
        else bullets.GetBulletBounceTempJobData(mArrived);
        return rebounds ? mJobs.Rebound(mArrived, centre) : mJobs.Bounce(mArrived);
    }

    void Apply(PVE2BulletContainer& bullets, bool rebounds, std::span<const BulletLeg> legs) const {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("RBJS.UpdateBullet");
        for (size_t i = 0; i < legs.size(); ++i) {
            if (rebounds) bullets.SetReboundBulletNewTargetPos(mArrived[i].idx, legs[i].targetPos, legs[i].nextFwd);
            else bullets.SetBounceBulletNewTarget(mArrived[i].idx, legs[i].targetPos, legs[i].nextFwd);
        }
    }

    ReboundJobs mJobs;
    std::vector<PVE2ReboundBulletJobData> mArrived;
    /// The current owner's skills whose bullets have already been updated in this step. A skill can have several
    /// filters of the same type, but its bullets must only be updated once. The bool is true for rebounding bullets,
    /// and false for bouncing ones.
    std::vector<std::pair<int32_t, bool>> mHandled;
};

REGISTER_SYSTEM(PVE2ReboundBulletJobSystem)

}  // namespace Quillory
