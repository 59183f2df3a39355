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
            // The flags stand for the changes of one step, so clear them for all actors. The HUD only shows the skills
            // of the local player, and doesn't need to know about new levels.
            skills->isNewSkillLevel = false;
            for (const Change& change : kChanges) {
                // The listeners of the previous event may have destroyed the entity.
                if (!skills) break;
                bool& flag = (*skills).*change.flag;
                const bool hasChanged = flag;
                flag = false;
                if (hasChanged && entity.isLocalPlayer()) Report(change, entity);
            }
        }
    }

private:
    /// Connects a flag of the `SkillComponent` with the event that reports it.
    struct Change {
        bool SkillComponent::*flag;
        EventDefine event;
        /// Whether the event contains the index of the player, not only the player's entity.
        bool withIndex;
    };
    static constexpr Change kChanges[] = {
        {.flag = &SkillComponent::isNewSkillId, .event = Quillory_ECS_UI_SkillChange, .withIndex = true},
        {.flag = &SkillComponent::isEnergyChange, .event = Quillory_ECS_UI_SkillCoolDown, .withIndex = false},
        {.flag = &SkillComponent::isSkillLockStateChange,
         .event = Quillory_ECS_UI_ChangeSkillLockState,
         .withIndex = true},
        {.flag = &SkillComponent::isCanUseCntChange, .event = Quillory_ECS_UI_SkillUseCntChange, .withIndex = false}};

    static void Report(const Change& change, GameEntity& player) {
        if (change.withIndex) RaiseEvent(change.event, SkillChangeEvent{&player, ActorIndex(player)});
        else RaiseEvent(change.event, [&](EvtParam& param) { param.eParam = &player; });
    }
};

REGISTER_SYSTEM(SkillSystem)

}  // namespace Quillory
