#pragma once

#include <deque>

#include "ecs/world/GameEntity.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// How many drops an actor holds now.
struct DropEntity {
    int32_t index = 0;
    int32_t count = 0;
};

/// The server's counts of drops, until the next fixed step tells them; on the scene entity.
class DropEntityCountComponent final : public IComponent {
public:
    /// The counts that wait, the oldest first.
    std::deque<DropEntity> dropEntityInfos;

    /// Takes over a count; does nothing for an info without one.
    void SetData(const PbProtocol::DropEntityInfo& info);
};

}  // namespace Quillory
