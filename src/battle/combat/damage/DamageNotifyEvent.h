#pragma once

#include "battle/NotifyEvents.h"

namespace Quillory {

/// Handles confirmed damage: shows it as a floating number, or queues it for `DamageReceiveSystem`.
class DamageNotifyEvent final : public NotifyEvent<DamageNotifyEvent> {
public:
    /// Handles damage that was applied by this client, not by the server.
    static void LocalMsgHandle(const RecordList<PbProtocol::DamageData>& records);

private:
    void Handle(const Message* message) override;
};

}  // namespace Quillory
