#pragma once

#include <array>

#include "ui/hud/common/UIController.h"
#include "ui/hud/health/DamageNumbers.h"
#include "ui/hud/views/BloodView.h"

namespace Quillory {

struct DamageInfoEvent;
struct HpChangeEvent;
struct PVE2DamageInfoEvent;

/// What the player sees of damage: the numbers of his hits and, with a `BloodView`, the marks on the side from which
/// he is hit, the lines on his bar and the red edge of low health.
class BloodController final : public UIController<DamageNumView> {
public:
    void CloseView() override;

private:
    /// Half a sector in degrees, and the seconds for which a mark is lit.
    static constexpr float unitAngle = 60, _interval = 1;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    void ShowBlood(const HpChangeEvent& told);
    void BloodAnimation();
    void OnBloodFaded(PlayableDirector&);
    void PlayBloodPackAnim(const EvtParam& told);
    void SetHpBarDivideLine(bool isHp);
    void ShowDamageNum(const DamageInfoEvent& hit);
    void ShowPVEDamageNum(const PVE2DamageInfoEvent& hit);
    void onDamageInfoHandler(const DamageInfoEvent& hit);

    /// The view as a `BloodView`; none for a view of another class.
    Ref<BloodView> mMain;
    bool _isPVE = false;
    /// The level of the warning of low health: 1 while the health is low, else 0.
    int32_t level = 0;
    std::vector<HudPiece> divideLineObjects;
    /// The maximum for which the dividing lines were drawn, and whether it was that of the health.
    int32_t lastMaxHP = 0;
    bool lastIsHp = true;
    DamageNumbers mNumbers;
    /// The game time in seconds at which each mark of a hit was lit, while it is.
    std::array<std::optional<double>, 8> hitTime;
};

}  // namespace Quillory
