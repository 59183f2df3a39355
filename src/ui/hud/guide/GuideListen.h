#pragma once

#include <memory>

#include "protocol/messages/Forward.h"

namespace Quillory {

struct EvtParam;

/// Condition that starts a tutorial step.
class GuideListen {
public:
    explicit GuideListen(const PbProtocol::GuideInfoData& row) : guideInfo(row) {}
    virtual ~GuideListen() = default;

    /// Returns the event that the condition waits for.
    virtual int32_t MoudleEvent() const = 0;
    /// Returns whether this event starts the step.
    virtual bool OnEventTrigger(const EvtParam& param) const = 0;

protected:
    const PbProtocol::GuideInfoData& guideInfo;
};

namespace GuideListenFactory {
/// Creates the condition that starts the tutorial step in this table row. Returns null for conditions that only exist
/// in the lobby.
std::unique_ptr<GuideListen> CreateGuideListen(const PbProtocol::GuideInfoData& row);
}  // namespace GuideListenFactory

}  // namespace Quillory
