#pragma once

#include "battle/INotifyEvent.h"

namespace Quillory {

/// The passive skills of the items that the local player has picked up. No module registers it: in a battle the message
/// goes to the scripts.
class HasPassiveSkillsNotify final : public INotifyEvent {
public:
    int32_t MsgID() const override;
    const MessageType& MsgType() const override;
    void MsgHandle(PbProtocol::EServiceType, const AnyMessage& message) override;
};

}  // namespace Quillory
