#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Values of an action by weapon level, and the buffs whose resources a battle loads ahead.
struct ActionConfigData {
    /// How long a skill lasts, in milliseconds, by weapon level.
    std::vector<int32_t> skillDurationTime;
    std::vector<std::string> skillParams;
    std::vector<std::string> skillBuffList;
    std::vector<std::string> skillOtherBuffList;

    FIELDS(ActionConfigData, skillDurationTime, skillParams, skillBuffList, skillOtherBuffList)
};

struct ActionEditorData {
    int32_t actionId = 0;
    /// The action moves its actor, so the movement simulation runs it too.
    bool isNeedSimulate = false;
    std::string describe;
    std::string actionName;
    /// Whether this is a plain action; false for a skill.
    bool isAction = true;
    /// How many may run at once at the lowest graphics quality, and at every other one; 0 for any number.
    int32_t maxCountLow = 0;
    int32_t maxCountHigh = 0;

    FIELDS(ActionEditorData, actionId, isNeedSimulate, describe, actionName, isAction, maxCountLow, maxCountHigh)
};

/// One action: a skill, a shot, anything that runs as a tree.
struct ActionDataConfig {
    ActionConfigData actionConfigData;
    ActionEditorData actionEditorData;
    /// The asset path of the action's tree.
    std::string actionPath;

    FIELDS(ActionDataConfig, actionConfigData, actionEditorData, actionPath)
};

/// The asset with all actions.
struct ActionDataConfigMap {
    std::vector<ActionDataConfig> actionDataCfgList;

    FIELDS(ActionDataConfigMap, actionDataCfgList)
};

}  // namespace Quillory
