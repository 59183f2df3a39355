#pragma once

#include <deque>

#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Number of dropped items that an actor currently carries.
struct DropEntity {
    int32_t index = 0;
    int32_t count = 0;
};

/// Drop counts from the server that the next fixed step will handle. Belongs to the scene entity.
class DropEntityCountComponent final : public IComponent {
public:
    /// Counts that haven't been handled yet, oldest first.
    std::deque<DropEntity> dropEntityInfos;

    /// Adds the count from `info`. Does nothing if `info` has no count.
    void SetData(const PbProtocol::DropEntityInfo& info);
};

}  // namespace Quillory
