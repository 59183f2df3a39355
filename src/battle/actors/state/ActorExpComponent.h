#pragma once

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Experience and levels of actors, as reported since the last fixed step. Attached to the scene entity.
class ActorExpComponent final : public IComponent {
public:
    struct Report {
        int32_t index = 0;
        int32_t curExp = 0;
        /// The actor's level, starting at 1.
        int32_t curLevel = 0;
        /// Experience needed for the next level.
        int32_t upExp = 0;
    };

    std::vector<Report> expDatas;

    /// Adds a report, which the next fixed step passes to the HUD.
    void SetData(const PbProtocol::ExpData& data);
};

}  // namespace Quillory
