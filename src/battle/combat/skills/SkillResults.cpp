#include "actions/runner/ActionRequests.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/combat/skills/SkillResultComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class SkillResNotify final : public NotifyEvent<SkillResNotify> {
    static constexpr int32_t kRejected = -1;

    void Handle(const Message* message) override {
        const GameEntity* player = LocalPlayer();
        if (!message || message->result != kRejected || !player || message->actorIndex != ActorIndex(*player)) return;
        if (auto* results = GetSceneComponent<SkillResultComponent>())
            results->SkillTbIDs.push_back(message->skillTblId);
    }
};

/// Resets the button of each rejected skill, and stops its action.
class SkillResultSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    SkillResultSystem() : CommonSystem(Matcher::AllOf<SkillResultComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            for (const int32_t skillId : std::exchange(entity.skillResultComponent()->SkillTbIDs, {})) Cancel(skillId);
        }
    }

private:
    static void Cancel(int32_t skillId) {
        const EntityRef player = LocalPlayer();
        const auto* skills = player ? player->skillComponent() : nullptr;
        if (!skills) return;
        const SkillComponent::Slot slot = skills->GetESkillSlotTypeById(skillId);
        const int32_t actionId = skills->GetCurrentSkillActionId(slot);
        RaiseEvent(Quillory_ECS_UI_ResetSkillBtnState, [&](EvtParam& param) { param.iParam = slot; });
        if (player && actionId != 0) removeAction(*player, actionId, PbProtocol::EInterruptType_Force);
    }
};

/// Receives the local player's total damage per skill from the server.
class SkillDamageNotify final : public NotifyEvent<SkillDamageNotify> {
    void Handle(const Message* message) override {
        const GameEntity* player = message ? FindLocalPlayer(message->actorIndex) : nullptr;
        if (!player || !player->initialWeaponComponent()) return;
        player->initialWeaponComponent()->SetTotalSkillDamageStat(message->skillDamageList);
    }
};

REGISTER_ENTITY_COMPONENT(SkillResultComponent)
REGISTER_NOTIFY_EVENT(SkillResNotify)
REGISTER_SYSTEM(SkillResultSystem)
REGISTER_NOTIFY_EVENT(SkillDamageNotify)

}  // namespace Quillory
