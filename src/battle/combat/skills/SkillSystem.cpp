#include "battle/ActorHelpers.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/events/SkillEvents.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Notifies the HUD of changes to the local player's skills.
class SkillSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    SkillSystem() : CommonSystem(Matcher::AllOf<SkillComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const Ref<SkillComponent> skills = entity.skillComponent();
            skills->isNewSkillLevel = false;
            for (const Change& change : kChanges) {
                if (!skills || !std::exchange((*skills).*change.flag, false) || !entity.isLocalPlayer()) continue;
                if (change.withIndex) RaiseEvent(change.event, SkillChangeEvent{&entity, ActorIndex(entity)});
                else RaiseEvent(change.event, [&](EvtParam& param) { param.eParam = &entity; });
            }
        }
    }

private:
    struct Change {
        bool SkillComponent::*flag;
        EventDefine event;
        bool withIndex;
    };
    static constexpr Change kChanges[] = {
        {&SkillComponent::isNewSkillId, Quillory_ECS_UI_SkillChange, true},
        {&SkillComponent::isEnergyChange, Quillory_ECS_UI_SkillCoolDown, false},
        {&SkillComponent::isSkillLockStateChange, Quillory_ECS_UI_ChangeSkillLockState, true},
        {&SkillComponent::isCanUseCntChange, Quillory_ECS_UI_SkillUseCntChange, false}};
};

REGISTER_SYSTEM(SkillSystem)

}  // namespace Quillory
