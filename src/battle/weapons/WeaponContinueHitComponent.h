#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

enum class EContinueHitStage { Normal = 1, ContinuHit = 2 };

/// Counts attacks for a combo: after `continueHitCnt` attacks, the next one is the weapon's special hit. A pause
/// between attacks doesn't reset the count.
class WeaponContinueHitComponent final : public IComponent {
public:
    /// `hitActionId`: the special hit. `hitEffectActionId`: effect while the special hit is ready.
    int32_t hitActionId = 0, hitEffectActionId = 0;
    /// Number of attacks before the special hit; 0 if the weapon has no combo.
    int32_t continueHitCnt = 0;
    float hitCoolDown = 0;

    int32_t shootCnt = 0;
    double lastShootTime = 0;
    EContinueHitStage hitStage = EContinueHitStage::Normal, lastHitStage = EContinueHitStage::Normal;

    void SetWeaponInfoDta(const PbProtocol::WeaponInfosData& info);
    void ChangeContinueHitCnt(int32_t hitCnt) { continueHitCnt = hitCnt; }
    void AddShootCnt();
    /// Called when the server reports that the actor starts an action. If another player makes the special hit, their
    /// combo is complete, even if this client has counted more or fewer attacks.
    void OnReportedAction(int32_t actionId);
    /// Restarts the combo, and stops its effect. When the weapon changes, call this before `SetWeaponInfoDta`, which
    /// replaces the effect's ID.
    void Recover();
    /// Highlights the local player's fire button if the special hit is ready.
    void UpdateHud() const;
};

}  // namespace Quillory
