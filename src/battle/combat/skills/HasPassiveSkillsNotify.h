#pragma once

#include "battle/INotifyEvent.h"

namespace Quillory {

/// Handles the passive skills of items that the local player has picked up. Not registered by any module: during a
/// battle, scripts receive the message instead.
class HasPassiveSkillsNotify final : public INotifyEvent {
public:
    int32_t MsgID() const override;
    const MessageType& MsgType() const override;
    void MsgHandle(PbProtocol::EServiceType, const AnyMessage& message) override;
};

}  // namespace Quillory
