#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The reports of experience since the last fixed step; on the scene entity.
class ActorExpComponent final : public IComponent {
public:
    struct Report {
        int32_t index = 0;
        int32_t curExp = 0;
        /// The level, counted from 1.
        int32_t curLevel = 0;
        /// How much experience the next level needs.
        int32_t upExp = 0;
    };

    std::vector<Report> expDatas;

    void SetData(const PbProtocol::ExpData& data);
};

}  // namespace Quillory
