#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

/// A hit that this client has detected.
struct DamageHit {
    int32_t sourceIndex = 0;
    int32_t targetIndex = 0;
    /// The body part that was hit, a `PbProtocol::EActorPartType`.
    int32_t part = 0;
    /// ID of the weapon skin, skill or buff.
    int32_t weaponOrSkillId = 0;
    /// The type of damage, a `PbProtocol::EDamageType`.
    int32_t damageType = 0;
    Vector3 pos;
    int32_t serialNum = 0;
    float powerRatio = 1;
    int32_t bulletId = 0;
    /// Level of the skill or buff.
    int32_t level = 1;
    /// Whether the target disappears without playing its death action if this hit kills it. Only used for monsters that
    /// don't exist on the server.
    bool bSkipClientDeadAction = false;
};

/// Receives all hits that this client has detected. Attached to the scene entity.
class DamageInfoComponent final : public IComponent {
public:
    /// Applies the hit immediately if the attacker or the target exists only on this client. Otherwise, sends it to the
    /// server in the next fixed step. Does nothing if the attacker or the target doesn't exist.
    void SetDamageInfo(const DamageHit& hit);

    /// Applies a hit on this client. Doesn't change the health of the local player, elites and bosses, because the
    /// server controls it. The same is true for `DoHPChangeEffect`.
    void ProcessLocalDamageInfo(const DamageHit& hit);
    /// Changes the target's health by `hpChange` points or, if `bChangeByPercent` is true, by `hpChange` percent of the
    /// current health. Negative values are damage. If `bSkipClientDeadAction` is true, a killed target disappears
    /// without playing its death action.
    void DoHPChangeEffect(int32_t sourceIndex, int32_t targetIndex, int32_t hpChange, bool bChangeByPercent,
                          bool bShowNum, bool bSkipClientDeadAction);

    /// Hits that are sent to the server in the next fixed step.
    RecordList<PbProtocol::DamageData>& GetDamageDatas() { return DamageDatas; }
    /// Hits that this client has applied. They are displayed in the next fixed step.
    RecordList<PbProtocol::DamageData>& GetLocalDamageData() { return m_kLocalDamageDatas; }

private:
    /// Applies a hit whose attacker or target exists only on this client.
    void ApplyHere(const DamageHit& hit, const GameEntity& target);
    /// Adds a hit to `DamageDatas`, with everything that the server needs to check it.
    void QueueForServer(const DamageHit& hit, const GameEntity& attacker, const GameEntity& target);
    /// Adds a record of the hit to `list`. The caller sets the damage or position.
    static PbProtocol::DamageData& AddRecord(RecordList<PbProtocol::DamageData>& list, const DamageHit& hit);

    RecordList<PbProtocol::DamageData> DamageDatas;
    RecordList<PbProtocol::DamageData> m_kLocalDamageDatas;
};

/// Passes the hit to `SetDamageInfo` of the current battle.
void ReportHit(const DamageHit& hit);

}  // namespace Quillory
