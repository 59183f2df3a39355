#pragma once

#include "core/managers/Singleton.h"
#include "platform/telemetry/TelemetryServices.h"

namespace Quillory {

/// The game's way to the log in the cloud.
class TencentLogManager : public Singleton<TencentLogManager> {
public:
    /// Also empties the common fields.
    void Init(const CloudLogService::Access& access);
    void SetShowLog(bool show);
    void SetCommonFields(const EventProperties* fields);
    void AddCommonField(const std::string& key, const EventValue& value);
    /// Takes what is empty out of the caller's map, and sends the rest.
    void Report(EventProperties* record);

    /// Leaves a key that is there as it is.
    static void _addKeyValue(EventProperties& map, const std::string& key, const EventValue& value);
};

}  // namespace Quillory
