#pragma once

#include "core/managers/Singleton.h"
#include "platform/telemetry/TelemetryServices.h"

namespace Quillory {

/// Sends records to the cloud log.
class TencentLogManager : public Singleton<TencentLogManager> {
public:
    /// Starts the cloud log, and clears the common fields.
    void Init(const CloudLogService::Access& access);
    void SetShowLog(bool show);
    void SetCommonFields(const EventProperties* fields);
    void AddCommonField(const std::string& key, const EventValue& value);
    /// Removes empty values from `record`. Sends the record unless nothing is left.
    void Report(EventProperties* record);

    /// Adds a value to the map, unless the key already exists.
    static void _addKeyValue(EventProperties& map, const std::string& key, const EventValue& value);
};

}  // namespace Quillory
