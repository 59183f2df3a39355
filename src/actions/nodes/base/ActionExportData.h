#pragma once

#include "actions/config/ActionDataConfig.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// A node as the battle server learns of it. The game writes these records and never reads them.
struct ActionExportData {
    PbProtocol::EActionNodeType actionType{};
    std::vector<ActionExportData> children;
    /// How long the node lasts, in milliseconds.
    int64_t durationTime = 0;
    bool useSkillDurationTime = false;
    bool bDynamic = false;
    /// The node's record as JSON.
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
