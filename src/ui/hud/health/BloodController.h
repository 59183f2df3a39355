#pragma once

#include <array>

#include "ui/hud/common/UIController.h"
#include "ui/hud/health/DamageNumbers.h"
#include "ui/hud/views/BloodView.h"

namespace Quillory {

struct DamageInfoEvent;
struct HpChangeEvent;
struct PVE2DamageInfoEvent;

/// Shows damage numbers for the player's hits. If the view is a `BloodView`, also shows the direction of hits on the
/// player, dividing lines on the health bar, and a red screen edge at low health.
class BloodController final : public UIController<DamageNumView> {
public:
    void CloseView() override;

private:
    /// When the player is hit, marks on the screen show where the attacker is: in front, behind, to the left or to the
    /// right. Each of these directions has three marks, which appear if the attacker is within `unitAngle` degrees of
    /// the direction. They disappear after `_interval` seconds.
    static constexpr float unitAngle = 60, _interval = 1;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void ShowBlood(const HpChangeEvent& event);
    /// Shows or hides the red screen edge if the player's health has become low, or is no longer low.
    void BloodAnimation();
    void OnBloodFaded(PlayableDirector&);
    void PlayBloodPackAnim(const EvtParam& event);
    /// Draws the dividing lines on the health bar if `isHp` is true, otherwise on the shield bar. Does nothing if they
    /// are still up to date.
    void SetHpBarDivideLine(bool isHp);
    void ShowDamageNum(const DamageInfoEvent& hit);
    void ShowPVEDamageNum(const PVE2DamageInfoEvent& hit);
    /// Shows from which side the player was hit.
    void onDamageInfoHandler(const DamageInfoEvent& hit);

    /// The view if it is a `BloodView`, otherwise null.
    Ref<BloodView> mMain;
    bool _isPVE = false;
    /// 1 while the low-health warning is visible, otherwise 0.
    int32_t level = 0;
    std::vector<PooledUIObject> divideLineObjects;
    /// The bar's maximum value when the dividing lines were drawn.
    int32_t lastMaxHP = 0;
    /// True if `lastMaxHP` belongs to the health bar, false if it belongs to the shield bar.
    bool lastIsHp = true;
    DamageNumbers mNumbers;
    /// For each mark that shows from which side the player was hit: when it was last shown, in seconds of game time.
    /// Empty if the mark is hidden.
    std::array<std::optional<double>, 8> hitTime;
};

}  // namespace Quillory
