#include "battle/weapons/OperatorController.h"

#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "engine/files/Preferences.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

namespace {

void ReadScopeValues(const char* row, std::array<float, 4>& values) {
    const auto entries = ScopeEntriesOf(row);
    for (size_t scope = 0; scope < entries.size(); ++scope)
        values[scope] = ParseDecimal<float>(entries[scope]).value_or(values[scope]);
}

}  // namespace

bool CheckScopeType(int32_t scopeType) {
    if (scopeType >= 0 && scopeType <= 3) return true;
    Debug::LogError("Invalid scope type: {0}", scopeType);
    return false;
}

std::vector<std::string_view> ScopeEntriesOf(const char* row) {
    auto* tables = Manager::Get<ProfileManager>();
    const auto* config = tables ? tables->GetGameConfigDataByName(row) : nullptr;
    if (!config) return {};
    auto entries = SplitFields(config->valueStr, ',');
    if (entries.size() > 4) entries.resize(4);
    return entries;
}

void OperatorController::Start() {
    ReadScopeValues("scopt_init", horizontalValueInits);
    ReadScopeValues("scopt_min", horizontalValueMin);
    ReadScopeValues("scopt_max", horizontalValueMax);
    horizontalValue = Preferences::GetFloat("sensitivity0", horizontalValueInits[0]);
}

void OperatorController::OnDestroy() {
    Preferences::Save();
}

void OperatorController::ResetWeaponBasic(const PbProtocol::WeaponInfosData* data) {
    if (!data) return;
    weaponId = data->tblId;
    horizontalValueInits[0] = data->sensitivity;
    horizontalValueMin[0] = data->sensitiveMin;
    horizontalValueMax[0] = data->sensitiveMax;
    ResetHorizontalValue(0);
}

std::string OperatorController::KeyOf(int32_t scopeType) const {
    return (scopeType == 0 ? std::to_string(weaponId) : "") + PLAYER_PREFS_SENSITIVIT + std::to_string(scopeType);
}

void OperatorController::ResetHorizontalValue(int32_t scopeType) {
    if (!CheckScopeType(scopeType)) return;
    horizontalValue = Preferences::GetFloat(KeyOf(scopeType), horizontalValueInits[scopeType]);
    minhorizontalValue = horizontalValueMin[scopeType];
    maxhorizontalValue = horizontalValueMax[scopeType];
}

void OperatorController::SetHorizontalValue(int32_t scopeType) {
    if (CheckScopeType(scopeType)) Preferences::SetFloat(KeyOf(scopeType), horizontalValue);
}

}  // namespace Quillory
