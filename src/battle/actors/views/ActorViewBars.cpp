#include "battle/BattleHelpers.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/effects/EffectLevelManager.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

constexpr const char* divideLinePath = "Prefab/Game/SceneHpDivideLine";
/// Maximum number of lines that divide a bar. The server could send any maximum health, and more lines would just make
/// the bar black.
constexpr size_t kMaxDivideLines = 200;

/// Adds a dividing line to a bar, whose centre is at x = 0. Returns null if the line can't be created.
SceneObject* AddDivideLine(Transform* bars, float x) {
    SceneObject* line = AllocatedGmaeObject(divideLinePath);
    if (!line) return nullptr;
    // The line is slightly in front of the bar.
    constexpr float kLineY = 0.016f, kLineZ = -0.05f;
    constexpr Vector3 kLineScale{0.12f, 0.082f, 1};
    line->GetTransform().SetParent(bars, false);
    line->GetTransform().SetLocalPose({x, kLineY, kLineZ}, {}, kLineScale);
    return line;
}

}  // namespace

bool ActorView::HasBloodBar() const {
    return _bloodUpdate && _enemyBloodUpdate && _playerInfoRootRotation && _spUpdate && _damageUpdate;
}

void ActorView::InitBloodBar() {
    if (!HasBloodBar()) return;

    // Only one of these bars is visible at a time, so they share their fill level.
    for (const auto& bar : {_bloodUpdate, _enemyBloodUpdate, _spUpdate})
        bar->Init(_ownerIndex, /*bBlood=*/true, /*bAlpha=*/true, /*bUseActorIndex=*/true);
    // This bar shrinks later than the health bar, so it has its own fill level.
    _damageUpdate->Init(_ownerIndex, /*bBlood=*/true, /*bAlpha=*/true, /*bUseActorIndex=*/false);
    // The background is always full, but fades in and out with the bars. Icons are always full and opaque. Neither
    // needs a fill level of its own.
    if (auto* background = BackgroundBoard())
        background->Init(_ownerIndex, /*bBlood=*/false, /*bAlpha=*/true, /*bUseActorIndex=*/true);
    for (const auto& icon : {_cowScoreIcon, _rewardIcon, _energyBgAtlas, _EnergyIcon, _HighLevelEnemyIcon}) {
        if (icon) icon->Init(_ownerIndex, /*bBlood=*/false, /*bAlpha=*/false, /*bUseActorIndex=*/true);
    }

    if (_emojiBg) _emojiBg->Init();
    _playerInfoRootRotation->Init();
    if (_emojiInfoRootRotation) _emojiInfoRootRotation->Init();
    if (_damageInfoRootRotation) _damageInfoRootRotation->Init();
}

void ActorView::UinitBloodBar() {
    for (const auto& board : {_bloodUpdate, _enemyBloodUpdate, _spUpdate, _damageUpdate, Ref(BackgroundBoard()),
                              _cowScoreIcon, _rewardIcon, _energyBgAtlas, _EnergyIcon, _HighLevelEnemyIcon}) {
        if (board) board->Uinit();
    }
    for (const auto& emoji : {_emojiBg, _emojiImage}) {
        if (emoji) emoji->Uinit();
    }
    for (const Ref<CameraFacingBoard>& turner : std::initializer_list<Ref<CameraFacingBoard>>{
             _playerInfoRootRotation, _emojiInfoRootRotation, _damageInfoRootRotation}) {
        if (turner) turner->Uinit();
    }
}

void ActorView::SetHP(int32_t curVal, int32_t maxVal, bool isHp) {
    if (mIsMonster) return;

    // If the actor has a shield, it is shown instead of the health. `_damageBar` shows an enemy's health before the
    // last hit.
    ShowPart(_spBar, !isHp);
    ShowPart(_hpBar, isHp && _selfCamp);
    ShowPart(_enemyBar, isHp && !_selfCamp);
    ShowPart(_damageBar, isHp && !_selfCamp);
    if (maxVal == 0) return;

    const float ratio = static_cast<float>(curVal) / static_cast<float>(maxVal);
    BillboardAtlas* bar = isHp ? CampBar() : _spUpdate.Get();
    // Compare with a small tolerance: the bar may have stored a slightly rounded value. Without a bar, the previous
    // value is unknown, so assume that it was higher.
    const bool dropped = !bar || ratio < bar->GetBillboardVal() - 1e-5f;
    if (bar) bar->BillboardClip(ratio);
    if (!isHp) return;

    const bool hurtEnemy = dropped && !_selfCamp;
    // An enemy's bar is usually hidden. Show it for a while.
    if (hurtEnemy && isPVE) SetEnemyHideInfoShowStatus(true);
    // `_damageUpdate` is the image in `_damageBar` whose length changes.
    if (_damageUpdate) UpdateDamageBar(ratio, hurtEnemy);
}

