#include "actions/config/ActionConfigManager.h"

#include "core/managers/GlobalConst.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/content/AssetRef.h"

namespace Quillory {

namespace {

template <class Record>
const Record* Find(const std::map<int32_t, const Record*>& records, int32_t id) {
    const auto found = records.find(id);
    return found == records.end() ? nullptr : found->second;
}

}  // namespace

ActionConfigManager& ActionConfigManager::sharedInstance() {
    return Runtime::State<ActionConfigManager>();
}

ActionConfigManager::ActionConfigManager() {
    mActionAsset = AssetPaths::Load<ActionDataConfigMap>(actionDataCfgResPath);
    if (!mActionAsset) {
        Debug::LogError("ActionConfigManager Init Error!!!!!  actionDataConfigMap == null actionDataCfgResPath: {0}",
                        actionDataCfgResPath);
        return;
    }
    // The maps refer to the entries of the assets. If an ID occurs twice, `emplace` keeps the first entry.
    for (const ActionDataConfig& action : mActionAsset->actionDataCfgList) {
        mActions.emplace(action.actionEditorData.actionId, &action);
    }

    // The recoil curves are optional.
    mCurveAsset = AssetPaths::Load<WeaponRecoilCurvesConfig>(weaponRecoilCurvesCfgResPath);
    if (!mCurveAsset) return;
    for (const WeaponRecoilCurveData& curve : mCurveAsset->weaponRecoilCurves) {
        mRecoilCurves.emplace(curve.recoilCurveId, &curve);
    }
}

const ActionDataConfig* ActionConfigManager::GetActionDataConfig(int32_t actionId) {
    const ActionDataConfig* action = FindActionDataConfig(actionId);
    if (!action) return nullptr;
    const bool low = Runtime::State<GlobalConst>().CurQuality == QualityEnum::LOW;
    const int32_t maxCount = low ? action->actionEditorData.maxCountLow : action->actionEditorData.maxCountHigh;
    const bool isUnlimited = maxCount == 0;
    if (isUnlimited) return action;

    int32_t& count = mActiveCounts[actionId];
    if (count >= maxCount) return nullptr;
    ++count;
    return action;
}

void ActionConfigManager::ReleaseAction(int32_t actionId) {
    const auto found = mActiveCounts.find(actionId);
    if (found != mActiveCounts.end() && found->second > 0) --found->second;
}

const ActionDataConfig* ActionConfigManager::FindActionDataConfig(int32_t actionId) const {
    return Find(mActions, actionId);
}

const WeaponRecoilCurveData* ActionConfigManager::GetWeaponRecoilCurveData(int32_t recoilId) const {
    return Find(mRecoilCurves, recoilId);
}

}  // namespace Quillory
