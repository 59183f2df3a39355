/*
 * Finds the table row of a buff and turns its text parameters into numbers. The numbers are stored
 * in `BattleValues()`, so later calls skip the parsing.
 */
#include "battle/combat/buffs/BuffParams.h"

#include "battle/GameValues.h"
#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

const PbProtocol::BuffInfosData* BuffRow(int32_t buffId) {
    auto* tables = Manager::Get<ProfileManager>();
    return tables ? tables->GetBuffInfosDataByID(buffId) : nullptr;
}

const std::vector<std::vector<float>>* BuffNumbers(int32_t buffId) {
    auto& parsed = BattleValues().buffInfoParams;
    if (const auto found = parsed.find(buffId); found != parsed.end()) return &found->second;
    const PbProtocol::BuffInfosData* row = BuffRow(buffId);
    // Must return before `parsed[buffId]` creates an entry. Otherwise, the next call would find an
    // empty list instead of returning null.
    if (!row || !row->buff_params) return nullptr;
    auto& levels = parsed[buffId];
    for (const std::string& entry : row->buff_params->strlist) {
        auto& numbers = levels.emplace_back();
        // A bad value must still take up its place, because parameters are read by position:
        // "1.5|x|3" becomes 1.5, 0 and 3.
        for (const std::string_view piece : SplitFields(entry, '|'))
            numbers.push_back(ParseDecimal<float>(piece).value_or(0));
    }
    return &levels;
}

int32_t BuffEntry::AsInt(size_t index) const {
    return ToInt(AsFloat(index));
}

}  // namespace Quillory
