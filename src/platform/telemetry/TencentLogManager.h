#pragma once

#include "core/managers/Singleton.h"
#include "platform/telemetry/TelemetryServices.h"

namespace Quillory {

/// The game's way to the log in the cloud.
class TencentLogManager : public Singleton<TencentLogManager> {
public:
    /// Starts the log, and empties the common fields.
    void Init(const CloudLogService::Access& access);
    void SetShowLog(bool show);
    void SetCommonFields(const EventProperties* fields);
    void AddCommonField(const std::string& key, const EventValue& value);
    /// Sends a record, after taking what is empty out of the caller's map.
    void Report(EventProperties* record);

    /// Adds a value to the map; a key that is there already is left as it is.
    static void _addKeyValue(EventProperties& map, const std::string& key, const EventValue& value);
};

}  // namespace Quillory
