#include "ui/pve/parts/PartsView.h"

#include "battle/combat/skills/SkillTexts.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/PressHandler.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

const std::string* BuffParamsOfPart(const PbProtocol::PassiveSkillInfosData& row, int32_t level) {
    const auto buffs = ValuesOf(row.addBuffList);
    const auto* buff = buffs.empty() ? nullptr : Tables().GetBuffInfosDataByID(buffs.front());
    if (!buff) return nullptr;
    const auto entries = ValuesOf(buff->buff_params);
    return entries.empty() ? nullptr : &entries[std::clamp<int64_t>(level, 1, std::ssize(entries)) - 1];
}

void SeletPartInfoView::CreateView() {
    titleText = HudUtil::Find<Label>(&Object(), "DetailNode/Title");
    durationTimeText = HudUtil::Find<Label>(&Object(), "DetailNode/DurationTime");
    messageText = HudUtil::Find<Label>(&Object(), "DetailNode/MsgInfo");
    mWidgets.OnUp(selectBtn, PressHandler<&SeletPartInfoView::_onUpPart>(this));
}

void SeletPartInfoView::SetInfo(const PartInfo& part, int32_t ownedLevel) {
    partsInfo = part;
    const auto* row = PVEUtil::PartRow(part.PartId);
    if (!row) return Debug::LogWarning("Can't find PassiveSkill {0}", part.PartId);
    const int32_t level = ownedLevel == 0
                              ? part.quality
                              : std::min(ToInt(static_cast<double>(ownedLevel) + part.quality), row->skillMaxLevel);
    const std::string text = HudUtil::Localize(row->skillDesc, "Actor");
    const std::string* values = BuffParamsOfPart(*row, level);
    HudUtil::WriteLocalized(titleText, row->skillName, "Actor");
    HudUtil::WriteFormat(messageText, "{0}", values ? FillSkillDesc(text, *values) : text);
    HudUtil::ShowFirst(starOnList, level);
    HudUtil::WriteFormat(durationTimeText, format, row->duration);
    SetImageNativeSize(iconImg.Get(), row->icon_path, 1);
}

void SeletPartInfoView::_onUpPart() {
    PVEUtil::SendChoice(0, partsInfo.timeStamp, partsInfo.PartId);
}

void PartsView::CreateView(SceneObject&) {
    std::erase_if(seletPartInfos, [](const auto& card) { return !card; });
    for (const auto& card : seletPartInfos) card->CreateView();
    if (!weaponGetCanvasGroup) return;
    getweaponText = HudUtil::Find<Label>(&weaponGetCanvasGroup->Object(), "PickUpWeapon/Title");
    weaponLevelText = HudUtil::Find<Label>(&weaponGetCanvasGroup->Object(), "PickUpWeapon/Level");
}

void PartsView::DestroyView() {
    for (const auto& card : seletPartInfos) {
        if (card) card->CloseView();
    }
}

REGISTER_COMPONENT(SeletPartInfoView)
REGISTER_COMPONENT(InGamePartItem)
REGISTER_COMPONENT(PartsView)

}  // namespace Quillory
