#pragma once

#include "ecs/world/GameEntity.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

/// Damage that this client has calculated, but that the server must apply. Sent in the next fixed step. Attached to the
/// scene entity.
class LocalDamageReqComponent final : public IComponent {
public:
    RecordList<PbProtocol::DamageData> damageDatas;

    /// Adds an entry to `damageDatas`. `damageVal` is rounded up.
    void AddDamageReqData(const GameEntity& attacker, const GameEntity& hurt, int32_t skillId, int32_t bulletId,
                          float damageVal, int32_t damageType);
};

}  // namespace Quillory
