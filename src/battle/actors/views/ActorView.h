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

/// An object that an actor carries on its back to show its score.
struct FishKnapsackConfig {
    std::string modelPath;
    std::string nodeName;
    Vector3 offset, scale = Vector3::One(), rot;

    FIELDS(FishKnapsackConfig, modelPath, nodeName, offset, scale, rot)
};

/// Attached to an actor's model. Controls the name, bars and icons above the actor's head, its shadow, the dust at its
/// feet, and the sounds of its footsteps and injuries. The template may omit any part, but the bars are only set up if
/// `HasBloodBar` returns true.
class ActorView final : public HealthView {
public:
    Ref<SceneObject> _shadow;
    Ref<Transform> _playerInfoRoot, _damageTipsRoot;
    Ref<PlayerInfoRotation> _playerInfoRootRotation, _damageInfoRootRotation;
    Ref<Label> _playerName, _EnergyNum;
    /// `_spBar` is the shield bar. `_damageBar` shows how much health an enemy has just lost: it shrinks later than the
    /// health bar.
    Ref<Transform> _spBar, _damageBar;
    Ref<BillboardAtlas> _spUpdate, _damageUpdate;
    Ref<BillboardAtlas> _cowScoreIcon, _EnergyIcon, _energyBgAtlas, _rewardIcon, _HighLevelEnemyIcon;
    /// Labels that are hidden together with an enemy's bar.
    std::vector<Ref<Label>> enemeyHideInfoTmps;
    /// Colours of the name: for actors of the local player's camp (`myColor`), for other actors (`otherColor`), and for
    /// the local player during the battle's opening sequence (`openShowMyColor`).
    Color myColor = Color::White(), otherColor = Color::White(), openShowMyColor = Color::White();

    Ref<SceneObject> _openShowInfo;
    Ref<SpriteRenderer> _rankIcon;
    Ref<Label> _openShowPlayerName;
    Ref<Light> _playerSpotLight;

    Ref<SceneObject> emojiInfoRoot;
    Ref<BattleEmojiAtlas> _emojiBg, _emojiImage;
    Ref<EmojiInfoRotation> _emojiInfoRootRotation;
    float emojiInfoShowTime = 2;

    /// ID of the footstep sound in the music table.
    int32_t m_footStepMusicId = 0;
    /// IDs of the hit sounds in the music table: for the local player, for others, and for any actor in `State::Shift`.
    /// The first sound of each list is for headshots, the last one for other hits.
    std::vector<int32_t> m_selfHurtMusicIdList, m_hurtMusicIdList, m_hurtShiftMusciIdList;

    Ref<EffectCtrl> footDust;
    /// In the fishing mode, an actor carries an object on its back that shows its score. This list contains one object
    /// for a score of 0, one for scores below 5, one for scores below 8, and one for higher scores.
    std::vector<FishKnapsackConfig> fishConfig;
    /// Name of the bone to which the objects in `fishConfig` are attached. While the local player runs, a wind effect
    /// is attached to the same bone.
    std::string boneName;
    /// Parent for objects that actions attach to the actor, if the body lacks the requested bone.
    Ref<Transform> skateboardBoneNode;
    /// Bones to which grenades can stick.
    std::vector<Ref<Transform>> skillBones;

    /// Effect that plays on the bar when an enemy loses health. When it ends, `_damageBar` shrinks to the current
    /// health within `bloodDmgAnimTime` seconds. Currently unused: nothing starts this effect.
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
    /// Updates the health bar if `isHp` is set, otherwise the shield bar.
    void SetHP(int32_t curVal, int32_t maxVal, bool isHp);
    /// Shows the number of fish next to the name.
    void SetScore(int32_t score);
    /// Shows the number of energy cells next to the name.
    void SetEnergyScore(int32_t EnergyNum, const GameEntity* entity);
    /// In the cowboy mode, shows the score of an enemy's camp next to the enemy's name.
    void SetCowBattleScore(int32_t ScoreNum);
    /// Shows the bounty next to the name.
    void SetRewardScore(int32_t ScoreNum);
    /// Adds lines that divide the bar into sections. The table GameConfig defines how many points of health or, if
    /// `isHp` is false, of the shield a section has. Call `ClearDivideLine` first if the bar already has lines.
    void SetHpDivideLine(bool isHp);
    void ClearDivideLine();
    /// Shows the rank of the actor's weapon. Does nothing if the actor has no weapon.
    void SetRankIcon();
    void SetEmojiInfo(int32_t emojiId);

