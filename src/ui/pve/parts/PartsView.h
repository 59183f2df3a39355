#pragma once

#include "battle/pve/PartsInfoComponent.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/tables/CommonTableViewController.h"
#include "ui/hud/common/WidgetListeners.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/parts/PageTouchScrollRect.h"

namespace Quillory {

/// The card of an offered part. It sends the choice when the finger is lifted.
class SeletPartInfoView final : public Component {
public:
    Ref<Image> iconImg;
    Ref<SceneObject> selectBtn, detailNode;
    std::vector<Ref<SceneObject>> starOnList;
    /// The format of the text that shows the duration.
    std::string format = "{0}s";

    FIELDS(SeletPartInfoView, iconImg, selectBtn, detailNode, starOnList, format)

    void CreateView();
    void SetInfo(const PartInfo& part, int32_t ownedLevel);
    void CloseView() { mWidgets.Clear(); }

private:
    void _onUpPart();

    Ref<Label> titleText, durationTimeText, messageText;
    PartInfo partsInfo;
    WidgetListeners mWidgets;
};

/// An owned part in the grid.
class InGamePartItem final : public Component {
public:
    Ref<Image> iconImg;
    std::vector<Ref<SceneObject>> levelStars;

    FIELDS(InGamePartItem, iconImg, levelStars)
};

class PartsView final : public Component, public IUIView {
public:
    // The offer.
    Ref<SceneObject> selectPartsNode;
    Ref<PlayableDirector> playableOpen, playableClose;
    std::vector<Ref<SeletPartInfoView>> seletPartInfos;
    Ref<Image> selectSlider;
    /// The button that takes all parts. It is shown at the levels that are multiples of the number.
    Ref<Button> selectAllPartsBtn;
    int32_t selectAllPartsLv = 5;

    // The owned parts.
    Ref<SceneObject> ownedPartsNode, closedOwnedPartsNode, openedOwnedPartsNode, openOwnedPartsBtn, closeOwnedPartsBtn,
        partShowInfo, tempSkillBtn;
    Ref<Label> partTitleText, partInfoText, ownedPartsNumText;
    Ref<CommonTableViewController> ownedPartsCommonTable;
    Ref<PageTouchScrollRect> ownedPartsScrollRect;
    Ref<Image> tempSkillImg;

    // What is being picked up.
    Ref<CanvasGroup> weaponGetCanvasGroup;
    Ref<SceneObject> weaponIconNode, boxIconNode;
    Ref<Image> weaponLeftIcon, weaponRightIcon, weaponLeftIconShadow, weaponRightIconShadow, boxIcon, boxIconShadow,
        pickUpMaskImg;
    Ref<AnimationOperation> pickUpAnimation;
    /// The look of what is picked up: its quality, from 1.
    Ref<TagStateOperation> tagStateOperation;

    // The weapon in hand, with a pip for each time that it was picked up.
    Ref<SceneObject> weaponInfoNode;
    Ref<Image> weaponImg;
    std::vector<Ref<TagStateOperation>> weaponOverLayOptList;

    FIELDS(PartsView, selectPartsNode, playableOpen, playableClose, seletPartInfos, selectSlider, selectAllPartsBtn,
           selectAllPartsLv, ownedPartsNode, closedOwnedPartsNode, openedOwnedPartsNode, openOwnedPartsBtn,
           closeOwnedPartsBtn, partShowInfo, tempSkillBtn, partTitleText, partInfoText, ownedPartsNumText,
           ownedPartsCommonTable, ownedPartsScrollRect, tempSkillImg, weaponGetCanvasGroup, weaponIconNode, boxIconNode,
           weaponLeftIcon, weaponRightIcon, weaponLeftIconShadow, weaponRightIconShadow, boxIcon, boxIconShadow,
           pickUpMaskImg, pickUpAnimation, tagStateOperation, weaponInfoNode, weaponImg, weaponOverLayOptList)

    /// The texts that `CreateView` binds.
    Ref<Label> getweaponText, weaponLevelText;

    void CreateView(SceneObject&) override;
    void DestroyView() override;
};

/// The parameters of a part's first buff at a level, brought into the range of their list; none without a list.
const std::string* BuffParamsOfPart(const PbProtocol::PassiveSkillInfosData& row, int32_t level);

}  // namespace Quillory
