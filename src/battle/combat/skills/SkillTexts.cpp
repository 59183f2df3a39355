#include "battle/combat/skills/SkillTexts.h"

#include "actions/config/ActionConfigManager.h"
#include "core/strings/StringUtility.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/localization/LocalizationManager.h"

namespace Quillory {

namespace {

template <class Value>
Value OfSkillLevel(int32_t skillId, int32_t level, std::vector<Value> ActionConfigData::*list) {
    const auto* skill = skillId != 0 && level > 0 ? Tables().GetSkillInfosDataByID(skillId) : nullptr;
    const auto* action =
        skill ? ActionConfigManager::sharedInstance().FindActionDataConfig(skill->skill_actionid) : nullptr;
    if (!action) return {};
    const std::vector<Value>& values = action->actionConfigData.*list;
    return values.empty() ? Value() : values[std::min<size_t>(level, values.size()) - 1];
}

}  // namespace

std::string FillSkillDesc(const std::string& text, const std::string& entry) {
    if (entry.find('|') == std::string::npos) return Format(text, entry);
    const std::vector<std::string> p = StringUtility::StringSplit(entry, "|");
    switch (p.size()) {
        case 2: return Format(text, p[0], p[1]);
        case 3: return Format(text, p[0], p[1], p[2]);
        case 4: return Format(text, p[0], p[1], p[2], p[3]);
        case 5: return Format(text, p[0], p[1], p[2], p[3], p[4]);
        default: return text;
    }
}

std::string GetSkillDesc(int32_t skillId, int32_t level) {
    const auto* skill = Tables().GetPassiveSkillInfosDataByID(skillId);
    if (!skill) return {};
    const auto* texts = Manager::Get<LocalizationManager>();
    const std::string text = texts ? texts->Get(skill->skillDesc, "Actor") : skill->skillDesc;
    const auto buffs = ValuesOf(skill->addBuffList);
    const auto* buff = buffs.empty() ? nullptr : Tables().GetBuffInfosDataByID(buffs.front());
    if (!buff || skill->skillMaxLevel < 1) return text;
    const auto entries = ValuesOf(buff->buff_params);
    const size_t index = std::clamp(level, 1, skill->skillMaxLevel) - 1;
    return index < entries.size() ? FillSkillDesc(text, entries[index]) : text;
}

std::string GetSkillParams(int32_t skillId, int32_t skillLevel) {
    return OfSkillLevel(skillId, skillLevel, &ActionConfigData::skillParams);
}

int32_t GetSkillDurationTimme(int32_t skillId, int32_t skillLevel) {
    return OfSkillLevel(skillId, skillLevel, &ActionConfigData::skillDurationTime);
}

}  // namespace Quillory
