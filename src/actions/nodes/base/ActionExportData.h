#pragma once

#include "actions/config/ActionDataConfig.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Describes a node for the battle server. The game itself doesn't read this format.
struct ActionExportData {
    PbProtocol::EActionNodeType actionType{};
    std::vector<ActionExportData> children;
    /// Duration in milliseconds; 0 for no limit.
    int64_t durationTime = 0;
    bool useSkillDurationTime = false;
    bool bDynamic = false;
    /// The node's parameters as JSON.
    std::string bodyStr;

    FIELDS(ActionExportData, actionType, children, durationTime, useSkillDurationTime, bDynamic, bodyStr)
};

struct ConfigExportData {
    std::vector<int32_t> skillDurationTimeConfig;
    std::vector<std::string> skillParamsConfig;
    std::vector<std::string> skillBuffList;
    std::vector<std::string> skillOtherBuffList;

    void FillActionConfigData(const ActionConfigData& config) {
        *this = {config.skillDurationTime, config.skillParams, config.skillBuffList, config.skillOtherBuffList};
    }

    FIELDS(ConfigExportData, skillDurationTimeConfig, skillParamsConfig, skillBuffList, skillOtherBuffList)
};

/// The nodes of one action.
struct NodeV2TreeData {
    int32_t actionID = 0;
    bool needSimulate = false;
    ConfigExportData configExportData;
    ActionExportData rootNode;

    FIELDS(NodeV2TreeData, actionID, needSimulate, configExportData, rootNode)
};

struct NodeV2Datas {
    std::vector<NodeV2TreeData> nodeDatas;

    FIELDS(NodeV2Datas, nodeDatas)
};

struct ActionV2Data {
    FIELDS(ActionV2Data)
};

}  // namespace Quillory
