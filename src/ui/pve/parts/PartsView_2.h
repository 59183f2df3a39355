#pragma once

#include "battle/pve/PartsInfoComponent.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "render/effects/TimelineOperation.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

/// The card of a part that is offered or won. Its looks are those of an evolution, a skill and anything else.
class SeletPartInfoView_2 final : public Component {
public:
    Ref<Image> iconImg;
    Ref<Button> selectBtn;
    Ref<Label> titleText, messageText;
    Ref<SceneObject> newIcon;
    std::vector<Ref<SceneObject>> starOnList;
    /// The pictures of the parts with which this one evolves.
    std::vector<Ref<Image>> relevanceItemSprites;

    FIELDS(SeletPartInfoView_2, iconImg, selectBtn, titleText, messageText, newIcon, starOnList, relevanceItemSprites)

    /// Both setters take the level that the player has now, and show the next.
    void SetPartInfo(const std::map<int32_t, std::vector<int32_t>>& evoSkillDic, const PartInfo& part);
    void SetLuckyWheelPartsInfo(int32_t skillId, int32_t level) { Draw(skillId, level, false); }
    const PartInfo& GetPartInfo() const { return _partsInfo; }

private:
    /// Shows a part; false for one without a row.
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
    /// The opening of the cards. They take no tap until an open clip of the first, which must have a length, has ended.
    Ref<TimelineOperation> selectPartsTimeline, luckyWheelPartsTimeline;
    int32_t jumpAudio = 0;

    FIELDS(PartsView_2, selectPartInfos, luckyWheelPartInfos, selectAllPartsBtn, refreshPartsBtn, confirmBtn,
           selectPartsTimeline, luckyWheelPartsTimeline, jumpAudio)

    void CreateView(SceneObject&) override;
};

}  // namespace Quillory
