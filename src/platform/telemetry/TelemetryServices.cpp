/*
 * Implements the parts of the default telemetry services that need device queries or the event
 * history. Events pass through `AddEvent`, which joins the service's common properties with the
 * event's own and keeps the result in a bounded queue.
 */
#include "platform/telemetry/TelemetryServices.h"

#include "core/Settings.h"
#include "core/strings/CivilTime.h"
#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/base/Clock.h"
#include "platform/device/DeviceQueries.h"

namespace Quillory {

// `common` is a copy, so merging leaves the service's own map unchanged. The event's own values
// win: a common "level" of 1 and an own "level" of 2 are stored as 2. The 201st event pushes out
// the oldest.
void EventHistory::AddEvent(const std::string& name, EventProperties common, const EventProperties& own) {
    common.Merge(own);
    mLast.push_back({name, std::move(common)});
    if (mLast.size() > kMaxEvents) mLast.pop_front();
}

std::string AnalyticsService::GetDeviceId() {
    return DeviceQueries::DeviceId();
}

std::string AnalyticsService::GetOSVersion() {
    const std::string& system = Application::Current().device.operatingSystem;
    const size_t blank = system.find(' ');
    // Everything after the first blank counts as the version: "iOS 17.2" gives "17.2", and a name
    // without a blank gives an empty string.
    return blank == system.npos ? "" : system.substr(blank + 1);
}

std::string AnalyticsService::GetNetworkType() {
    return DeviceQueries::GetNetType();
}

std::optional<EventProperties> AnalyticsService::GetPresetProperties() {
    const Application& application = Application::Current();
    const std::string& system = application.device.operatingSystem;
    const int64_t zone = CivilTime::UtcOffset(Clock::Current().Wall() / 1000);
    // The zone offset is divided as a double to keep fractions of an hour: 19800 seconds become
    // 5.5. Without a blank in the system name, `find` returns `npos` and "#os" receives the whole
    // name.
    return EventProperties{{"#device_id", GetDeviceId()},
                           {"#device_model", application.device.model},
                           {"#screen_width", Screen::Width()},
                           {"#screen_height", Screen::Height()},
                           {"#system_language", Name(application.language)},
                           {"#zone_offset", static_cast<double>(zone) / 3600},
                           {"#os", system.substr(0, system.find(' '))},
                           {"#os_version", GetOSVersion()},
                           {"#bundle_id", Settings::Get("application-id")},
                           {"#manufacturer", DeviceQueries::Manufacturer()}};
}

void CloudLogService::SetCommonField(const std::string& key, const EventValue& value) {
    if (mCommon) (*mCommon)[key] = value;
}

std::string AttributionService::GetAttributionId() {
    return DeviceQueries::DeviceId();
}

}  // namespace Quillory
