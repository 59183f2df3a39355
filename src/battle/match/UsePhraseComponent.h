#pragma once

#include "battle/match/Announced.h"
#include "ecs/framework/IComponent.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The phrase that has last arrived; on the scene entity.
class UsePhraseComponent final : public IComponent, public Announced {
public:
    int32_t phraseTblId = 0;
    /// The place that the phrase marks; the origin without a mark.
    Vector3 markPointPosition;
    int64_t sendPlayerIndex = 0;
    /// The actors whom the phrase's text names.
    int32_t ParamInt1 = 0, ParamInt2 = 0;

    void SetData(const PbProtocol::C2BattleUsePhraseReq& phrase);
};

}  // namespace Quillory
