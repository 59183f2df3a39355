#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/screen/UIContentSizeFilterForceRefresh.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// One line of the kill feed.
class KillInfoItemView final : public Component {
public:
    Ref<Label> KillerName, KilledName, ScoreNum;
    Ref<Image> img_killerGunIcon;
    Ref<SceneObject> CowHatIconL, CowHatIconR, RewardScoreIcon, CowScoreIcon;
    Ref<AnimationOperation> KillAnim;
    /// The state of `tag_rarity` is the `record_Status` of the weapon's skin. `tag_name` has four states: 0 if the
    /// killer is the player, 1 if it is a teammate, 2 if the player was killed, 3 if an enemy has killed somebody else.
    Ref<TagStateOperation> tag_rarity, tag_name;
    Ref<Transform> tras_effectNode;
    /// A line of the feed is removed after `Lifetime` seconds. Its closing animation starts after `HideDelayTime`
    /// seconds.
    float Lifetime = 5, HideDelayTime = 4.5f;
    Ref<UIContentSizeFilterForceRefresh> contentSizeFilter;

    FIELDS(KillInfoItemView, KillerName, KilledName, ScoreNum, img_killerGunIcon, CowHatIconL, CowHatIconR,
           RewardScoreIcon, CowScoreIcon, KillAnim, tag_rarity, tag_name, tras_effectNode, Lifetime, HideDelayTime,
           contentSizeFilter)
};

/// The kill feed, and the player card for special kills.
class IngameKillRecordView final : public Component, public IUIView {
public:
    Ref<Transform> KillViewContentLeft;
    int32_t recordMaxCnt = 3;
    Ref<SceneObject> Gobj_PlayerCardInfo;
    Ref<Image> Img_PlayerIcon;
    Ref<Label> Text_PlayerName;
    Ref<Transform> Tras_PlayerCard;
    /// `Tag_KillDesc` is in state 0 for the first kill of the battle; for a kill streak, the state is the streak's
    /// position in the config, starting with 1. `Tag_PlayerName` is in state 0 for the player, 1 for a teammate, 2 for
    /// an enemy.
    Ref<TagStateOperation> Tag_KillDesc, Tag_PlayerName;
    float playerCardShowTime = 2;
    /// `KillViewLPosOffset` contains the feed's offset for each game mode, starting with mode 0. `KillViewRPosOffset`
    /// is unused.
    std::vector<Vector3> KillViewLPosOffset, KillViewRPosOffset;

    FIELDS(IngameKillRecordView, KillViewContentLeft, recordMaxCnt, Gobj_PlayerCardInfo, Img_PlayerIcon,
           Text_PlayerName, Tras_PlayerCard, Tag_KillDesc, Tag_PlayerName, playerCardShowTime, KillViewLPosOffset,
           KillViewRPosOffset)

    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
};

}  // namespace Quillory
