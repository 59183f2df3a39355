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

/// Of the scene: the server's counts, until the next fixed step tells them.
class DropEntityCountComponent final : public IComponent {
public:
    /// The oldest first.
    std::deque<DropEntity> dropEntityInfos;

    /// Nothing for an info without a count.
    void SetData(const PbProtocol::DropEntityInfo& info);
};

}  // namespace Quillory
