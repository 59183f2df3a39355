#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

enum class EContinueHitStage { Normal = 1, ContinuHit = 2 };

/// Counts the attacks towards a combo: after so many, the next one is the weapon's special hit. No pause breaks it.
class WeaponContinueHitComponent final : public IComponent {
public:
    /// The actions of the special hit, and of what shows that it is due.
    int32_t hitActionId = 0, hitEffectActionId = 0;
    /// How many attacks lead to the special hit; 0 for a weapon without a combo.
    int32_t continueHitCnt = 0;
    float hitCoolDown = 0;

    int32_t shootCnt = 0;
    double lastShootTime = 0;
    EContinueHitStage hitStage = EContinueHitStage::Normal, lastHitStage = EContinueHitStage::Normal;

    void SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info);
    void ChangeContinueHitCnt(int32_t hitCnt) { continueHitCnt = hitCnt; }
    void AddShootCnt();
    /// Goes back to the normal stage. Of another weapon's row this comes first, since it ends the old one's effect.
    void Recover();
    /// Lights the local player's fire button while the special hit is due.
    void TellHud() const;
};

}  // namespace Quillory
