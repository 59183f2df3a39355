#include "battle/actors/state/ActorBattleInfoComponent.h"

namespace Quillory {

void ActorBattleInfoComponent::SetPlayerBattleInfo(const PbProtocol::ActorBattleInfo& entry) {
    PbProtocol::ActorBattleInfo next = entry;
    if (next.waveEnergy.empty() && _playerBattleInfo) next.waveEnergy = std::move(_playerBattleInfo->waveEnergy);
    _playerBattleInfo = std::move(next);
}

REGISTER_ENTITY_COMPONENT(ActorBattleInfoComponent)

}  // namespace Quillory
