#include "battle/crowd/PVE2MassActionComponent.h"

#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/AIMassAgentComponent.h"

namespace Quillory {
namespace {

void JoinMassAction(std::vector<EntityRef>& list, GameEntity& monster, MassActionType type, bool punchBack) {
    AIMassAgentComponent& agent = *monster.aiMassAgentComponent();
    agent.massActionType = type;
    agent.massActionState = MassActionState::START;
    agent.EnablePunckBack = punchBack;
    list.emplace_back(&monster);
}

void LeaveMassAction(std::vector<EntityRef>& list, const GameEntity& monster) {
    auto* agent = monster.aiMassAgentComponent();
    if (std::erase_if(list, [&](const EntityRef& listed) { return listed.Get() == &monster; }) == 0 || !agent) return;
    agent->massActionType = MassActionType::NONE;
    agent->massActionState = MassActionState::NONE;
}

}  // namespace

void PVE2MassActionComponent::AddHitEffectMonster(GameEntity& monster, bool enablePunchBack) {
    const auto* agent = monster.aiMassAgentComponent();
    if (agent && agent->massActionType == MassActionType::NONE)
        JoinMassAction(HitEffectMonsterList, monster, MassActionType::HIT_EFFECT, enablePunchBack);
}

void PVE2MassActionComponent::AddDeadActionMonster(GameEntity& monster) {
    const auto* agent = monster.aiMassAgentComponent();
    if (!agent || !monster.stateComponent() || agent->massActionType == MassActionType::DEAD) return;
    const bool flinched = agent->massActionType == MassActionType::HIT_EFFECT;
    if (flinched) RemoveHitEffectMonster(monster);
    JoinMassAction(DeadActionMonsterList, monster, MassActionType::DEAD, !flinched);
    monster.stateComponent()->AddState(State::Dead);
}

void PVE2MassActionComponent::RemoveHitEffectMonster(const GameEntity& monster) {
    LeaveMassAction(HitEffectMonsterList, monster);
}

void PVE2MassActionComponent::RemoveDeadActionMonster(const GameEntity& monster) {
    LeaveMassAction(DeadActionMonsterList, monster);
}

REGISTER_ENTITY_COMPONENT(PVE2MassActionComponent)

}  // namespace Quillory
