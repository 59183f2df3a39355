#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

/// One hit that this client has seen.
struct DamageHit {
    int32_t sourceIndex = 0;
    int32_t targetIndex = 0;
    /// The part that is hit, a `PbProtocol::EActorPartType`.
    int32_t part = 0;
    /// The id of the weapon's skin, or of the skill or buff.
    int32_t weaponOrSkillId = 0;
    /// The kind of the damage, a `PbProtocol::EDamageType`.
    int32_t damageType = 0;
    Vector3 pos;
    int32_t serialNum = 0;
    float powerRatio = 1;
    int32_t bulletId = 0;
    /// The level of the buff or skill.
    int32_t level = 1;
    /// Whether a monster of this client that dies of the hit plays no death action.
    bool bSkipClientDeadAction = false;
};

/// Where every hit is reported; on the scene entity.
class DamageInfoComponent final : public IComponent {
public:
    /// Resolves the hit here when either side is an actor of this client alone; else it goes to the server with the
    /// next fixed step. Nothing for a missing actor.
    void SetDamageInfo(const DamageHit& hit);

    /// Resolves a hit here. This and the next leave alone whom the server owns: the local player, elites and bosses.
    void ProcessLocalDamageInfo(const DamageHit& hit);
    /// Changes health by so much, or by so many per cent of the present one; less than 0 hurts.
    void DoHPChangeEffect(int32_t sourceIndex, int32_t targetIndex, int32_t hpChange, bool bChangeByPercent,
                          bool bShowNum, bool bSkipClientDeadAction);

    /// The records that wait for the server, and those that were resolved here and wait to be shown.
    RecordList<PbProtocol::DamageData>& GetDamageDatas() { return DamageDatas; }
    RecordList<PbProtocol::DamageData>& GetLocalDamageData() { return m_kLocalDamageDatas; }

private:
    /// Adds a record with what all of them take from their hit.
    static PbProtocol::DamageData& AddRecord(RecordList<PbProtocol::DamageData>& list, const DamageHit& hit);

    RecordList<PbProtocol::DamageData> DamageDatas;
    RecordList<PbProtocol::DamageData> m_kLocalDamageDatas;
};

/// Reports the hit to the running battle, by `SetDamageInfo`.
void ReportHit(const DamageHit& hit);

}  // namespace Quillory
