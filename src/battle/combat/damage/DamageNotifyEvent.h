#pragma once

#include "battle/NotifyEvents.h"

namespace Quillory {

/// Takes judged damage to its floating numbers, or to the events of the next fixed step.
class DamageNotifyEvent final : public NotifyEvent<DamageNotifyEvent> {
public:
    /// Takes the damage that this client has judged to its numbers and events.
    static void LocalMsgHandle(const RecordList<PbProtocol::DamageData>& records);

private:
    void Handle(const Message* message) override;
};

}  // namespace Quillory
