#pragma once

#include <map>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Who an actor is, and which side he is on.
class ActorDataComponent final : public IComponent {
public:
    /// 0 is everybody's enemy, -1 stands outside every camp.
    int32_t Camp = -1;
    /// Of another camp than the local player.
    bool IsEnemy = false;
    /// A `PbProtocol::EActorType`.
    int32_t actorType = 0;
    /// The actor's row, which the tables own.
    const PbProtocol::ActorInfosData* profileData = nullptr;
    /// Current values by `PbProtocol::EPropertyType`, in ten-thousandths.
    std::map<int32_t, int32_t> nowProperty;

    int32_t GetNowProperty(int32_t type) const;
    /// Whether someone of that camp may hurt the actor.
    bool IsFoeOf(int32_t camp) const { return Camp != camp || Camp == 0; }
};

}  // namespace Quillory
