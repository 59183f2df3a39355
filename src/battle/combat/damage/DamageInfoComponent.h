#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

/// One hit that this client has seen.
struct DamageHit {
    int32_t sourceIndex = 0;
    int32_t targetIndex = 0;
    /// A `PbProtocol::EActorPartType`.
    int32_t part = 0;
    /// The weapon's skin, or the skill or buff.
    int32_t weaponOrSkillId = 0;
    /// A `PbProtocol::EDamageType`.
    int32_t damageType = 0;
    Vector3 pos;
    int32_t serialNum = 0;
    float powerRatio = 1;
    int32_t bulletId = 0;
    /// Of the buff or skill.
    int32_t level = 1;
    /// A monster of this client that dies of it plays no death action.
    bool bSkipClientDeadAction = false;
};

/// Where every hit is reported; on the scene entity.
class DamageInfoComponent final : public IComponent {
public:
    /// Resolves the hit here when either side is an actor of this client alone; else it goes to the server with the
    /// next fixed step. Nothing for a missing actor.
    void SetDamageInfo(const DamageHit& hit);

    /// These two leave alone whom the server owns: the local player, elites and bosses.
    void ProcessLocalDamageInfo(const DamageHit& hit);
    /// By so much health, or so many per cent of the present one; less than 0 hurts.
    void DoHPChangeEffect(int32_t sourceIndex, int32_t targetIndex, int32_t hpChange, bool bChangeByPercent,
                          bool bShowNum, bool bSkipClientDeadAction);

    /// What waits for the server, and what was resolved here and waits to be shown.
    RecordList<PbProtocol::DamageData>& GetDamageDatas() { return DamageDatas; }
    RecordList<PbProtocol::DamageData>& GetLocalDamageData() { return m_kLocalDamageDatas; }

private:
    /// With what all records take from their hit.
    static PbProtocol::DamageData& AddRecord(RecordList<PbProtocol::DamageData>& list, const DamageHit& hit);

    RecordList<PbProtocol::DamageData> DamageDatas;
    RecordList<PbProtocol::DamageData> m_kLocalDamageDatas;
};

/// `SetDamageInfo` of the running battle.
void ReportHit(const DamageHit& hit);

}  // namespace Quillory
