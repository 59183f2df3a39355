#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// An action's parameters for each weapon level, and the buffs to preload.
struct ActionConfigData {
    /// Duration of the skill in milliseconds, with one entry for each weapon level.
    std::vector<int32_t> skillDurationTime;
    std::vector<std::string> skillParams;
    std::vector<std::string> skillBuffList;
    std::vector<std::string> skillOtherBuffList;

    FIELDS(ActionConfigData, skillDurationTime, skillParams, skillBuffList, skillOtherBuffList)
};

struct ActionEditorData {
    int32_t actionId = 0;
    /// Whether the action moves its actor. If so, the movement simulation must run the action, too.
    bool isNeedSimulate = false;
    std::string describe;
    std::string actionName;
    /// Whether this is an ordinary action. If false, it is a skill.
    bool isAction = true;
    /// Maximum number of instances that can run at the same time at the lowest graphics quality; 0 for no limit.
    int32_t maxCountLow = 0;
    /// Maximum number of instances that can run at the same time at any higher graphics quality; 0 for no limit.
    int32_t maxCountHigh = 0;

    FIELDS(ActionEditorData, actionId, isNeedSimulate, describe, actionName, isAction, maxCountLow, maxCountHigh)
};

/// An action: a skill, a shot, or anything else that is defined by a behaviour tree.
struct ActionDataConfig {
    ActionConfigData actionConfigData;
    ActionEditorData actionEditorData;
    /// Asset path of the action's behaviour tree.
    std::string actionPath;

    FIELDS(ActionDataConfig, actionConfigData, actionEditorData, actionPath)
};

/// Asset that lists all actions.
struct ActionDataConfigMap {
    std::vector<ActionDataConfig> actionDataCfgList;

    FIELDS(ActionDataConfigMap, actionDataCfgList)
};

}  // namespace Quillory
