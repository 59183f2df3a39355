/*
 * Forwards log settings and records to the current `CloudLogService`, which is looked up again for
 * each call.
 */
#include "platform/telemetry/TencentLogManager.h"

#include "platform/Service.h"

namespace Quillory {

void TencentLogManager::Init(const CloudLogService::Access& access) {
    Service<CloudLogService>().Init(access);
    // Sets an empty map rather than none, because the default service ignores `SetCommonField`
    // until a map exists.
    SetCommonFields(nullptr);
}

void TencentLogManager::SetShowLog(bool show) {
    Service<CloudLogService>().SetShowLog(show);
}

void TencentLogManager::SetCommonFields(const EventProperties* fields) {
    Service<CloudLogService>().SetCommonFields(fields ? *fields : EventProperties());
}

void TencentLogManager::AddCommonField(const std::string& key, const EventValue& value) {
    Service<CloudLogService>().SetCommonField(key, value);
}

void TencentLogManager::Report(EventProperties* record) {
    if (!record) return;
    // This changes the caller's map. The number 0 stays, since its text isn't empty.
    record->RemoveIf([](const EventProperties::Entry& entry) { return ToText(entry.second).empty(); });
    if (!record->empty()) Service<CloudLogService>().Put(*record);
}

void TencentLogManager::_addKeyValue(EventProperties& map, const std::string& key, const EventValue& value) {
    if (!map.Find(key)) map[key] = value;
}

}  // namespace Quillory
