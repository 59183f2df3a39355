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

}  // namespace

bool ActorView::HasBloodBar() const {
    return _bloodUpdate && _enemyBloodUpdate && _playerInfoRootRotation && _spUpdate && _damageUpdate;
}

void ActorView::InitBloodBar() {
    if (!HasBloodBar()) return;
    for (const auto& fill : {_bloodUpdate, _enemyBloodUpdate, _spUpdate}) fill->Init(_ownerIndex, true, true, true);
    _damageUpdate->Init(_ownerIndex, true, true, false);
    if (auto* background = BackgroundBoard()) background->Init(_ownerIndex, false, true, true);
    for (const auto& icon : {_cowScoreIcon, _rewardIcon, _energyBgAtlas, _EnergyIcon, _HighLevelEnemyIcon}) {
        if (icon) icon->Init(_ownerIndex, false, false, true);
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
    ShowPart(_spBar, !isHp);
    ShowPart(_hpBar, isHp && _selfCamp);
    ShowPart(_enemyBar, isHp && !_selfCamp);
    ShowPart(_damageBar, isHp && !_selfCamp);
    if (maxVal == 0) return;
    const float ratio = static_cast<float>(curVal) / static_cast<float>(maxVal);
    BillboardAtlas* bar = isHp ? CampBar() : _spUpdate.Get();
    // Compare with a small tolerance: the bar may have stored a slightly rounded value.
    const bool dropped = !bar || ratio < bar->GetBillboardVal() - 1e-5f;
    if (bar) bar->BillboardClip(ratio);
    if (!isHp) return;

    const bool hurtEnemy = dropped && !_selfCamp;
    if (hurtEnemy && isPVE) SetEnemyHideInfoShowStatus(true);
    if (!_damageUpdate) return;
    const bool isHidden = hurtEnemy && !dmgEffectCtrl && !isEnemyHideInfoShow;
    if (isHidden || ratio > _damageUpdate->GetBillboardVal()) _damageUpdate->BillboardClip(ratio);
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
    const auto* step = Tables().GetGameConfigDataByName("blood_divide_line_num");
    if (!actor || !step || step->valueInt < 1 || !_enemyBloodUpdate) return;
    const int32_t max = isHp ? actor->maxHp : actor->maxSp;
    const float width = _enemyBloodUpdate->GetTransform().LocalScale().x;
    for (int64_t at = step->valueInt; at < max && divideLineObjects.size() < kMaxDivideLines; at += step->valueInt) {
        SceneObject* line = AllocatedGmaeObject(divideLinePath);
        if (!line) return;
        const float x = width * static_cast<float>(at) / static_cast<float>(max) - width * 0.5f;
        line->GetTransform().SetParent(_hpInfo.Get(), false);
        line->GetTransform().SetLocalPose({x, 0.016f, -0.05f}, {}, {0.12f, 0.082f, 1});
        divideLineObjects.emplace_back(line);
        // The dividing lines of an enemy's bar share the opacity of the bar, so that they fade out together.
        if (auto* board = line->GetComponent<BillboardAtlas>()) board->Init(_ownerIndex, false, isEnemy, true);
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

void ActorView::UpdateBloodDmgEffect() {
    if (!dmgEffectCtrl) return;
    animTween.Kill();
    if (dmgEffectCtrl->IsPlaying()) return;
    UinitBloodDamageEffect();
    if (!HasBloodBar()) return;
    const float health = CampBar()->GetBillboardVal(), trail = _damageUpdate->GetBillboardVal();
    if (health >= trail) return;
    animTween =
        Tween::Float(trail, health, bloodDmgAnimTime, Bind<&BillboardAtlas::BillboardClip>(_damageUpdate.Get()));
    animTween.SetEase(Ease::InOutQuad).OnComplete({this, [this] { ShowPart(_damageBar, false); }});
}

void ActorView::UinitBloodDamageEffect() {
    animTween.Kill();
    const Ref<EffectCtrl> effect = std::exchange(dmgEffectCtrl, nullptr);
    auto* effects = EffectLevelManager::sharedInstance();
    if (effect && effects) effects->RemoveEffect(bloodDmgEffectPath, &effect->Object());
}

}  // namespace Quillory
