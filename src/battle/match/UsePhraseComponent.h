#pragma once

#include "battle/match/Announceable.h"
#include "ecs/framework/IComponent.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The last quick chat phrase that was received from the server, or created by this client for an event such as damage
/// to a gate. Attached to the scene entity.
class UsePhraseComponent final : public IComponent, public Announceable {
public:
    int32_t phraseTblId = 0;
    /// Position that the chat phrase marks on the map. The origin if it marks nothing.
    Vector3 markPointPosition;
    int64_t sendPlayerIndex = 0;
    /// Indices of the actors mentioned in the chat phrase.
    int32_t ParamInt1 = 0, ParamInt2 = 0;

    void SetData(const PbProtocol::C2BattleUsePhraseReq& phrase);
};

}  // namespace Quillory
