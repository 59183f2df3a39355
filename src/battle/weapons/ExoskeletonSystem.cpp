#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/weapons/ExoskeletonComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/animation/Animator.h"

namespace Quillory {

/// Builds the exoskeleton of an actor's new weapon.
class ExoskeletonSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    ExoskeletonSystem() : CommonSystem(Matcher::AllOf<ExoskeletonComponent, RenderTransformComponent>()) {}

    void Execute() override {
        for (GameEntity& actor : GetEntities()) {
            ExoskeletonComponent& exoskeleton = *actor.exoskeletonComponent();
            if (!exoskeleton.GetDirty()) continue;
            // If the exoskeleton can't be built, don't try again until the next weapon change.
            exoskeleton.SetDirty(false);
            Transform* mount = actor.renderTransformComponent()->ExoskeletonNode.Get();
            if (!mount || !exoskeleton.Rebuild(*mount)) continue;
            if (exoskeleton.animatorController) exoskeleton.animatorController->SetBool("ShowUp", true);
            if (auto* animator = actor.animatorComponent()) animator->SetBool("ShowUp", true);
        }
    }
};

REGISTER_SYSTEM(ExoskeletonSystem)

}  // namespace Quillory