    void SetActive(bool active);
    void SetPlayerInfoVisible(bool visible);
    /// Called when the actor becomes invisible for some time, and when it becomes visible again. Also disables or
    /// enables its footsteps. If `isLocalPlayer` is true, the name and bars don't change.
    void SetPlayerInfoVisible(bool visible, bool isLocalPlayer);
    void SetOpenShowInfo(bool state);
    /// Hides the name and bars. Called instead of `Init` in modes without them.
    void HideInfoBoard();
    void HideShadowPlane() { ShowPart(_shadow, false); }
    void TogglePlayerSpotLight(bool bEnable);

    /// Plays the actor's reaction to a hit. `head` is true for a headshot.
    void ShowDamage(bool head);
    /// Called by the walking animation at each footstep. Plays its sound, and shows a footprint.
    void OnFoot();
    /// Called by the animation of a landing.
    void PlayOnGroundEffect();
    void PlayOrStopFootDust(bool isPlay);
    /// Removes the object on the actor's back that shows its score.
    void removeWidget();
    /// Returns a random bone for a grenade to stick to. Returns every bone once before repeating any. Null if there are
    /// none.
    Transform* GetRandomSkillBone();
    void SetGrenad2Bone(const GameEntity& grenade);

private:
    // Defined in ActorView.cpp:
    void Listen();
    void OnEventHandler(const Event& event);
    void OnScoreEvent(int32_t event, const EvtParam& param, ActorDataComponent& actor);
    void OnStateChange(const PlayerStateChangeEvent& record);
    void OnUpdate(float time);
    void ShowInfo(bool visible, bool withBoard);
    /// Hides the name and bars of actors that the HUD already shows.
    void CheckIsShowInfo();
    void CheckEmojiInfoShowStatus(float time);
    void MoveInfoUp(float height);
    /// Shows all parts again, before the model returns to its pool.
    void RestoreParts();

    // Defined in ActorViewBars.cpp:
    bool HasBloodBar() const;
    void InitBloodBar();
    void UinitBloodBar();
    /// Updates the bar that shows an enemy's health before the last hit. `health` is a fraction, `hurtEnemy` whether it
    /// has dropped.
    void UpdateDamageBar(float health, bool hurtEnemy);
    void ShowScore(int32_t value, bool visible, const Ref<BillboardAtlas>& icon);
    void SetHideInfoAlpha(float alpha) override;
    void UpdateBloodDmgEffect();
    /// Ends the damage effect and clears `dmgEffectCtrl`. Also stops the damage bar if it is shrinking.
    void UinitBloodDamageEffect();

    // Defined in ActorViewEffects.cpp:
    /// Returns the bone `boneName`, or null.
    Transform* FindBone();
    /// In the fishing mode, actors carry their fish on their backs. Updates this object after a change of the score.
    void DealWidget();
    /// Attaches the fish `fishConfig[fishIndex]` to the actor's back, and removes the previous ones.
    void addWidget(size_t fishIndex);
    void UpdateMoveFootDust();
    void UpdateMoveWindEffect();

    bool isPVE = false;
    /// Whether the owner is a simple monster of the monster mode, not an elite or boss. The view of such a monster has
    /// no bars, and only reacts to damage.
    bool mIsMonster = false;
    /// Whether `CheckIsShowInfo` has already been applied to this owner.
    bool _checked = false;
    bool isShowFoot = true;
    bool m_CurrentFootDustState = true;
    bool isEmojiInfoShow = false;
    float emojiInfoElapsedTime = 0;
    /// Offsets by which `MoveInfoUp` has moved the bars, their background and the name, in the local space of their
    /// parents.
    Vector3 mInfoOffsets[3];

    std::vector<Ref<SceneObject>> divideLineObjects;
    Tween animTween;
    Ref<Transform> _boneTrans;
    /// The object on the actor's back that shows its score.
    EffectHandle fishKnap;
    /// The wind around the local player while they move.
    EffectHandle _windEffect;
    /// Index of the last bone that hasn't been picked yet. Negative if all have been picked.
    int32_t curIndex = -1;
    Subscriptions mEvents;
};

}  // namespace Quillory
