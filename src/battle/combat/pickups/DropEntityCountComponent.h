#pragma once

#include <deque>

#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// An actor's index, and the number of collected items (such as coins) that it carries.
struct DropEntity {
    int32_t index = 0;
    int32_t count = 0;
};

/// Receives the number of collected items that each actor carries. The next fixed step handles the values. Attached to
/// the scene entity.
class DropEntityCountComponent final : public IComponent {
public:
    /// Received numbers of items that the next fixed step will handle, oldest first.
    std::deque<DropEntity> dropEntityInfos;

    /// Queues the number of items in `info`. Does nothing if `info` contains no number.
    void SetData(const PbProtocol::DropEntityInfo& info);
};

}  // namespace Quillory
