#pragma once

#include "battle/pve/PartsInfoComponent.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "render/effects/TimelineOperation.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

/// A card for a skill or an item ("part") that the player is offered or has won. The card is in state 0 for an evolved
/// skill, 1 for any other skill, and 2 for everything else.
class SeletPartInfoView_2 final : public Component {
public:
    Ref<Image> iconImg;
    Ref<Button> selectBtn;
    Ref<Label> titleText, messageText;
    Ref<SceneObject> newIcon;
    std::vector<Ref<SceneObject>> starOnList;
    /// Icons of the skills that can be combined with this one into an evolved skill.
    std::vector<Ref<Image>> relevanceItemSprites;

    FIELDS(SeletPartInfoView_2, iconImg, selectBtn, titleText, messageText, newIcon, starOnList, relevanceItemSprites)

    /// For both setters, the level is the one that the player already has. The card shows the next level.
    void SetPartInfo(const std::map<int32_t, std::vector<int32_t>>& evoSkillDic, const PartInfo& part);
    void SetLuckyWheelPartsInfo(int32_t skillId, int32_t level) { Draw(skillId, level, false); }
    const PartInfo& GetPartInfo() const { return _partsInfo; }

private:
    /// Fills the card for this skill or item. Returns false if it isn't in PassiveSkillInfos.
    bool Draw(int32_t skillId, int32_t level, bool animated);
    void _setState(const PbProtocol::PassiveSkillInfosData& row, int32_t level);
    void _setSkillLevel(int32_t level, bool animated);
    void _setEvoInfo(const std::vector<int32_t>& related);

    PartInfo _partsInfo;
};

class PartsView_2 final : public PVEView {
public:
    std::vector<Ref<SeletPartInfoView_2>> selectPartInfos, luckyWheelPartInfos;
    Ref<Button> selectAllPartsBtn, refreshPartsBtn, confirmBtn;
    /// Animations that open and close the cards. The cards can be tapped once the last opening clip with a nonzero
    /// length has ended, so `selectPartsTimeline` must contain such a clip.
    Ref<TimelineOperation> selectPartsTimeline, luckyWheelPartsTimeline;
    int32_t jumpAudio = 0;

    FIELDS(PartsView_2, selectPartInfos, luckyWheelPartInfos, selectAllPartsBtn, refreshPartsBtn, confirmBtn,
           selectPartsTimeline, luckyWheelPartsTimeline, jumpAudio)

    void CreateView(SceneObject&) override;
};

}  // namespace Quillory
