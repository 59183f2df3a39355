#include "ui/pve/parts/PartsView_2.h"

#include "battle/combat/skills/SkillTexts.h"
#include "engine/animation/Animation.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void SeletPartInfoView_2::SetPartInfo(const std::map<int32_t, std::vector<int32_t>>& evoSkillDic,
                                      const PartInfo& part) {
    _partsInfo = part;
    if (!Draw(part.PartId, part.quality, true)) return;
    const auto related = evoSkillDic.find(part.PartId);
    _setEvoInfo(related == evoSkillDic.end() ? std::vector<int32_t>() : related->second);
}

bool SeletPartInfoView_2::Draw(int32_t skillId, int32_t level, bool animated) {
    const auto* row = PVEUtil::PartRow(skillId);
    if (!row) return false;
    // Show the level that the player would have next. `ToInt` clamps it, because `level` comes from the server.
    const int32_t next = ToInt(level + 1.0);
    _setState(*row, level);
    HudUtil::WriteFormat(messageText, "{0}", GetSkillDesc(skillId, next));
    _setSkillLevel(next, animated);
    return true;
}

void SeletPartInfoView_2::_setState(const PbProtocol::PassiveSkillInfosData& row, int32_t level) {
    HudUtil::WriteLocalized(titleText, row.skillName, "Actor");
    HudUtil::Show(newIcon, level == 0);
    enum CardState { kEvolvedSkill, kSkill, kOther };
    const CardState plainState = row.skillType == 1 ? kSkill : kOther;
    HudUtil::SetState(GetComponent<TagStateOperation>(), row.isEvoSkill == 1 ? kEvolvedSkill : plainState);
    SetImageNativeSize(iconImg.Get(), row.icon_path, 1);
}

/// Shows one star per level. If `animated` is true, the last one, which the player would gain, is animated.
void SeletPartInfoView_2::_setSkillLevel(int32_t level, bool animated) {
    HudUtil::ShowFirst(starOnList, level);
    for (int32_t i = 0; i < std::ssize(starOnList); ++i) {
        auto* animation = starOnList[i] ? starOnList[i]->GetComponent<Animation>() : nullptr;
        if (!animation) continue;
        const bool isLastStar = i + 1 == level;
        animation->playAutomatically = animated && isLastStar;
        if (animation->playAutomatically) {
            animation->Play();
            continue;
        }
        // The animation may have stopped halfway. Show the star normally again.
        animation->Stop();
        if (auto* star = starOnList[i]->GetComponent<Image>()) star->SetColor(Color::White());
    }
}

void SeletPartInfoView_2::_setEvoInfo(const std::vector<int32_t>& related) {
    for (size_t i = 0; i < relevanceItemSprites.size(); ++i) {
        const auto* row = i < related.size() ? PVEUtil::PartRow(related[i]) : nullptr;
        HudUtil::Show(relevanceItemSprites[i], row != nullptr);
        if (row) SetImage(relevanceItemSprites[i].Get(), row->icon_path);
    }
}

void PartsView_2::CreateView(SceneObject&) {
    std::erase_if(selectPartInfos, [](const auto& card) { return !card; });
    std::erase_if(luckyWheelPartInfos, [](const auto& card) { return !card; });
}

REGISTER_COMPONENT(SeletPartInfoView_2)
REGISTER_COMPONENT(PartsView_2)

}  // namespace Quillory