void ActorView::UpdateDamageBar(float health, bool hurtEnemy) {
    // Usually, this bar keeps showing the health before the hit. But if the enemy's bars are hidden, nobody would see
    // the difference. After healing, there is none.
    const bool isBarHidden = !dmgEffectCtrl && !isEnemyHideInfoShow;
    const bool hasHealed = health > _damageUpdate->GetBillboardVal();
    if ((hurtEnemy && isBarHidden) || hasHealed) _damageUpdate->BillboardClip(health);
}

void ActorView::SetHideInfoAlpha(float alpha) {
    HealthView::SetHideInfoAlpha(alpha);
    for (const auto& label : enemeyHideInfoTmps) {
        if (label) label->SetColor(label->GetColor().WithAlpha(alpha));
    }
}

void ActorView::ShowScore(int32_t value, bool visible, const Ref<BillboardAtlas>& icon) {
    if (!_EnergyNum) return;
    _EnergyNum->SetTextFormat("{0}", value);
    ShowPart(_EnergyNum, visible && value > 0);
    ShowPart(icon, visible && value > 0);
}

void ActorView::SetScore(int32_t score) {
    ShowScore(score, !OwnerIsLocalPlayer(), _energyBgAtlas);
    const int32_t mode = GameModelId();
    const bool isFishingMode =
        mode == PbProtocol::EGameModeType_DropEntity || mode == PbProtocol::EGameModeType_NewGuide;
    if (_EnergyNum && isFishingMode) DealWidget();
}

void ActorView::SetEnergyScore(int32_t EnergyNum, const GameEntity* entity) {
    if (entity && _owner == entity) ShowScore(EnergyNum, !OwnerIsLocalPlayer(), _EnergyIcon);
}

void ActorView::SetCowBattleScore(int32_t ScoreNum) {
    const auto* actor = _owner ? _owner->actorDataComponent() : nullptr;
    ShowScore(ScoreNum, actor && actor->IsEnemy, _cowScoreIcon);
}

void ActorView::SetRewardScore(int32_t ScoreNum) {
    ShowScore(ScoreNum, !OwnerIsLocalPlayer(), _rewardIcon);
}

void ActorView::SetHpDivideLine(bool isHp) {
    const auto* actor = _owner ? _owner->actorDataComponent() : nullptr;
    const auto* config = Tables().GetGameConfigDataByName("blood_divide_line_num");
    const int32_t pointsPerSection = config ? config->valueInt : 0;
    if (!actor || pointsPerSection < 1 || !_enemyBloodUpdate) return;

    const int32_t maxPoints = isHp ? actor->maxHp : actor->maxSp;
    const float barWidth = _enemyBloodUpdate->GetTransform().LocalScale().x;
    for (int64_t points = pointsPerSection; points < maxPoints && divideLineObjects.size() < kMaxDivideLines;
         points += pointsPerSection) {
        const float x = barWidth * static_cast<float>(points) / static_cast<float>(maxPoints) - barWidth * 0.5f;
        SceneObject* line = AddDivideLine(_hpInfo.Get(), x);
        if (!line) return;
        divideLineObjects.emplace_back(line);

        // The dividing lines of an enemy's bar share the opacity of the bar, so that they fade out together.
        if (auto* board = line->GetComponent<BillboardAtlas>())
            board->Init(_ownerIndex, /*bBlood=*/false, /*bAlpha=*/isEnemy, /*bUseActorIndex=*/true);
    }
}

void ActorView::ClearDivideLine() {
    for (const auto& line : std::exchange(divideLineObjects, {})) {
        if (!line) continue;
        line->GetTransform().SetParent(nullptr, false);
        if (auto* board = line->GetComponent<BillboardAtlas>()) board->Uinit();
        DeallocatedGameObject(divideLinePath, line.Get());
    }
}

// Called each frame. When the damage effect has ended, makes the damage bar shrink to the current health.
void ActorView::UpdateBloodDmgEffect() {
    if (!dmgEffectCtrl) return;
    // If the bar is still shrinking after an earlier hit, stop it until the new effect has ended.
    animTween.Kill();
    if (dmgEffectCtrl->IsPlaying()) return;
    UinitBloodDamageEffect();

    if (!HasBloodBar()) return;
    const float health = CampBar()->GetBillboardVal();
    const float healthBeforeHit = _damageUpdate->GetBillboardVal();
    if (health >= healthBeforeHit) return;
    animTween = Tween::Float(healthBeforeHit, health, bloodDmgAnimTime,
                             Bind<&BillboardAtlas::BillboardClip>(_damageUpdate.Get()));
    animTween.SetEase(Ease::InOutQuad).OnComplete({this, [this] { ShowPart(_damageBar, false); }});
}

void ActorView::UinitBloodDamageEffect() {
    animTween.Kill();
    const Ref<EffectCtrl> effect = std::exchange(dmgEffectCtrl, nullptr);
    auto* effects = EffectLevelManager::sharedInstance();
    if (effect && effects) effects->RemoveEffect(bloodDmgEffectPath, &effect->Object());
}

}  // namespace Quillory
