#pragma once

#include <map>

#include "actions/config/ActionDataConfig.h"
#include "actions/config/WeaponRecoilCurvesConfig.h"

namespace Quillory {

/// Configurations of all actions and recoil curves, loaded on first use and kept until the game exits. Also limits how
/// many instances of an action can run at the same time.
class ActionConfigManager {
public:
    static constexpr const char* actionDataCfgResPath = "Data/Action_Config";
    static constexpr const char* weaponRecoilCurvesCfgResPath = "Data/WeaponRecoilCurves_Config";

    static ActionConfigManager& sharedInstance();

    ActionConfigManager();

    /// Returns an action's configuration, and counts the action as running until `ReleaseAction` is called. Null if the
    /// action is unknown, or if the maximum number of its instances is already running. The author of the action can
    /// set a lower maximum for the lowest graphics quality.
    const ActionDataConfig* GetActionDataConfig(int32_t actionId);
    void ReleaseAction(int32_t actionId);
    /// Returns the configuration without counting the action as running. Null if the action is unknown.
    const ActionDataConfig* FindActionDataConfig(int32_t actionId) const;
    /// Resets the counts of running actions. Called at the end of a battle.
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
