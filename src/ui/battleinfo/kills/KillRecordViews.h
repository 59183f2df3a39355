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
    /// Looks by the skin's `record_Status`; and 0 the player kills, 1 a teammate does, 2 he dies, 3 an enemy kills.
    Ref<TagStateOperation> tag_rarity, tag_name;
    Ref<Transform> tras_effectNode;
    /// Seconds until the line goes, and until it begins to close.
    float Lifetime = 5, HideDelayTime = 4.5f;
    Ref<UIContentSizeFilterForceRefresh> contentSizeFilter;

    FIELDS(KillInfoItemView, KillerName, KilledName, ScoreNum, img_killerGunIcon, CowHatIconL, CowHatIconR,
           RewardScoreIcon, CowScoreIcon, KillAnim, tag_rarity, tag_name, tras_effectNode, Lifetime, HideDelayTime,
           contentSizeFilter)
};

/// The place of the kill feed, and the card of a player who has made a special kill.
class IngameKillRecordView final : public Component, public IUIView {
public:
    Ref<Transform> KillViewContentLeft;
    int32_t recordMaxCnt = 3;
    Ref<SceneObject> Gobj_PlayerCardInfo;
    Ref<Image> Img_PlayerIcon;
    Ref<Label> Text_PlayerName;
    Ref<Transform> Tras_PlayerCard;
    /// Looks: 0 first blood, else the streak's place from 1; and 0 the player, 1 a teammate, 2 an enemy.
    Ref<TagStateOperation> Tag_KillDesc, Tag_PlayerName;
    float playerCardShowTime = 2;
    /// Offsets by game mode. The first list moves the feed.
    std::vector<Vector3> KillViewLPosOffset, KillViewRPosOffset;

    FIELDS(IngameKillRecordView, KillViewContentLeft, recordMaxCnt, Gobj_PlayerCardInfo, Img_PlayerIcon,
           Text_PlayerName, Tras_PlayerCard, Tag_KillDesc, Tag_PlayerName, playerCardShowTime, KillViewLPosOffset,
           KillViewRPosOffset)

    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
};

}  // namespace Quillory
