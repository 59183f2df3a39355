#pragma once

#include <memory>

#include "protocol/messages/Forward.h"

namespace Quillory {

struct EvtParam;

/// The condition under which a step of the tutorial begins.
class GuideListen {
public:
    explicit GuideListen(const PbProtocol::GuideInfoData& row) : guideInfo(row) {}
    virtual ~GuideListen() = default;

    /// The event that the condition watches.
    virtual int32_t MoudleEvent() const = 0;
    /// Whether the watched event begins the step.
    virtual bool OnEventTrigger(const EvtParam& param) const = 0;

protected:
    const PbProtocol::GuideInfoData& guideInfo;
};

namespace GuideListenFactory {
/// Makes the condition of a row; none for the kinds of trigger that only the lobby knows.
std::unique_ptr<GuideListen> CreateGuideListen(const PbProtocol::GuideInfoData& row);
}  // namespace GuideListenFactory

}  // namespace Quillory
