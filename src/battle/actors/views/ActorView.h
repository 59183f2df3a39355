#pragma once

#include "battle/actors/boards/BattleEmojiAtlas.h"
#include "battle/actors/boards/PlayerInfoRotation.h"
#include "battle/actors/views/HealthView.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "core/events/Subscriptions.h"
#include "engine/render/Light.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/Label.h"

namespace Quillory {

struct PlayerStateChangeEvent;

/// What an actor carries on his back for a score.
struct FishKnapsackConfig {
    std::string modelPath;
    std::string nodeName;
    Vector3 offset, scale = Vector3::One(), rot;

    FIELDS(FishKnapsackConfig, modelPath, nodeName, offset, scale, rot)
};

/// On the model of an actor: all that stands above his head, his shadow, and the sounds and dust of his steps and
/// hurts. The template may leave out any part, but without one of the four fills or `_playerInfoRootRotation` no board
/// is set up.
class ActorView final : public HealthView {
public:
    Ref<SceneObject> _shadow;
    Ref<Transform> _playerInfoRoot, _damageTipsRoot;
    Ref<PlayerInfoRotation> _playerInfoRootRotation, _damageInfoRootRotation;
    Ref<Label> _playerName, _EnergyNum;
    /// The bar of the shield, and that which trails behind an enemy's health.
    Ref<Transform> _spBar, _damageBar;
    Ref<BillboardAtlas> _spUpdate, _damageUpdate;
    Ref<BillboardAtlas> _cowScoreIcon, _EnergyIcon, _energyBgAtlas, _rewardIcon, _HighLevelEnemyIcon;
    /// Texts that are hidden together with an enemy's bar.
    std::vector<Ref<Label>> enemeyHideInfoTmps;
    /// The colours of names: the own camp, others, and the local player in the opening show.
    Color myColor = Color::White(), otherColor = Color::White(), openShowMyColor = Color::White();

    Ref<SceneObject> _openShowInfo;
    Ref<SpriteRenderer> _rankIcon;
    Ref<Label> _openShowPlayerName;
    Ref<Light> _playerSpotLight;

    Ref<SceneObject> emojiInfoRoot;
    Ref<BattleEmojiAtlas> _emojiBg, _emojiImage;
    Ref<EmojiInfoRotation> _emojiInfoRootRotation;
    float emojiInfoShowTime = 2;

    /// Sounds, by their rows of the music table. In a list, the first is for a hit on the head, the last for any other.
    int32_t m_footStepMusicId = 0;
    std::vector<int32_t> m_selfHurtMusicIdList, m_hurtMusicIdList, m_hurtShiftMusciIdList;

    Ref<EffectCtrl> footDust;
    /// The four kinds of what he carries for a score, by its size.
    std::vector<FishKnapsackConfig> fishConfig;
    /// The bone that carries the things on his back and the wind.
    std::string boneName;
    /// The node that carries the widgets whose bone the body lacks.
    Ref<Transform> skateboardBoneNode;
    /// The bones where a grenade can stick.
    std::vector<Ref<Transform>> skillBones;

    /// When this effect has ended, the damage bar shrinks to the health within so many seconds.
    Ref<EffectCtrl> dmgEffectCtrl;
    std::string bloodDmgEffectPath;
    float bloodDmgAnimTime = 0;

    FIELDS_AND_BASE(ActorView, HealthView, _shadow, _playerInfoRoot, _damageTipsRoot, _playerInfoRootRotation,
                    _damageInfoRootRotation, _playerName, _EnergyNum, _spBar, _damageBar, _spUpdate, _damageUpdate,
                    _cowScoreIcon, _EnergyIcon, _energyBgAtlas, _rewardIcon, _HighLevelEnemyIcon, enemeyHideInfoTmps,
                    myColor, otherColor, openShowMyColor, _openShowInfo, _rankIcon, _openShowPlayerName,
                    _playerSpotLight, emojiInfoRoot, _emojiBg, _emojiImage, _emojiInfoRootRotation, emojiInfoShowTime,
                    m_footStepMusicId, m_selfHurtMusicIdList, m_hurtMusicIdList, m_hurtShiftMusciIdList, footDust,
                    fishConfig, boneName, skateboardBoneNode, skillBones, bloodDmgEffectPath, bloodDmgAnimTime)

    void Init(GameEntity* gameEntity);
    void Uinit() override;

    void SetName(const std::string& name);
    void SetCamp();
    /// Fills the bar of the health, or else that of the shield.
    void SetHP(int32_t curVal, int32_t maxVal, bool isHp);
    /// Shows the number beside the name: fish, energy cells, the hat's points, the bounty.
    void SetScore(int32_t score);
    void SetEnergyScore(int32_t EnergyNum, const GameEntity* entity);
    void SetCowBattleScore(int32_t ScoreNum);
    void SetRewardScore(int32_t ScoreNum);
    /// Draws a line on the bar for each so many points.
    void SetHpDivideLine(bool isHp);
    void ClearDivideLine();
    void SetRankIcon();
    void SetEmojiInfo(int32_t emojiId);

    void SetActive(bool active);
    void SetPlayerInfoVisible(bool visible);
    /// Shows or hides the board of an actor who is unseen for a while: he leaves no footprints either.
    void SetPlayerInfoVisible(bool visible, bool isLocalPlayer);
    void SetOpenShowInfo(bool state);
    /// Hides the board; in place of `Init`, for a mode without names and bars.
    void HideInfoBoard();
    void HideShadowPlane() { ShowPart(_shadow, false); }
    void TogglePlayerSpotLight(bool bEnable);

    void ShowDamage(bool head);
    void OnFoot();
    void PlayOnGroundEffect();
    void PlayOrStopFootDust(bool isPlay);
    void removeWidget();
    /// Picks a bone for a grenade at random, none twice before all were picked; none without bones.
    Transform* GetRandomSkillBone();
    void SetGrenad2Bone(const GameEntity& grenade);

private:
    // ActorView.cpp
    void Listen();
    void OnEventHandler(const Event& event);
    void OnStateChange(const PlayerStateChangeEvent& told);
    void OnUpdate(float time);
    void ShowInfo(bool visible, bool withBoard);
    void CheckIsShowInfo();
    void CheckEmojiInfoShowStatus(float time);
    void RaiseInfo(float height);
    void RestoreParts();

    // ActorViewBars.cpp
    bool HasBloodBar() const;
    void InitBloodBar();
    void UinitBloodBar();
    void ShowScore(int32_t value, bool shown, const Ref<BillboardAtlas>& icon);
    void SetHideInfoAlpha(float alpha) override;
    void UpdateBloodDmgEffect();
    void UinitBloodDamageEffect();

    // ActorViewEffects.cpp
    Transform* FindBone();
    void DealWidget();
    void addWidget(size_t fishIndex);
    void UpdateMoveFootDust();
    void UpdateMoveWindEffect();

    bool isPVE = false;
    /// Whether the owner is a monster of the monster mode, who has no bars, and hears only of damage.
    bool mIsMonster = false;
    bool _checked = false;
    bool isShowFoot = true;
    bool m_CurrentFootDustState = true;
    bool isEmojiInfoShow = false;
    float emojiInfoElapsedTime = 0;
    /// How far bars, background and name were moved, each in its parent's space.
    Vector3 mRaised[3];

    std::vector<Ref<SceneObject>> divideLineObjects;
    Tween animTween;
    Ref<Transform> _boneTrans;
    EffectHandle fishKnap, _windEffect;
    /// The bones up to this place have not been picked yet; below 0 all are picked from anew.
    int32_t curIndex = -1;
    Subscriptions mEvents;
};

}  // namespace Quillory
