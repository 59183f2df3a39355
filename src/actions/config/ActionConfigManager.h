#pragma once

#include <map>

#include "actions/config/ActionDataConfig.h"
#include "actions/config/WeaponRecoilCurvesConfig.h"

namespace Quillory {

/// The configurations of all actions and recoil curves, read when they are first needed, and how many of each action
/// run. They stay for the whole run.
class ActionConfigManager {
public:
    static constexpr const char* actionDataCfgResPath = "Data/Action_Config";
    static constexpr const char* weaponRecoilCurvesCfgResPath = "Data/WeaponRecoilCurves_Config";

    static ActionConfigManager& sharedInstance();

    ActionConfigManager();

    /// The action, to run it: takes one of its places, until `ReleaseAction`. None for an unknown one, and while all
    /// places of the current graphics quality are taken.
    const ActionDataConfig* GetActionDataConfig(int32_t actionId);
    void ReleaseAction(int32_t actionId);
    /// The action, only to read it. None for an unknown one.
    const ActionDataConfig* FindActionDataConfig(int32_t actionId) const;
    /// For the end of a battle: every place is free again.
    void ClearActionCountDict() { mActiveCounts.clear(); }

    const WeaponRecoilCurveData* GetWeaponRecoilCurveData(int32_t recoilId) const;
    const std::map<int32_t, const ActionDataConfig*>& GetActionConfigDict() const { return mActions; }

private:
    std::shared_ptr<const ActionDataConfigMap> mActionAsset;
    std::shared_ptr<const WeaponRecoilCurvesConfig> mCurveAsset;
    std::map<int32_t, const ActionDataConfig*> mActions;
    std::map<int32_t, const WeaponRecoilCurveData*> mRecoilCurves;
    std::map<int32_t, int32_t> mActiveCounts;
};

}  // namespace Quillory
